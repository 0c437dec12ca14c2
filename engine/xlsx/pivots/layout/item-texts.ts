// What the items of a PivotTable's field are called: commands find them by these texts, and lists show them.
import { formatCell } from '#xlsx/display/cell-text.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import { cacheOf, definitionOf, formatCode } from '#xlsx/pivots/reports.ts';
import { usualCaptions } from './captions.ts';
import { fieldItems } from './items.ts';

/** By the numbers that items have in the cache. */
export function itemTexts(book: Workbook, part: string, at: number, locale?: string): readonly string[] {
  const captions = new Map(
    definitionOf(book, part).fields[at]?.items.map(({ index, caption }) => [index, caption]),
  );
  const textOf = textsOf(book, part, at, locale);
  return fieldItems(fieldOf(book, part, at)).map((value, item) => captions.get(item) ?? textOf(value));
}

/** The same for the item at one place of the field's list. */
export function itemText(book: Workbook, part: string, at: number, place: number, locale?: string): string {
  const { index = place, caption } = definitionOf(book, part).fields[at]?.items[place] ?? {};
  const value = fieldItems(fieldOf(book, part, at))[index];
  return caption ?? (value ? textsOf(book, part, at, locale)(value) : '');
}

const fieldOf = (book: Workbook, part: string, at: number) =>
  cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[at]!;

function textsOf(book: Workbook, part: string, at: number, locale?: string): (value: PivotValue) => string {
  const own = definitionOf(book, part).fields[at];
  const code = formatCode(book, own?.numberFormat ?? fieldOf(book, part, at).numberFormat);
  const blank = blankCell(book.sheets[0]!, 1, 1);
  const look = { date1904: book.date1904, ...(locale && { locale }) };
  return ({ kind, value }) => {
    if (kind === 'm') return usualCaptions.blank;
    const isNumber = kind === 'n' || kind === 'd';
    const cell = { ...blank, value, valueType: isNumber ? ('n' as const) : ('s' as const) };
    return formatCell(isNumber ? { ...cell, style: { ...blank.style, numberFormat: code } } : cell, look);
  };
}
