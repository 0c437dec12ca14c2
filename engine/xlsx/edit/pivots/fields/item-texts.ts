// What the items of a PivotTable's field are called: commands find them by these texts, and lists show them.
import { formatCell } from '#xlsx/display/cell-text.ts';
import { cacheOf, definitionOf, formatCode } from '#xlsx/edit/pivots/reports.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { usualCaptions } from '#xlsx/pivots/layout/captions.ts';
import { fieldItems } from '#xlsx/pivots/layout/items.ts';

/** By the numbers that items have in the cache. */
export function itemTexts(book: Workbook, part: string, at: number, locale?: string): readonly string[] {
  const field = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[at]!;
  const own = definitionOf(book, part).fields[at];
  const code = formatCode(book, own?.numberFormat ?? field.numberFormat);
  const blank = blankCell(book.sheets[0]!, 1, 1);
  const look = { date1904: book.date1904, ...(locale && { locale }) };
  const captions = new Map(own?.items.map(({ index, caption }) => [index, caption]));
  return fieldItems(field).map(({ kind, value }, item) => {
    const caption = captions.get(item);
    if (caption !== undefined) return caption;
    if (kind === 'm') return usualCaptions.blank;
    const isNumber = kind === 'n' || kind === 'd';
    const cell = { ...blank, value, valueType: isNumber ? ('n' as const) : ('s' as const) };
    return formatCell(isNumber ? { ...cell, style: { ...blank.style, numberFormat: code } } : cell, look);
  });
}
