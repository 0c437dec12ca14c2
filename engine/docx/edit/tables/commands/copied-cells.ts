// Cells that are copied, and cells that are pasted over others.
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { removeRowCells, removeTableRows } from '#docx/edit/tables/grid/change-rows.ts';
import { gridWidths, setGridWidths } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsToChange, type SelectedCells, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import {
  columnCount,
  type GridCell,
  rowCells,
  tableGrid,
  tableRows,
} from '#docx/edit/tables/grid/table-grid.ts';
import { restartMerge } from '#docx/edit/tables/grid/vertical-merges.ts';
import { deleteTexts, markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { lineOf, replaceContent } from '#docx/edit/text/replace-range.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { losslessTree, rowEntries } from '#docx/model/addresses.ts';
import { addColumns } from './columns.ts';
import { addRows } from './rows.ts';
import { emptyCell, type TableEdit, tableCommand } from './table-command.ts';

/** A table of the selected cells alone. */
export function copiedCells({ table, range }: SelectedCells, prefix: string): LosslessNode {
  const copy = cloneTree(table);
  const { rowStart, rowEnd, columnStart, columnEnd } = range;
  for (const row of tableGrid(copy)) {
    const outside = row.filter(cell => cell.start < columnStart || cell.end > columnEnd + 1);
    if (row[0] && outside.length < row.length)
      removeRowCells(
        row[0].row,
        outside.map(({ cell }) => cell),
      );
  }
  removeTableRows(
    copy,
    tableRows(copy).filter((_, row) => row < rowStart || row > rowEnd),
  );
  setGridWidths(copy, gridWidths(table).slice(columnStart, columnEnd + 1), prefix);
  return copy;
}

/**
 * Puts the content of a pasted table's cells into those from the caret's on, and adds the rows that are missing. At a
 * caret, rows as wide as the table come as new ones above. Nothing when the blocks are more than a table, or when there
 * are too few cells beside the caret's for it.
 */
export function pastedOverCells(
  { document, selection }: WordEdit,
  blocks: readonly LosslessNode[],
): WordCommand | undefined {
  const [pasted, ...others] = blocks;
  const isAlone = others.every(each => hasLocalName(each, 'p') && !first(each, 'r'));
  const target = cellsToChange(document, selection);
  if (!target || !pasted || !hasLocalName(pasted, 'tbl') || !isAlone) return undefined;
  const source = tableGrid(pasted);
  const { grid, range } = target;
  if (isCaret(selection) && columnCount(source) === columnCount(grid)) return addCopiedRows(source);
  const fits = source.every((row, down) => {
    const own = grid[Math.min(range.rowStart + down, grid.length - 1)]!;
    return own.filter(cell => cell.end > range.columnStart).length >= row.length;
  });
  return fits ? fillCells(source) : undefined;
}

/** The rows take on the widths of their new table. */
const addCopiedRows = (source: readonly (readonly GridCell[])[]): WordCommand =>
  tableCommand(({ edit, table, grid, area, prefix }) => {
    const rows = source.flatMap(([first]) => (first ? [first.row] : []));
    const { parent, element } = rowEntries(losslessTree, table)[area.rowStart]!;
    parent.children.splice(parent.children.indexOf(element), 0, ...rows);
    if (edit.track) for (const row of rows) markBlockInserted(edit, row, edit.track);
    // A merge that runs over the new rows ends above them and begins anew below.
    for (const { cell, owner, rowIndex } of grid[area.rowStart]!)
      if (owner.rowIndex < rowIndex) restartMerge(cell, owner.bottom > rowIndex, prefix);
    setGridWidths(table, gridWidths(table), prefix);
    return rows.flatMap(rowCells);
  });

const fillCells = (source: readonly (readonly GridCell[])[]): WordCommand =>
  tableCommand(table => putInCells(table, 'overwrite', source, []));

/** Puts the content of copied cells into those from a place on; what finds no cell is left out. */
function putCells(
  { edit, table }: TableEdit,
  source: readonly (readonly GridCell[])[],
  rowStart: number,
  columnStart: number,
  textOnly = false,
): readonly LosslessNode[] {
  const grid = tableGrid(table);
  return source.flatMap((row, down) => {
    const target = grid[rowStart + down] ?? [];
    const from = target.findIndex(cell => cell.end > columnStart);
    return row.flatMap(({ cell }, at) => {
      const own = from < 0 ? undefined : target[from + at]?.owner.cell;
      if (!own) return [];
      const content = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
      if (textOnly) replaceText(edit, own, elements(cell, 'p').map(paragraphText));
      else replaceCell(edit, own, content);
      return [own];
    });
  });
}

/** Puts blocks in place of what a cell holds. */
export function replaceCell(edit: WordEdit, cell: LosslessNode, content: readonly LosslessNode[]): void {
  if (edit.track) replaceTracked(edit, cell, content, edit.track);
  else cell.children = [...elements(cell, 'tcPr'), ...content];
}

/** The paragraphs are set, and their letters look, as the cell's own did. */
export function replaceText(edit: WordEdit, cell: LosslessNode, paragraphs: readonly string[]): void {
  const own = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  const lines = paragraphs.map(text => ({ content: text === '' ? [] : [text.replaceAll('\uFFFC', '')] }));
  const track = edit.track && { track: edit.track };
  if (own.some(each => !hasLocalName(each, 'p'))) {
    if (edit.track) deleteTexts(edit, cell, edit.track);
    else emptyCell(cell, edit.prefix);
  }
  const last = elements(cell).findLastIndex(each => !hasLocalName(each, 'p'));
  const open = elements(cell).slice(last + 1);
  replaceContent(edit, cell, open, 0, paragraphText(open.at(-1)!).length, lines, track);
}

/** What stood in the cell stays, marked as deleted. */
function replaceTracked(
  edit: WordEdit,
  cell: LosslessNode,
  content: readonly LosslessNode[],
  track: TrackingStamp,
): void {
  const own = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  if ([...own, ...content].every(each => hasLocalName(each, 'p'))) {
    replaceContent(edit, cell, own, 0, paragraphText(own.at(-1)!).length, content.map(lineOf), { track });
    return;
  }
  deleteTexts(edit, cell, track);
  for (const block of content) markBlockInserted(edit, block, track);
  const left = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  cell.children = [...elements(cell, 'tcPr'), ...content, ...left];
}

/**
 * Ways in which copied cells can be pasted: into new rows, into new columns, over cells, over their text alone, or below
 * the table above.
 */
export type CellPaste = 'rows' | 'columns' | 'overwrite' | 'text' | 'join';

/** Which of them mean something at a selection; a table within a cell is what pasting anything else does. */
export function cellPastes(document: WordEditingDocument, selection: WordSelection): readonly CellPaste[] {
  const all = ['rows', 'columns', 'overwrite'] as const;
  if (selectedCells(document, selection)) return [...all, 'text'];
  if (cellsToChange(document, selection)) return all;
  return isCaret(selection) && selection.focus.offset === 0 && tableAbove(document, selection.focus.paragraph)
    ? ['join']
    : [];
}

export const pasteCells =
  (way: CellPaste, pasted: LosslessNode): WordCommand =>
  edit => {
    const above = way === 'join' ? edit.range.start.paragraph - 1 : undefined;
    const [source, widths] = [tableGrid(pasted), gridWidths(pasted)];
    return tableCommand(table => {
      if (way === 'columns') return putInCells(table, way, source, widths);
      const from = way === 'overwrite' || way === 'text' ? table.area.columnStart : 0;
      return putInCells(withColumns(table, from + widths.length, widths), way, source, widths);
    }, above)(edit);
  };

/** The table with at least so many columns: nothing of what is pasted is left out. */
function withColumns(table: TableEdit, count: number, widths: readonly number[]): TableEdit {
  const own = columnCount(table.grid);
  if (count <= own) return table;
  addColumns(table, own, 'after', widths.slice(own - count));
  return { ...table, grid: tableGrid(table.table) };
}

function putInCells(
  table: TableEdit,
  way: CellPaste,
  source: readonly (readonly GridCell[])[],
  widths: readonly number[],
): readonly LosslessNode[] {
  const { area, grid } = table;
  if (way === 'overwrite' || way === 'text') {
    const missing = area.rowStart + source.length - grid.length;
    if (missing > 0) addRows(table, grid.length - 1, 'after', missing);
    return putCells(table, source, area.rowStart, area.columnStart, way === 'text');
  }
  if (way === 'columns') {
    const missing = source.length - grid.length;
    if (missing > 0) addRows(table, grid.length - 1, 'after', missing);
    addColumns({ ...table, grid: tableGrid(table.table) }, area.columnStart, 'before', widths);
    return putCells(table, source, 0, area.columnStart);
  }
  const at = way === 'join' ? grid.length : area.rowStart;
  addRows(table, way === 'join' ? grid.length - 1 : at, way === 'join' ? 'after' : 'before', source.length);
  return putCells(table, source, at, 0);
}

/** Whether a paragraph stands right behind a table. */
function tableAbove(document: WordEditingDocument, paragraph: number): boolean {
  const holder = elements(document.parentOf(paragraph));
  const before = holder[holder.indexOf(document.paragraph(paragraph)!.node) - 1];
  return before !== undefined && hasLocalName(before, 'tbl');
}
