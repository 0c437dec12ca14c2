// The workbooks behind charts of slides and Word pages, as charts ask for them.

import type { ChartWorkbooks, HiddenLines } from '#charts/create/chart-workbook.ts';
import type { DataFormats, DataTable } from '#charts/create/default-data.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { chartReference } from '#xlsx/drawings/chart-reference.ts';
import { setValue } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { changeCells, nameCells } from '#xlsx/edit/charts/change-cells.ts';
import { chartsNamed } from '#xlsx/edit/charts/placed-charts.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

/**
 * Every call works on the bytes that it gets and keeps nothing for the next one. Calls that change
 * something return a new file and leave the given bytes to the caller.
 */
export const embeddedWorkbooks: ChartWorkbooks = {
  // Hidden rows and columns are left out unless the caller asks for them. A workbook without
  // sheets gives a reader that finds nothing, instead of an error.
  cellsOf(workbook, showsHidden = false) {
    const book = opened(workbook);
    const home = homeOf(book);
    return home ? chartCells(book, { home, leavesOutHidden: !showsHidden }) : () => undefined;
  },
  chartsNamed: (workbook, name) => chartsNamed(opened(workbook), name),
  // With two sheets or more the answer is undefined, so that the caller doesn't take one of them
  // by chance.
  onlySheet(workbook) {
    const { sheets } = opened(workbook);
    return sheets.length === 1 ? sheets[0].name : undefined;
  },
  referenceOf(workbook, text, sheet) {
    const book = opened(workbook);
    // A sheet that is asked for by name goes first. Without a name, or where no sheet has it, the
    // reference is read from the home sheet.
    const home = (sheet !== undefined && sheetNamed(book, sheet)) || homeOf(book);
    return home && chartReference(book, home, text);
  },
  changeCells(workbook, sources, change, showsHidden) {
    // The workbook as it was opened is kept beside the editor, because the save at the end takes
    // both states. Without a home sheet nothing is changed, but a file is still returned.
    const before = opened(workbook);
    const editor = new WorkbookEditor(before);
    const home = homeOf(before);
    if (home) changeCells(editor, home, sources, change, { showsHidden });
    return saveWorkbook(editor.book, before);
  },
  nameCells(workbook, cells, showsHidden) {
    const before = opened(workbook);
    const editor = new WorkbookEditor(before);
    const home = homeOf(before);
    if (home) nameCells(editor, home, cells, showsHidden);
    return saveWorkbook(editor.book, before);
  },
  create: workbookOf,
};

/** Refuses, in words, what is no workbook. */
function opened(bytes: Uint8Array): Workbook {
  try {
    // Whatever the parser throws becomes the one kind of error that charts show in words; the
    // first error stays available as its cause.
    return parseXlsx(bytes);
  } catch (error) {
    throw new ChartEditError(tr('The data of the chart are no workbook that can be read.'), { cause: error });
  }
}

/**
 * `activeSheet` is the id of a sheet and not its position. Where no sheet has that id, the first
 * one serves, and without sheets the result is undefined.
 */
const homeOf = (book: Workbook): Sheet | undefined =>
  book.sheets.find(({ id }) => id === book.activeSheet) ?? book.sheets[0];

/**
 * Builds a workbook with one sheet from a table. Values, formats and hidden lines are set within
 * one transaction, and the file is saved against the empty workbook that it began with.
 */
function workbookOf(
  name: string,
  table: DataTable,
  formats: DataFormats = [],
  { rows, columns }: HiddenLines = { rows: [], columns: [] },
): Uint8Array {
  const opened = emptyWorkbook(name);
  const editor = new WorkbookEditor(opened);
  const [sheet] = opened.sheets;
  editor.transact('', () => {
    // The table counts from 0 and the sheet from 1: `table[0][1]` goes to B1. A null leaves its
    // cell empty. The kind goes with each value, so that the text “12” is entered as text and not
    // as a number.
    for (const [row, values] of table.entries())
      for (const [column, value] of values.entries())
        if (value !== null)
          setValue(editor, sheet!, row + 1, column + 1, value, typeof value === 'number' ? 'n' : 's');
    for (const { numberFormat, ...range } of formatRuns(formats))
      formatRange(editor, sheet!, range, { numberFormat });
    // Unlike the positions in the table, these go on as they are, without a 1 added: the lists
    // count rows and columns as the sheet does.
    for (const at of rows) setLinesHidden(editor, sheet!, 'row', [{ from: at, to: at }], true);
    for (const at of columns) setLinesHidden(editor, sheet!, 'column', [{ from: at, to: at }], true);
  });
  return saveWorkbook(editor.book, opened);
}

/** Neighbours below each other with the same format as one range. */
function formatRuns(formats: DataFormats): readonly (Range & { readonly numberFormat: string })[] {
  // Goes down one column after the other. With “0”, “0” and “0.0” in the first column, the first
  // run covers rows 1 to 2 and the second one row 3, so two ranges are formatted instead of three
  // cells.
  const runs: (Range & { readonly numberFormat: string })[] = [];
  // Rows may differ in length, so the longest one counts. The 0 gives an empty list a width of 0,
  // where `Math.max` of nothing would be -Infinity.
  const width = Math.max(0, ...formats.map(({ length }) => length));
  for (let column = 0; column < width; column++)
    for (let row = 0; row < formats.length; row++) {
      // The first row of the run has to be noted here, as the loop below moves `row` on to the
      // last one.
      const [top, numberFormat] = [row, formats[row]![column]];
      // The check of the length is needed for cells without a format: below the last row the
      // lookup gives undefined, too, which would equal theirs and never end the loop.
      while (formats[row + 1]?.[column] === numberFormat && row + 1 < formats.length) row++;
      if (numberFormat)
        runs.push({ top: top + 1, left: column + 1, bottom: row + 1, right: column + 1, numberFormat });
    }
  return runs;
}
