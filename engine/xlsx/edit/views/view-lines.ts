// The hidden rows and columns of a custom view, as its names keep them: `Sheet1!$3:$4,Sheet1!$7:$7`.

import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { columnName, columnNumber, lastRow } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export type Axis = 'row' | 'column';

/** The lines that somebody hid; a filter answers for its own. */
export function hiddenLines(book: Workbook, sheet: Sheet, axis: Axis): readonly LineSpan[] {
  if (axis === 'column') return sheet.hiddenColumns.runs().map(({ from, to }) => ({ from, to }));
  // If a filtered sheet gives no range for its filter, all rows count as the filter's, and none is
  // taken for hidden by hand.
  const own = sheet.filtered ? [sheetFilter(book, sheet)?.range ?? { top: 1, bottom: lastRow }] : [];
  const tables = sheet.tables.filter(({ filtered }) => filtered).map(({ range }) => range);
  // Cuts each filtered area out of the spans, which may shorten, split or drop them. With rows 3
  // to 10 hidden and a filter over 5 to 8, the spans 3 to 4 and 9 to 10 remain.
  return [...own, ...tables].reduce<readonly LineSpan[]>(
    (lines, { top, bottom }) =>
      lines.flatMap(({ from, to }) => [
        ...(from < top ? [{ from, to: Math.min(to, top - 1) }] : []),
        ...(to > bottom ? [{ from: Math.max(from, bottom + 1), to }] : []),
      ]),
    sheet.hiddenRows.runs().map(({ from, to }) => ({ from, to })),
  );
}

/**
 * No lines give an empty text, which keepSheet takes as nothing to store. showSheet also compares
 * such texts to see whether two sets of lines are the same.
 */
export function lineReference({ name }: Pick<Sheet, 'name'>, lines: readonly LineSpan[], axis: Axis): string {
  const line = (at: number) => (axis === 'row' ? String(at) : columnName(at));
  return lines.map(({ from, to }) => `${sheetPrefixText(name)}!$${line(from)}:$${line(to)}`).join(',');
}

/** What isn't whole lines is passed over. */
export function referencedLines(text: string, axis: Axis): readonly LineSpan[] {
  const wanted = axis === 'row' ? /^(\d+)(?::(\d+))?$/ : /^([A-Z]{1,3})(?::([A-Z]{1,3}))?$/i;
  const line = (part: string) => (axis === 'row' ? Number(part) : columnNumber(part.toUpperCase()));
  return splitReferences(text.replace(/^=/, '')).flatMap(part => {
    // The last `!` ends the sheet's name, as a quoted name may hold one itself. A single `$7`
    // counts as `7:7`, and `$4:$3` is turned round to 3 to 4. An area such as `$A$1:$B$2` doesn't
    // match and is dropped.
    const [, first, last = first] =
      wanted.exec(part.slice(part.lastIndexOf('!') + 1).replaceAll('$', '')) ?? [];
    if (first === undefined || last === undefined) return [];
    const ends = [line(first), line(last)];
    return [{ from: Math.min(...ends), to: Math.max(...ends) }];
  });
}

/** At commas outside of quoted names. */
const splitReferences = (text: string): readonly string[] =>
  (text.match(/(?:'[^']*'|[^,'])+/g) ?? []).map(part => part.trim()).filter(Boolean);
