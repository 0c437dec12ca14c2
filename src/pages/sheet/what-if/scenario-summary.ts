// A sheet that tells what each scenario gives.

import { finished } from '#core/bytes/paced.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { setValue } from '#xlsx/edit/cells/enter.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import { cellsIn } from '#xlsx/edit/data/what-if/named-cells.ts';
import { cellLabels } from '#xlsx/edit/data/what-if/scenario-labels.ts';
import { enterValues, keepResultCells, readScenarios } from '#xlsx/edit/data/what-if/scenarios.ts';
import { fittingColumns } from '#xlsx/edit/lines/sizes.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, type Position } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

/** What stands in a cell of the summary: a text of its own, or what another cell shows. */
type Told = string | Pick<Cell, 'value' | 'valueType' | 'style'> | null;
/**
 * Rows differ in length, and that carries meaning: a row with one entry is a heading, which
 * `summarizeScenarios` sets in bold.
 */
type Row = readonly Told[];

/** The cells themselves stay as they are: each scenario is only tried. Without result cells, it tells of the changing ones. */
export function summarizeScenarios(session: SheetSession, results: string): void {
  const { editor, sheet, options } = session;
  // Gathered before the transaction begins, so each trial has been taken back by the time the new
  // sheet is made.
  const rows = summaryRows(session, results);
  editor.transact(tr('Scenario Summary'), () => {
    // An empty text leaves the result cells that were kept earlier untouched.
    if (results) keepResultCells(editor, sheet, cellsIn(editor.book, sheet, results));
    const made = insertSheet(editor, freeName(editor.book), sheet.tab);
    rows.forEach((values, row) => {
      values.forEach((value, column) => {
        // The table starts at B2: indexes 0 and 0 become row 2 and column 2.
        tell(editor, made, { row: row + 2, column: column + 2 }, value);
      });
    });
    // Bold goes to the headings and to the row of scenario names, index 1, which is B3:Z3 on the
    // sheet. Rows for cells have at least a label and a current value, so none of them passes for
    // a heading.
    const heads = rows.flatMap((values, row) =>
      values.length === 1 || row === 1 ? [`B${row + 2}:Z${row + 2}`] : [],
    );
    runRecord(editor, { op: 'format_cells', sheet: made.name, at: heads.join(), font: { bold: true } });
    finished(
      fittingColumns(
        editor,
        made,
        [{ from: 2, to: 2 + (rows[1]?.length ?? 1) }],
        options.measure,
        options.locale,
      ),
    );
    session.showSheet(made.id);
  });
}

/**
 * Builds the table by columns and then turns it: one column for the current values, one for each
 * scenario, and from these a row for each cell.
 */
function summaryRows({ editor, book, sheet }: SheetSession, results: string): readonly Row[] {
  const { scenarios } = readScenarios(book, sheet);
  const label = cellLabels(book, sheet);
  const wanted = results ? cellsIn(book, sheet, results) : [];
  // Keyed by address, so a cell that several scenarios change gets one row. Scenarios over A1, B1
  // and B1, C1 give A1, B1, C1.
  const byAddress = scenarios
    .flatMap(({ cells }) => cells)
    .map(cell => [cellAddress(cell.row, cell.column), cell] as const);
  const changing = [...new Map(byAddress).values()];
  // Changing cells come first, then result cells, and the rows below count on it: with 3 changing
  // cells, the first result cell is at index 3. A cell that doesn't exist reads as null.
  const read = (): Row =>
    [...changing, ...wanted].map(({ row, column }) => editor.sheet(sheet).cells.at(row, column) ?? null);
  const columns = [read()];
  // The order matters: enter the values, read while they are in force, then take them back.
  // Without the last step the next scenario would start from this one's values, and the workbook
  // would keep them.
  for (const scenario of scenarios) {
    const takeBack = editor.preview(tr('Scenario Summary'), () => enterValues(editor, sheet, scenario));
    columns.push(read());
    takeBack?.();
  }
  const line = (cell: Position, at: number): Row => [label(cell), ...columns.map(each => each[at] ?? null)];
  return [
    [tr('Scenario Summary')],
    [null, tr('Current Values'), ...scenarios.map(({ name }) => name)],
    [tr('Changing Cells:')],
    ...changing.map(line),
    ...(results ? [[tr('Result Cells:')]] : []),
    ...wanted.map((cell, at) => line(cell, changing.length + at)),
  ];
}

/**
 * Counts up from 2 until no sheet has the name: if "Scenario Summary" is taken, "Scenario Summary
 * 2" is tried next.
 */
function freeName(book: Workbook): string {
  const wanted = tr('Scenario Summary');
  let name = wanted;
  for (let number = 2; sheetNamed(book, name); number++) name = `${wanted} ${number}`;
  return name;
}

/**
 * Leaves the cell alone for null, enters labels and names as text, and copies another cell's value
 * as it stands, not its formula. Of that cell's style only the number format comes along, and
 * `General` needs no formatting.
 */
function tell(editor: WorkbookEditor, sheet: Sheet, { row, column }: Position, told: Told): void {
  if (told === null) return;
  if (typeof told === 'string') setValue(editor, sheet, row, column, told, 's');
  else {
    const { numberFormat } = told.style;
    // What a formula gives is a plain text here.
    setValue(editor, sheet, row, column, told.value, told.valueType === 'str' ? 's' : told.valueType);
    if (numberFormat !== 'General') formatCell(editor, sheet, row, column, { numberFormat });
  }
}
