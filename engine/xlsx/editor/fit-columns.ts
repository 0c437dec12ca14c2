// Columns get as wide as the numbers and dates that edits put into them, and as PivotTables, as they do in a window.
import { finished } from '#core/bytes/paced.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { fittingColumns } from '#xlsx/edit/lines/sizes.ts';
import { widenColumns } from '#xlsx/edit/lines/widen-columns.ts';
import { storedOptions } from '#xlsx/edit/pivots/report/stored-options.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf } from '#xlsx/pivots/reports.ts';

/** In parts of the font's size; other letters of numbers are about as wide as digits. */
const narrow: Readonly<Record<string, number>> = {
  ' ': 0.23,
  '.': 0.25,
  ',': 0.25,
  ':': 0.27,
  '-': 0.31,
  '(': 0.3,
  ')': 0.3,
  '/': 0.39,
  '%': 0.72,
};
const digit = 0.507;
const capital = 0.62;
const widthOf = (sign: string) => narrow[sign] ?? (/[\p{Lu}mw]/u.test(sign) ? capital : digit);

/** Digits take nearly the same part of each other's width in all common fonts, so that none has to be loaded. */
const measurer: TextMeasurer = {
  measure: (text, { size, bold }) =>
    [...text].reduce((width, sign) => width + widthOf(sign), 0) * size * (bold ? 1.03 : 1),
  fontMetrics: () => undefined,
};

/** Whoever opens the file may live where dates are as long as 01.02.2026. */
const longest = 'de-DE';

/** Call it within the step of the edits, when their formulas have results. */
export function fitNumbers(editor: WorkbookEditor, before: Workbook): void {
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

/** Call it likewise: reports that are new or others now fit their columns, unless they say that they don't. */
export function fitReports(editor: WorkbookEditor, { package: before }: Workbook): void {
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
