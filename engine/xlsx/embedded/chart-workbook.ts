// The workbooks behind charts of slides and Word pages, as charts ask for them.
import type { DataTable } from '#charts/create/default-data.ts';
import type { ChartWorkbooks } from '#charts/data/chart-workbook.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { setValue } from '#xlsx/edit/cells/enter.ts';
import { changeCells } from '#xlsx/edit/charts/change-cells.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

export const embeddedWorkbooks: ChartWorkbooks = {
  cellsOf(workbook, showsHidden = false) {
    const book = parseXlsx(workbook);
    const home = homeOf(book);
    return home ? chartCells(book, { home, leavesOutHidden: !showsHidden }) : () => undefined;
  },
  changeCells(workbook, sources, change, showsHidden) {
    const opened = parseXlsx(workbook);
    const editor = new WorkbookEditor(opened);
    const home = homeOf(opened);
    if (home) changeCells(editor, home, sources, change, showsHidden);
    return saveWorkbook(editor.book, opened);
  },
  create: (sheet, table) => workbookOf(sheet, table),
};

const homeOf = (book: Workbook): Sheet | undefined =>
  book.sheets.find(({ id }) => id === book.activeSheet) ?? book.sheets[0];

function workbookOf(name: string, table: DataTable): Uint8Array {
  const opened = emptyWorkbook(name);
  const editor = new WorkbookEditor(opened);
  const [sheet] = opened.sheets;
  editor.transact('', () => {
    for (const [row, values] of table.entries())
      for (const [column, value] of values.entries())
        if (value !== null)
          setValue(editor, sheet!, row + 1, column + 1, value, typeof value === 'number' ? 'n' : 's');
  });
  return saveWorkbook(editor.book, opened);
}
