// Cells that are copied, and cells that are pasted over others.
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { removeRowCells, removeTableRows } from '#docx/edit/tables/grid/change-rows.ts';
import { gridWidths, setGridWidths } from '#docx/edit/tables/grid/column-widths.ts';
import { cellsToChange, type SelectedCells } from '#docx/edit/tables/grid/table-at.ts';
import {
  columnCount,
  type GridCell,
  rowCells,
  tableGrid,
  tableRows,
} from '#docx/edit/tables/grid/table-grid.ts';
import { restartMerge } from '#docx/edit/tables/grid/vertical-merges.ts';
import { markInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { losslessTree, rowEntries } from '#docx/model/addresses.ts';
import { addRows } from './rows.ts';
import { tableCommand } from './table-command.ts';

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
    for (const row of rows) markInserted(edit, row);
    // A merge that runs over the new rows ends above them and begins anew below.
    for (const { cell, owner, rowIndex } of grid[area.rowStart]!)
      if (owner.rowIndex < rowIndex) restartMerge(cell, owner.bottom > rowIndex, prefix);
    setGridWidths(table, gridWidths(table), prefix);
    return rows.flatMap(rowCells);
  });

const fillCells = (source: readonly (readonly GridCell[])[]): WordCommand =>
  tableCommand(table => {
    const { area } = table;
    const missing = area.rowStart + source.length - table.grid.length;
    if (missing > 0) addRows(table, table.grid.length - 1, 'after', missing);
    const grid = tableGrid(table.table);
    return source.flatMap((row, down) => {
      const target = grid[area.rowStart + down]!;
      const from = target.findIndex(cell => cell.end > area.columnStart);
      return row.map(({ cell }, at) => {
        const own = target[from + at]!.owner.cell;
        const properties = first(own, 'tcPr');
        const content = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
        own.children = [...(properties ? [properties] : []), ...content];
        return own;
      });
    });
  });
