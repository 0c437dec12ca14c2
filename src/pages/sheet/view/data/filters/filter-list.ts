// The checked entries of a filter's menu: what they are called, how they lie in each other, and the filter they mean.
import { tr } from '#types/tr.ts';
import type { ColumnFilter, DateGroup } from '#xlsx/edit/data/filters/column-filter.ts';
import type { FilterChoices } from '#xlsx/edit/data/filters/filter-values.ts';

/** An entry of the list; only those without parts are checked by themselves. */
export interface ListEntry {
  readonly key: string;
  readonly label: string;
  readonly parts?: readonly ListEntry[];
  readonly date?: DateGroup;
  /** The text as the cells show it; nothing for dates and blanks. */
  readonly text?: string;
}

const blanksKey = 'blanks';

/** Days lie within their months, and these within their years. */
export function listEntries({ texts, days, blanks }: FilterChoices): readonly ListEntry[] {
  const monthName = new Intl.DateTimeFormat(undefined, { month: 'long', timeZone: 'UTC' });
  const years = [...Map.groupBy(days, day => day.year)].map(([year, ofYear]): ListEntry => {
    const months = [...Map.groupBy(ofYear, day => day.month)].map(([month, ofMonth]): ListEntry => {
      const parts = ofMonth.map(({ day }): ListEntry => {
        const date: DateGroup = { grouping: 'day', year, month, day };
        return { key: `${year}-${month}-${day}`, label: String(day), date };
      });
      const label = monthName.format(new Date(Date.UTC(2000, month - 1, 1)));
      return { key: `${year}-${month}`, label, parts, date: { grouping: 'month', year, month } };
    });
    return { key: String(year), label: String(year), parts: months, date: { grouping: 'year', year } };
  });
  const plain = texts.map(({ text }): ListEntry => ({ key: `text ${text}`, label: text, text }));
  const blank = { key: blanksKey, label: tr('(Blanks)') };
  return [...years, ...plain, ...(blanks === undefined ? [] : [blank])];
}

/** The keys of the entries that the column shows now. */
export function checkedKeys({ texts, days, blanks }: FilterChoices): ReadonlySet<string> {
  return new Set([
    ...texts.filter(each => each.checked).map(({ text }) => `text ${text}`),
    ...days.filter(each => each.checked).map(({ year, month, day }) => `${year}-${month}-${day}`),
    ...(blanks ? [blanksKey] : []),
  ]);
}

/** The entries without parts, in order. */
export const leavesOf = (entry: ListEntry): readonly ListEntry[] => entry.parts?.flatMap(leavesOf) ?? [entry];

/** The entries whose own or inner labels hold the text. */
export function foundEntries(entries: readonly ListEntry[], text: string): readonly ListEntry[] {
  const wanted = text.trim().toLocaleLowerCase();
  if (!wanted) return entries;
  return entries.flatMap((entry): readonly ListEntry[] => {
    if (entry.label.toLocaleLowerCase().includes(wanted)) return [entry];
    const parts = foundEntries(entry.parts ?? [], text);
    return parts.length > 0 ? [{ ...entry, parts }] : [];
  });
}

/** What the checked entries mean; nothing when all are. Whole months and years are named as such. */
export function filterOfKeys(
  entries: readonly ListEntry[],
  checked: ReadonlySet<string>,
): ColumnFilter | undefined {
  const isWhole = (entry: ListEntry) => leavesOf(entry).every(({ key }) => checked.has(key));
  if (entries.every(isWhole)) return undefined;
  const dates = (entry: ListEntry): readonly DateGroup[] => {
    if (!entry.date) return [];
    return isWhole(entry) ? [entry.date] : (entry.parts ?? []).flatMap(dates);
  };
  return {
    kind: 'values',
    texts: entries.flatMap(({ key, text }) => (text !== undefined && checked.has(key) ? [text] : [])),
    blanks: checked.has(blanksKey),
    dates: entries.flatMap(dates),
  };
}
