// In which table and cell a paragraph stands, and which cells a selection covers.
import { remembered, rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition, WordSelection } from '#docx/edit/document/positions.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import {
  around,
  type CellRange,
  cellsIn,
  expandTableRange,
  type GridCell,
  rangeOf,
  tableGrid,
} from './table-grid.ts';

/** A table of a document, and the cell in it that a paragraph stands in. */
export interface TableLocation {
  /** From the part's root to the table. */
  readonly path: TreePath;
  readonly table: LosslessNode;
  readonly grid: readonly (readonly GridCell[])[];
  readonly cell: GridCell;
  /** The paragraph that was asked for. */
  readonly paragraph: number;
}

export interface SelectedCells extends TableLocation {
  readonly range: CellRange;
}

/** The grid of a table that can't change any more is made once. */
const gridOf = rememberedOnceFrozen((table: LosslessNode): readonly (readonly GridCell[])[] =>
  tableGrid(table),
);

/** The innermost table around a paragraph; nothing outside tables. */
export function tableAt(document: WordEditingDocument, paragraph: number): TableLocation | undefined {
  if (document.blockOf(paragraph) === document.paragraph(paragraph)!.node) return undefined;
  const path = document.pathOf(paragraph);
  const depth = path.findLastIndex(node => hasLocalName(node, 'tbl'));
  return depth < document.bodyPath.length ? undefined : locationOn(path, depth, paragraph);
}

function locationOn(path: TreePath, depth: number, paragraph: number): TableLocation | undefined {
  const table = path[depth];
  if (!table) return undefined;
  const grid = gridOf(table);
  const below = new Set(path.slice(depth));
  const cell = grid.find(row => row[0] && below.has(row[0].row))?.find(each => below.has(each.cell));
  return cell && { path: path.slice(0, depth + 1), table, grid, cell, paragraph };
}

interface KnownSelection {
  readonly document: WordEditingDocument;
  readonly cells: SelectedCells | undefined;
}

const knownSelections = new WeakMap<WordSelection, KnownSelection>();

/** The cells of a selection that reaches from one cell into another of the same table; else nothing. */
export function selectedCells(
  document: WordEditingDocument,
  selection: WordSelection,
): SelectedCells | undefined {
  if (selection.anchor.paragraph === selection.focus.paragraph) return undefined;
  const known = knownSelections.get(selection);
  if (known?.document === document) return known.cells;
  const cells = cellsBetween(document, selection);
  knownSelections.set(selection, { document, cells });
  return cells;
}

function cellsBetween(
  document: WordEditingDocument,
  { anchor, focus }: WordSelection,
): SelectedCells | undefined {
  if (document.blockOf(anchor.paragraph) !== document.blockOf(focus.paragraph)) return undefined;
  const [from, to] = [document.pathOf(anchor.paragraph), document.pathOf(focus.paragraph)];
  const parted = from.findIndex((node, depth) => node !== to[depth]);
  const depth = from.slice(0, parted).findLastIndex(node => hasLocalName(node, 'tbl'));
  if (depth < document.bodyPath.length) return undefined;
  const one = locationOn(from, depth, anchor.paragraph);
  const other = locationOn(to, depth, focus.paragraph);
  if (!one || !other || one.cell === other.cell) return undefined;
  return { ...other, range: expandTableRange(one.grid, around(rangeOf(one.cell), rangeOf(other.cell))) };
}

/** What table commands act on: the selected cells, or the cell with the caret. */
export function cellsToChange(
  document: WordEditingDocument,
  selection: WordSelection,
): SelectedCells | undefined {
  const selected = selectedCells(document, selection);
  if (selected) return selected;
  const location = tableAt(document, selection.focus.paragraph);
  return location && { ...location, range: expandTableRange(location.grid, rangeOf(location.cell)) };
}

const paragraphsOf = remembered(
  (selected: SelectedCells, document: WordEditingDocument): ReadonlySet<number> => {
    const indexes = blockIndexes(document, selected.paragraph);
    const nodes = cellsIn(selected.grid, selected.range).flatMap(({ cell }) => paragraphsBelow(cell));
    return new Set(nodes.flatMap(node => indexes.get(node) ?? []));
  },
);

/** The paragraphs of selected cells, by their index; the same set for the same cells. */
export function cellParagraphs(document: WordEditingDocument, selected: SelectedCells): ReadonlySet<number> {
  return paragraphsOf(selected, document);
}

/** The indexes of the paragraphs in the block that one of them stands in. */
export function blockIndexes(
  document: WordEditingDocument,
  paragraph: number,
): ReadonlyMap<LosslessNode, number> {
  const { from, to } = document.blockParagraphs(paragraph);
  return new Map(document.paragraphs.slice(from, to).map(({ node }, at) => [node, from + at]));
}

/** All paragraphs that an element holds, in order; those in text boxes belong to other stories. */
export function paragraphsBelow(node: LosslessNode): LosslessNode[] {
  if (localName(node) === 'p') return [node];
  return elements(node).flatMap(paragraphsBelow);
}

/** The selection of a range of cells: from the beginning of the first one to the end of the last. */
export function selectionOfCells(
  document: WordEditingDocument,
  { grid, paragraph }: TableLocation,
  range: CellRange,
): WordSelection {
  const cells = cellsIn(grid, range);
  const indexes = blockIndexes(document, paragraph);
  const first = indexes.get(paragraphsBelow(cells[0]!.cell)[0]!) ?? paragraph;
  const last = indexes.get(paragraphsBelow(cells.at(-1)!.cell).at(-1)!) ?? paragraph;
  return { anchor: { paragraph: first, offset: 0 }, focus: endOf(document, last) };
}

const endOf = (document: WordEditingDocument, paragraph: number): WordPosition => ({
  paragraph,
  offset: document.paragraph(paragraph)!.text.length,
});
