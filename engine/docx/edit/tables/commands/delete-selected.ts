// Backspace with cells selected: whole rows, columns and tables go; of other cells only the text does.
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import { clearCells, deleteColumns } from './columns.ts';
import { deleteRows } from './rows.ts';

export const deleteSelected: WordCommand = edit => {
  const selected = selectedCells(edit.document, edit.selection);
  if (!selected) return undefined;
  const { range, grid } = selected;
  if (range.columnStart === 0 && range.columnEnd === columnCount(grid) - 1) return deleteRows(edit);
  if (range.rowStart === 0 && range.rowEnd === grid.length - 1) return deleteColumns(edit);
  return clearCells(edit);
};
