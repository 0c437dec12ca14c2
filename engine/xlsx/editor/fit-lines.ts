// Columns get as wide as the numbers and dates that edits put into them, and as PivotTables, and rows as high as their text,
// as they do in a window.
import { finished } from '#core/bytes/paced.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { refitChangedRows } from '#xlsx/edit/lines/fitting/refit-rows.ts';
import { widenColumns } from '#xlsx/edit/lines/fitting/widen-columns.ts';
import { fittingColumns } from '#xlsx/edit/lines/sizes.ts';
import { storedOptions } from '#xlsx/edit/pivots/report/stored-options.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf } from '#xlsx/pivots/reports.ts';

/** Whoever opens the file may live where dates are as long as 01.02.2026. */
const longest = 'de-DE';

/** Call it within the step of the edits, when their formulas have results. */
export function fitLines(editor: WorkbookEditor, before: Workbook, measurer: TextMeasurer): void {
  fitNumbers(editor, before, measurer);
  fitReports(editor, before, measurer);
  refitChangedRows(editor, before, measurer);
  for (const { id } of editor.book.sheets) {
    if (before.sheets.some(sheet => sheet.id === id)) continue;
    const sheet = editor.sheet(id);
    const heights = new RowHeights(editor.book, sheet, measurer).missing();
    if (heights.size > 0) editor.changeSheet(id, { rowHeights: sheet.rowHeights.patch(heights.runs()) });
  }
}

function fitNumbers(editor: WorkbookEditor, before: Workbook, measurer: TextMeasurer): void {
  for (const sheet of editor.book.sheets) {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    if (sheet.cells === then?.cells) continue;
    const changed = new Map<number, Range>();
    const add = (row: number, column: number) => {
      const known = changed.get(column) ?? { top: row, bottom: row, left: column, right: column };
      changed.set(column, { ...known, top: Math.min(known.top, row), bottom: Math.max(known.bottom, row) });
    };
    if (then) {
      sheet.cells.forEachChange(then.cells, now => {
        if (typeof now?.value === 'number') add(now.row, now.column);
      });
    } else {
      const { rows, columns } = sheet.cells.usedBounds();
      for (let column = 1; column <= columns; column++) for (const row of [1, rows]) add(row, column);
    }
    if (changed.size > 0) widenColumns(editor, sheet.id, [...changed.values()], measurer, longest);
  }
}

/** Reports that are new or others now fit their columns, unless they say that they don't. */
function fitReports(editor: WorkbookEditor, { package: before }: Workbook, measurer: TextMeasurer): void {
  const { book } = editor;
  for (const { sheet, part } of allReports(book)) {
    const isOther = !before.has(part) || before.partVersion(part) !== book.package.partVersion(part);
    const mayFit = !sheet.protection || sheet.protection.allow.formatColumns;
    if (!isOther || !mayFit || !storedOptions(book, part).autofitColumns) continue;
    const { left, right } = definitionOf(book, part).range;
    const columns = [{ from: left, to: Math.min(right, left + mostFitted) }];
    finished(fittingColumns(editor, sheet.id, columns, measurer, longest));
  }
}

const mostFitted = 40;
