// Backspace with cells selected: whole rows, columns and tables go; of other cells only the text does.
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { type SelectedCells, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import { clearCells, deleteColumns } from './columns.ts';
import { deleteRows } from './rows.ts';

const isWholeRows = ({ range, grid }: SelectedCells): boolean =>
  range.columnStart === 0 && range.columnEnd === columnCount(grid) - 1;

/** Whether the cells are all of some columns, and not the whole table. */
export const isWholeColumns = (selected: SelectedCells): boolean =>
  selected.range.rowStart === 0 &&
  selected.range.rowEnd === selected.grid.length - 1 &&
  !isWholeRows(selected);

export const deleteSelected: WordCommand = edit => {
  const selected = selectedCells(edit.document, edit.selection);
  if (!selected) return undefined;
  if (isWholeRows(selected)) return deleteRows(edit);
  return isWholeColumns(selected) ? deleteColumns(edit) : clearCells(edit);
};
