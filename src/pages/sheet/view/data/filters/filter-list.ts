// The checked entries of a filter's menu: what they are called, how they lie in each other, and the filter they mean.
import { region } from '#pages/shared/settings/settings.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { tr } from '#types/tr.ts';
import type { FilterChoices } from '#xlsx/edit/data/filters/filter-values.ts';
import {
  type ColumnFilter,
  type DateField,
  type DateGroup,
  dateFields,
} from '#xlsx/filters/column-filter.ts';
import { localValueName } from '#xlsx/formula/localized/value-names.ts';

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

/** Days lie within their months, and these within their years; hours within their days. */
export function listEntries({ texts, dates, blanks }: FilterChoices): readonly ListEntry[] {
  const { formulaLanguage } = sessionWriting();
  const plain = texts.map(
    ({ text }): ListEntry => ({
      key: `text ${text}`,
      label: localValueName(text, formulaLanguage),
      text,
    }),
  );
  const blank = { key: blanksKey, label: tr('(Blanks)') };
  return [
    ...dateEntries(
      dates.map(({ date }) => date),
      0,
    ),
    ...plain,
    ...(blanks === undefined ? [] : [blank]),
  ];
}

/** In the language of the region. */
export const monthName = (month: number) =>
  new Date(Date.UTC(2000, month - 1, 1)).toLocaleDateString(region(), { month: 'long', timeZone: 'UTC' });

/** `level` counts the parts of a date from its year on. */
function dateEntries(dates: readonly DateGroup[], level: number): readonly ListEntry[] {
  const field = dateFields[level];
  return [...Map.groupBy(dates, date => date[field])].map(([value = 0, held]): ListEntry => {
    const named = dateFields.slice(0, level + 1).map(each => [each, held[0][each]]);
    const date = { grouping: field, ...Object.fromEntries(named) } as DateGroup;
    const entry = { key: dateKey(date), label: dateLabel(field, value), date };
    return held[0].grouping === field ? entry : { ...entry, parts: dateEntries(held, level + 1) };
  });
}

const dateKey = (date: DateGroup) => dateFields.flatMap(field => date[field] ?? []).join('-');

function dateLabel(field: DateField, value: number): string {
  if (field === 'month') return monthName(value);
  if (field === 'minute' || field === 'second') return `:${String(value).padStart(2, '0')}`;
  return field === 'hour' ? String(value).padStart(2, '0') : String(value);
}

/** The keys of the entries that the column shows now. */
export function checkedKeys({ texts, dates, blanks }: FilterChoices): ReadonlySet<string> {
  return new Set([
    ...texts.filter(each => each.checked).map(({ text }) => `text ${text}`),
    ...dates.filter(each => each.checked).map(({ date }) => dateKey(date)),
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
