// The frame of all commands that change a table: a copy that may be written, and the selection afterwards.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { caretAt, type NodePosition, type NodeSelection } from '#docx/edit/document/positions.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { followAddresses } from '#docx/edit/tables/grid/followed-addresses.ts';
import { joinCells } from '#docx/edit/tables/grid/joined-cells.ts';
import { cellsToChange, paragraphsBelow, type SelectedCells } from '#docx/edit/tables/grid/table-at.ts';
import {
  around,
  type CellRange,
  cellsIn,
  expandTableRange,
  type GridCell,
  isCovered,
  rangeOf,
  tableGrid,
} from '#docx/edit/tables/grid/table-grid.ts';
import { trackLooks } from '#docx/edit/tables/tracking/tracked-looks.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';

export interface TableEdit {
  readonly edit: WordEdit;
  /** A copy of the table, to be written as a whole. */
  readonly table: LosslessNode;
  /** Of the copy, as it was before the change. */
  readonly grid: readonly (readonly GridCell[])[];
  /** The selected cells, or the one with the caret. */
  readonly area: CellRange;
  readonly prefix: string;
  /** The table as the document has it. */
  readonly stored: SelectedCells;
}

/** Cells that are selected afterwards, from the first to the last; a caret for one alone. */
export type CellsLeft = readonly LosslessNode[] | undefined;

/**
 * Does nothing outside tables. Without an answer, the same text stays selected. The table is the one with the
 * selection, or with the paragraph that is given.
 */
export const tableCommand =
  (change: (table: TableEdit) => CellsLeft, paragraph?: number): WordCommand =>
  edit => {
    const place = paragraph === undefined ? edit.selection : caretAt(paragraph, 0);
    const stored = cellsToChange(edit.document, place);
    if (!stored) return undefined;
    const before = paragraphsBelow(stored.table);
    const table = edit.own(stored.path);
    const copies = paragraphsBelow(table);
    joinCells(table, edit.prefix);
    const { prefix, trackFormats } = edit;
    const remember = trackFormats && trackLooks(edit, table, trackFormats);
    const keepAddresses = followAddresses(table);
    const left = change({ edit, table, grid: tableGrid(table), area: stored.range, prefix, stored });
    keepAddresses();
    remember?.();
    if (left) return cellsSelected(left);
    const { anchor, focus } = edit.selection;
    const placed = ({ paragraph, offset }: typeof anchor): NodePosition | undefined => {
      const copy = copies[before.indexOf(edit.document.paragraph(paragraph)!.node)];
      return copy && { paragraph: copy, offset };
    };
    const remaining = new Set(paragraphsBelow(table));
    const [from, to] = [placed(anchor), placed(focus)];
    const isThere = from && to && remaining.has(from.paragraph) && remaining.has(to.paragraph);
    return isThere ? { anchor: from, focus: to } : undefined;
  };

/** New cells to be selected: the first that shows where a merge beside them would have others selected, too. */
export function newCellsLeft(table: LosslessNode, cells: readonly LosslessNode[]): CellsLeft {
  const grid = tableGrid(table);
  const added = new Set(cells);
  const places = grid.flat().filter(({ cell }) => added.has(cell));
  if (places.length === 0) return cells;
  const range = expandTableRange(grid, places.map(rangeOf).reduce(around));
  return cellsIn(grid, range).every(({ cell }) => added.has(cell)) ? cells : firstShown(cells);
}

export const firstShown = (cells: readonly LosslessNode[]): CellsLeft =>
  [cells.find(cell => !isCovered(cell)) ?? cells[0]].filter(cell => cell !== undefined);

export function cellsSelected(cells: readonly LosslessNode[]): NodeSelection | undefined {
  const start = cells[0] && paragraphsBelow(cells[0])[0];
  const end = cells.length > 1 ? paragraphsBelow(cells.at(-1)!).at(-1) : undefined;
  if (!start) return undefined;
  const anchor = { paragraph: start, offset: 0 };
  return end ? { anchor, focus: { paragraph: end, offset: paragraphText(end).length } } : { anchor };
}

/** The selected cells that others continue, each merge once. */
export const ownersIn = ({ grid, area }: Pick<TableEdit, 'grid' | 'area'>): GridCell[] => [
  ...new Set(cellsIn(grid, area).map(cell => cell.owner)),
];

/** The properties of a cell, to be written. */
export const cellProperties = (cell: LosslessNode, prefix: string): LosslessNode =>
  ensure(cell, `${prefix}:tcPr`);

/** An empty cell with the looks of another one. */
export function cellLike(cell: LosslessNode, prefix: string): LosslessNode {
  const properties = first(cell, 'tcPr');
  const paragraph = paragraphLike(paragraphsBelow(cell)[0], prefix);
  return create(`${prefix}:tc`, {}, [...(properties ? [withoutRecords(properties)] : []), paragraph]);
}

/** A copy that knows nothing of the changes made to the original. */
function withoutRecords(properties: LosslessNode): LosslessNode {
  const copy = cloneTree(properties);
  copy.children = elements(copy)
    .filter(each => !isRecord(each))
    .map(each => (hasLocalName(each, 'rPr') ? withoutRecords(each) : each));
  return copy;
}

/** An empty paragraph that is set like another one. */
export function paragraphLike(paragraph: LosslessNode | undefined, prefix: string): LosslessNode {
  const properties = paragraph && first(paragraph, 'pPr');
  if (!properties) return create(`${prefix}:p`);
  const copy = withoutRecords(properties);
  copy.children = elements(copy).filter(each => !hasLocalName(each, 'sectPr'));
  return create(`${prefix}:p`, {}, [copy]);
}

/** Leaves a cell one empty paragraph. */
export function emptyCell(cell: LosslessNode, prefix: string): void {
  const properties = first(cell, 'tcPr');
  const paragraph = paragraphLike(paragraphsBelow(cell)[0], prefix);
  cell.children = [...(properties ? [properties] : []), paragraph];
}
