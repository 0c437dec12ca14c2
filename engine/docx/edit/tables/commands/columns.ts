// Columns come and go, and cells by themselves.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { cellSlot, removeRowCells } from '#docx/edit/tables/grid/change-rows.ts';
import { gridWidths, setGridWidths, sum } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsToChange, paragraphsBelow } from '#docx/edit/tables/grid/table-at.ts';
import {
  type CellRange,
  cellSpan,
  cellsIn,
  columnCount,
  type GridCell,
  gridAfter,
  gridBefore,
  rowCells,
  tableRows,
} from '#docx/edit/tables/grid/table-grid.ts';
import { columnWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { settleMerges } from '#docx/edit/tables/grid/vertical-merges.ts';
import {
  deleteTexts,
  isOwnInsertion,
  markDeleted,
  markInserted,
} from '#docx/edit/tables/tracking/tracked-parts.ts';
import { assertColumns } from './create-table.ts';
import { deleteTable } from './delete-table.ts';
import {
  cellLike,
  cellProperties,
  emptyCell,
  newCellsLeft,
  type TableEdit,
  tableCommand,
} from './table-command.ts';

/**
 * A span of 1 is what a cell has without the property, so only larger spans are passed as a value.
 */
export function setSpan(cell: LosslessNode, span: number, prefix: string): void {
  const says = span > 1 ? { [`${prefix}:val`]: span } : null;
  setProperty(cellProperties(cell, prefix), `${prefix}:gridSpan`, says);
}

/** As many columns as are selected, as wide as the ones beside them; a table that fitted the page still does. */
export const insertColumns = (side: 'before' | 'after'): WordCommand =>
  tableCommand(table => {
    const { columnStart, columnEnd } = table.area;
    const widths = gridWidths(table.table).slice(columnStart, columnEnd + 1);
    // With columns 1 and 2 selected, new ones go in at place 1 for `before` and at place 3 for
    // `after`.
    const added = addColumns(table, side === 'before' ? columnStart : columnEnd + 1, side, widths);
    return newCellsLeft(table.table, added);
  });

/** Columns of these widths, in twentieths of a point, before the one at that place. They look as those on the other side. */
export function addColumns(
  { edit, table, grid, prefix, stored }: TableEdit,
  place: number,
  side: 'before' | 'after',
  added: readonly number[],
): readonly LosslessNode[] {
  const widths = gridWidths(table);
  // Checked before any row is changed, so a table that would get too many columns isn't left half
  // done.
  assertColumns(widths.length + added.length);
  const before = sum(widths);
  const cells = grid.flatMap(row => insertInRow(row, place, added.length, side, prefix));
  // Only new cells come back from the rows; a merged cell that merely got wider isn't marked as
  // inserted.
  for (const cell of cells) markInserted(edit, cell);
  // Widths are in twentieths of a point, hence the factor 20. The table may be up to 216 of these
  // wider than the text column and still count as fitting.
  const room = columnWidthAt(edit.document, stored.paragraph) * 20 + 216;
  const next = widths.toSpliced(place, 0, ...added);
  // Shrinks all columns only if the table fitted before and no longer would. Three columns of 3000
  // in a room of 9576 plus a fourth make 12000, so the scale is 0.75 and four columns of 2250 fill
  // the former 9000. A table that was too wide already keeps its widths.
  const scale = before <= room && sum(next) > room ? before / sum(next) : 1;
  setGridWidths(
    table,
    next.map(width => Math.max(1, width * scale)),
    prefix,
  );
  return cells;
}

/**
 * Handles one row and returns the cells it put in, or none if the row only got a wider cell or
 * more free columns.
 */
function insertInRow(
  row: readonly GridCell[],
  place: number,
  count: number,
  side: 'before' | 'after',
  prefix: string,
): LosslessNode[] {
  // The place lies inside a merged cell, which grows instead: from column 1 to end 4, with 2
  // columns added at place 2, its span goes from 3 to 5.
  const crossed = row.find(cell => cell.start < place && cell.end > place);
  if (crossed) {
    setSpan(crossed.cell, crossed.end - crossed.start + count, prefix);
    return [];
  }
  const left = row.find(cell => cell.end === place);
  const right = row.find(cell => cell.start === place);
  // Prefers the selected cell's side as the model; at the edge of a row only the other neighbor
  // may be there.
  const beside = (side === 'after' ? left : right) ?? left ?? right;
  if (!beside) {
    const [first] = row;
    if (!first) return [];
    // The place lies in the free columns before the first cell or after the last one, so these
    // grow. A row that ends early without any stays as it is.
    if (first.start > place) setFree(first.row, 'gridBefore', first.start + count, prefix);
    else if (gridAfter(first.row) > 0) setFree(first.row, 'gridAfter', gridAfter(first.row) + count, prefix);
    return [];
  }
  const cells = Array.from({ length: count }, () => cellLike(beside.cell, prefix));
  for (const cell of cells) {
    // Each new cell covers one column, even if the one it is modeled on spans several.
    setSpan(cell, 1, prefix);
    takeTextLook(cell, beside.cell, prefix);
  }
  // The neighbor's slot gives the element that holds it and the index there, which need not be the
  // row itself.
  const slot = cellSlot(beside.row, beside.cell, beside === left ? 'after' : 'before');
  slot.holder.children.splice(slot.index, 0, ...cells);
  return cells;
}

/** The heading of a new column looks like those beside it, also where only their letters are bold. */
function takeTextLook(cell: LosslessNode, beside: LosslessNode, prefix: string): void {
  const [paragraph] = paragraphsBelow(cell);
  const look = first(walk(beside, 'r')[0], 'rPr');
  // Stops if the neighbor's first run has no look of its own or a character style, or if the new
  // paragraph already has a look for its mark.
  if (!look || first(look, 'rStyle') || first(first(paragraph, 'pPr'), 'rPr')) return;
  const copy = cloneTree(look);
  // Marks of tracked changes belong to the neighbor's text and mustn't come along with its look.
  removeChildren(copy, 'rPrChange', 'ins', 'del');
  setChild(ensure(paragraph!, `${prefix}:pPr`), copy);
}

function setFree(row: LosslessNode, side: 'gridBefore' | 'gridAfter', columns: number, prefix: string): void {
  const says = columns > 0 ? { [`${prefix}:val`]: columns } : null;
  setProperty(ensure(row, `${prefix}:trPr`), `${prefix}:${side}`, says);
}

export const deleteColumns: WordCommand = edit => {
  const selected = cellsToChange(edit.document, edit.selection);
  if (!selected) return undefined;
  const { range, grid } = selected;
  // A table without columns can't stay, so selecting all of them deletes the table.
  const isAll = range.columnStart === 0 && range.columnEnd === columnCount(grid) - 1;
  return (isAll ? deleteTable : removeColumns)(edit);
};

const removeColumns: WordCommand = tableCommand(({ edit, table, grid, area, prefix }) => {
  const { columnStart, columnEnd } = area;
  // Goes through all rows, not only the selected ones, since a column runs through the whole
  // table. Once the cells are marked, the grid and widths must stay.
  if (stayMarked(edit, cellsIn(grid, { ...area, rowStart: 0, rowEnd: grid.length - 1 }, isWithin)))
    return undefined;
  const widths = gridWidths(table);
  for (const row of grid) {
    const before = row[0] ? row[0].start : 0;
    // Counts the deleted columns that lie in the free space before the row: with 3 free and
    // columns 1 to 4 deleted, min(3, 5) − 1 = 2 go and 1 stays.
    const freed = Math.max(0, Math.min(before, columnEnd + 1) - columnStart);
    if (row[0] && freed > 0) setFree(row[0].row, 'gridBefore', before - freed, prefix);
    const [last, after] = [row.at(-1), row[0] ? gridAfter(row[0].row) : 0];
    // The same for free space behind the row: if the last cell ends at 4 with 3 free columns after
    // it, deleting column 5 gives min(7, 6) − max(4, 5) = 1.
    const cut = last
      ? Math.max(0, Math.min(last.end + after, columnEnd + 1) - Math.max(last.end, columnStart))
      : 0;
    if (last && cut > 0) setFree(last.row, 'gridAfter', after - cut, prefix);
    const gone = row.filter(cell => isWithin(cell, area));
    for (const cell of row) {
      // A cell partly inside the deleted columns stays and gets narrower: from 1 to 4 without
      // column 2 it loses min(4, 3) − max(1, 2) = 1 and spans 2.
      const lost = Math.min(cell.end, columnEnd + 1) - Math.max(cell.start, columnStart);
      if (lost > 0 && !gone.includes(cell)) setSpan(cell.cell, cell.end - cell.start - lost, prefix);
    }
    const { row: owner } = row[0] ?? {};
    if (!owner || gone.length === 0) continue;
    removeRowCells(
      owner,
      gone.map(({ cell }) => cell),
    );
    // A row whose cells are all gone goes too.
    if (rowCells(owner).length === 0) remove(table, owner);
  }
  const left = widths.toSpliced(columnStart, columnEnd - columnStart + 1);
  if (left.length > 0) setGridWidths(table, left, prefix);
  // Rows may have been removed above, so the first one stands in if the selected one is no longer
  // there.
  const row = tableRows(table)[area.rowStart] ?? tableRows(table)[0];
  const cells = row ? rowCells(row) : [];
  let column = row ? gridBefore(row) : 0;
  // `column` adds up the spans during the search, so this finds the first cell that ends behind
  // the place of the deleted columns, or else the row's last.
  const next = cells.find(cell => (column += cellSpan(cell)) > columnStart) ?? cells.at(-1);
  return next && [next];
});

/** Tracked, cells stay and are marked, unless the reviewer had put in all of them. */
function stayMarked(edit: WordEdit, cells: readonly GridCell[]): boolean {
  const { track } = edit;
  // False tells the caller to really remove the cells. If just one of them isn't the reviewer's
  // own insertion, all are marked instead.
  if (!track || cells.every(({ cell }) => isOwnInsertion(cell, track))) return false;
  for (const { cell } of cells) markDeleted(edit, cell, track);
  return true;
}

/** Whether no part of a cell lies outside the range's columns. */
export const isWithin = (cell: GridCell, { columnStart, columnEnd }: CellRange): boolean =>
  cell.start >= columnStart && cell.end <= columnEnd + 1;

/** Takes out the selected cells; those behind them in their rows move up to their place. */
export const deleteCells: WordCommand = tableCommand(({ edit, table, grid, area, prefix }) => {
  if (stayMarked(edit, cellsIn(grid, area, isWithin))) return undefined;
  const widths = gridWidths(table);
  // Chosen before anything moves: the first cell right of the selection in its top row, or else
  // that row's first.
  const next = grid[area.rowStart]!.find(cell => cell.start > area.columnEnd) ?? grid[area.rowStart]![0];
  for (const row of grid.slice(area.rowStart, area.rowEnd + 1)) {
    const gone = row.filter(cell => isWithin(cell, area));
    const [first] = row;
    if (!first) continue;
    // A row keeps its last cell, empty.
    if (gone.length === row.length) {
      // All cells of such a row stay, so its spans and the table's widths still fit.
      for (const { cell } of gone) emptyCell(cell, prefix);
      continue;
    }
    removeRowCells(
      first.row,
      gone.map(({ cell }) => cell),
    );
  }
  // Cells have moved to other columns, so vertical merges may no longer line up with the rows
  // above and below.
  settleMerges(table, prefix);
  // Widths are dropped from the right: if the longest row now has 3 columns instead of 4, the
  // first 3 widths stay.
  setGridWidths(table, widths.slice(0, Math.max(1, columnCountOf(table))), prefix);
  // The chosen cell may itself have been removed; then no cell is returned.
  return next && tableRows(table).some(row => rowCells(row).includes(next.cell)) ? [next.cell] : undefined;
});

/**
 * The length of the longest row as the tree is now, free columns included; the grid handed to a
 * command still shows the state before its changes. A row with 1 free column and cells spanning 1
 * and 2 counts 4.
 */
const columnCountOf = (table: LosslessNode): number =>
  Math.max(
    ...tableRows(table).map(row =>
      rowCells(row).reduce((end, cell) => end + cellSpan(cell), gridBefore(row) + gridAfter(row)),
    ),
  );

/** Empty cells before the selected ones, which move on in their rows. */
export const insertCells: WordCommand = tableCommand(({ edit, table, grid, area, prefix }) => {
  const widths = gridWidths(table);
  const added = cellsIn(grid, area).map(({ cell, row }) => {
    const made = cellLike(cell, prefix);
    const slot = cellSlot(row, cell, 'before');
    // The slot is looked up anew for each cell, since earlier insertions in the same row have
    // moved the indexes.
    slot.holder.children.splice(slot.index, 0, made);
    markInserted(edit, made);
    return made;
  });
  settleMerges(table, prefix);
  // Zero or less if the longer row still fits the grid. If 3 widths face a row of 4, one more is
  // added, as wide as the last column.
  const missing = columnCountOf(table) - widths.length;
  const more = Array.from({ length: Math.max(0, missing) }, () => widths.at(-1)!);
  setGridWidths(table, [...widths, ...more], prefix);
  return added;
});

/** Delete: the text of the selected cells goes, the cells stay. */
export const clearCells: WordCommand = tableCommand(({ edit, grid, area, prefix }) => {
  for (const { cell } of cellsIn(grid, area)) {
    // With tracking on, the text is deleted as a tracked change instead of being emptied out.
    if (edit.track) deleteTexts(edit, cell, edit.track);
    else emptyCell(cell, prefix);
  }
  return undefined;
});
