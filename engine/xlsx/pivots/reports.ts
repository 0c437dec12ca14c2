// The reports of a workbook and the caches behind them.

import { attr, child, children } from '#core/xml/node.ts';
import { builtInFormatCode } from '#formats/locale/built-in-formats.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotCache, readCache } from './model/cache.ts';
import { type PivotDefinition, readDefinition, wholeArea } from './model/definition.ts';

export interface ReportPlace {
  readonly sheet: Sheet;
  readonly part: string;
  readonly cache: string | undefined;
}

/** Sheet by sheet. */
export function allReports({ sheets, package: source }: Workbook): readonly ReportPlace[] {
  return sheets.flatMap(sheet =>
    source
      .relationships(sheet.part)
      .filter(({ type, target, external }) => !external && type.endsWith('/pivotTable') && source.has(target))
      .map(({ target: part }) => ({ sheet, part, cache: source.related(part, 'pivotCacheDefinition') })),
  );
}

export const definitionOf = ({ package: source }: Workbook, part: string): PivotDefinition =>
  readDefinition(source.xml(part));

export const cacheOf = (book: Workbook, part: string): PivotCache =>
  readCache(book.package, part, book.date1904 ? 1904 : 1900);

/** The report that holds the cell, or whose page fields do. */
export function reportAt(book: Workbook, sheet: Sheet, row: number, column: number): ReportPlace | undefined {
  return allReports(book).find(each => {
    if (each.sheet.id !== sheet.id) return false;
    return rangeHolds(wholeArea(definitionOf(book, each.part)), row, column);
  });
}

/** The code of a number format by the id that reports name it with. */
export function formatCode(book: Workbook, id: number): string {
  const builtIn = builtInFormatCode(id);
  if (builtIn !== undefined) return builtIn;
  const part = book.package.related(book.part, 'styles');
  const stored = part && children(child(book.package.xml(part), 'numFmts'), 'numFmt');
  const found = (stored || []).find(each => attr(each, 'numFmtId') === String(id));
  return attr(found, 'formatCode', 'General');
}

/** Shows numbers by the ids of their formats. */
export const numberTexts =
  (book: Workbook, locale?: string) =>
  (value: number, format: number): string => {
    const look = { locale, date1904: book.date1904, builtinNumberFormat: format, builtinDateLocale: locale };
    return withoutMarks(formatNumberValueWithFill(value, formatCode(book, format), look));
  };

/** The cells of the sheet's other reports, page fields included. */
export function reportsArea(book: Workbook, sheet: Sheet, but?: string): readonly Range[] {
  return allReports(book)
    .filter(each => each.sheet.id === sheet.id && each.part !== but)
    .map(({ part }) => wholeArea(definitionOf(book, part)));
}
