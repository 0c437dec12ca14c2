// Writes what a cache holds of its source: the items of fields that reports show, and the records.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import type { Paced } from '#core/bytes/paced.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { DateSystem } from '#formats/dates/serials.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { CacheField } from '#xlsx/pivots/model/cache.ts';
import { compareItems } from '#xlsx/pivots/model/item-order.ts';
import { keyOfValue, type PivotValue, serialToIso } from '#xlsx/pivots/model/values.ts';
import { type SourceColumn, type SourceRecords, valueIn } from './source-columns.ts';

/**
 * What storedColumn hands to the writers of the cache and the reports. `items` is the new shared
 * list, `places` gives each record's index into it, and `moved` translates the old item numbers
 * that reports and groups still hold. `items` and `places` are both undefined for an unused field,
 * whose records then carry their values inline.
 */
export interface StoredColumn {
  /** Nothing for a field that no report shows by its items. Those that are calculated from others stand last. */
  readonly items: readonly PivotValue[] | undefined;
  /**
   * How many entries at the end of `items` are calculated, so that they can be marked without a
   * list of their own.
   */
  readonly calculated: number;
  /** Of each former item, its place now; -1 for one that is gone. */
  readonly moved: readonly number[];
  /** Of each record, its item. */
  readonly places: Int32Array | undefined;
}

/**
 * Items that were there stay in their order; new ones come behind them, sorted. `calculated` names those that no record
 * has.
 */
export function storedColumn(
  column: SourceColumn,
  count: number,
  field: CacheField | undefined,
  isUsed: boolean,
  calculated: ReadonlySet<number> = new Set(),
): StoredColumn {
  const before = field?.items ?? [];
  // An unused field gives up its items, so each former one counts as gone.
  if (!isUsed) return { items: undefined, calculated: 0, moved: before.map(() => -1), places: undefined };
  // Entries are shared objects. Records point at them while `place` is still -1, and the numbers
  // filled in further down reach all these records at once. `found` holds one entry per distinct
  // value by its key; `known` and `numbers` are shortcuts to the same entries that spare building
  // the key again.
  const found = new Map<string, { readonly value: PivotValue; place: number }>();
  const known = new Map<PivotValue, { readonly value: PivotValue; place: number }>();
  const records: { readonly value: PivotValue; place: number }[] = new Array(count);
  const numbers = new Map<number, { readonly value: PivotValue; place: number }>();
  for (let record = 0; record < count; record++) {
    const number = column.numbers[record]!;
    // NaN marks a record whose value isn't a plain number, so it has to go through valueIn.
    let entry = Number.isNaN(number) ? undefined : numbers.get(number);
    if (!entry) {
      const value = valueIn(column, record);
      // This lookup goes by the identity of the value object, not by its content. A hit leaves the
      // key empty, which does no harm because neither the lookup nor the insertion below then
      // takes place.
      entry = known.get(value);
      const key = entry ? '' : keyOfValue(value);
      entry ??= found.get(key);
      if (!entry) found.set(key, (entry = { value, place: -1 }));
      if (value.kind === 's') known.set(value, entry);
      if (value.kind === 'n') numbers.set(number, entry);
    }
    records[record] = entry;
  }
  const items: PivotValue[] = [];
  // Say the former items are B, A and a calculated one, and the records hold A, C, A, D. B is
  // gone, A gets place 0, C and D follow at 1 and 2, and the calculated item ends at 3. That gives
  // `moved` as -1, 0, 3 and `places` as 0, 1, 0, 2.
  const moved = before.map((value, item) => {
    const entry = calculated.has(item) ? undefined : found.get(keyOfValue(value));
    if (!entry) return -1;
    // Two former items with the same key share one entry. The check keeps the value from being
    // added twice, and both old numbers lead to the same place.
    if (entry.place < 0) entry.place = items.push(entry.value) - 1;
    return entry.place;
  });
  const added = [...found.values()].filter(({ place }) => place < 0);
  for (const entry of added.sort((one, other) => compareItems(one.value, other.value))) {
    entry.place = items.push(entry.value) - 1;
  }
  // Calculated items got -1 above and receive their real place here, after everything the records
  // hold. This keeps them together at the end, where `calculated` counts them.
  for (const item of calculated) moved[item] = items.push(before[item]!) - 1;
  return {
    items,
    calculated: calculated.size,
    moved,
    places: Int32Array.from(records, ({ place }) => place),
  };
}

const encoder = new TextEncoder();
const recordsAtOnce = 20_000;
const head =
  '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<pivotCacheRecords xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

/** The part that holds the records. */
export function* recordsPart(
  source: SourceRecords,
  columns: readonly StoredColumn[],
  system: DateSystem,
): Paced<Uint8Array> {
  const pieces = [encoder.encode(`${head} count="${source.count}">`)];
  // Text is built and encoded in blocks, so no single string has to hold all records. After each
  // block the share done so far is yielded: 50,000 records give 0, 0.4 and 0.8. Without records,
  // the part is just its opening and closing tags.
  for (let from = 0; from < source.count; from += recordsAtOnce) {
    let text = '';
    for (let record = from; record < Math.min(from + recordsAtOnce, source.count); record++) {
      text += '<r>';
      for (let at = 0; at < columns.length; at++) {
        // `columns` and `source.columns` are read at the same index, so both must have the same
        // order and length. A column without places writes the value itself, the others write the
        // item's number.
        const place = columns[at]!.places?.[record];
        text +=
          place === undefined
            ? valueMarkup(valueIn(source.columns[at]!, record), system)
            : `<x v="${place}"/>`;
      }
      text += '</r>';
    }
    pieces.push(encoder.encode(text));
    yield from / source.count;
  }
  pieces.push(encoder.encode('</pivotCacheRecords>'));
  return joinArrays(pieces);
}

/**
 * Serves both inline values in records and shared items, so the two are written alike. A date held
 * as a number is turned into ISO text by the workbook's date system, and one held as text goes in
 * as it is. In the default case the kind itself becomes the element's name.
 */
export function valueMarkup({ kind, value }: PivotValue, system: DateSystem): string {
  switch (kind) {
    case 'm':
      return '<m/>';
    case 'n':
      return `<n v="${value}"/>`;
    case 'b':
      return `<b v="${value ? 1 : 0}"/>`;
    case 'd':
      return typeof value === 'number' ? `<d v="${serialToIso(value, system)}"/>` : `<d v="${value}"/>`;
    default:
      return `<${kind} v="${escapeXml(escapedText(String(value)))}"/>`;
  }
}

/** What `sharedItems` tells of all values of a field: other programs refuse a file where it is wrong. */
export function contentAttributes(
  column: SourceColumn,
  count: number,
  items: readonly PivotValue[] | undefined,
  system: DateSystem,
): Readonly<Record<string, string | number | undefined>> {
  // One pass gathers the kinds and limits from which all flags below follow. A record with neither
  // a number nor an entry in `others` counts as blank. The infinite starting values let the first
  // number or date replace them, and they aren't put out when there was none.
  const kinds = new Set<string>();
  let [least, most, isWhole, isLong] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, true, false];
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let record = 0; record < count; record++) {
    const number = column.numbers[record]!;
    if (!Number.isNaN(number)) {
      kinds.add('n');
      if (number < least) least = number;
      if (number > most) most = number;
      isWhole &&= Number.isInteger(number);
      continue;
    }
    const { kind, value } = column.others.get(record) ?? { kind: 'm', value: null };
    kinds.add(kind);
    if (kind === 'd') [first, last] = [Math.min(first, Number(value)), Math.max(last, Number(value))];
    else isLong ||= typeof value === 'string' && value.length > 255;
  }
  const has = (kind: string) => kinds.has(kind);
  const hasText = has('s') || has('b') || has('e');
  const hasBlanks = has('m');
  // Blanks don't count here: numbers with blanks are one kind, numbers with text are two and
  // therefore mixed. Text, booleans and errors count together as one.
  const filled = [has('n'), has('d'), hasText].filter(Boolean).length;
  const dates = has('d') && {
    minDate: serialToIso(first, system),
    maxDate: serialToIso(Math.floor(last) + 1, system),
  };
  // In the file format, containsSemiMixedTypes, containsNonDate and containsString are true when
  // absent, so they are given just to deny them with 0. The other flags are false when absent and
  // are given as 1. For 1, 2.5 and a blank this leaves containsString 0, containsBlank 1,
  // containsNumber 1, no containsInteger, and limits of 1 and 2.5.
  return {
    containsSemiMixedTypes: hasText || hasBlanks ? undefined : 0,
    containsNonDate: has('d') && !has('n') && !hasText ? 0 : undefined,
    containsDate: has('d') ? 1 : undefined,
    containsString: hasText || count === 0 ? undefined : 0,
    containsBlank: hasBlanks ? 1 : undefined,
    containsMixedTypes: filled > 1 ? 1 : undefined,
    containsNumber: has('n') ? 1 : undefined,
    containsInteger: has('n') && isWhole ? 1 : undefined,
    minValue: has('n') ? least : undefined,
    maxValue: has('n') ? most : undefined,
    ...dates,
    count: items?.length,
    longText: isLong ? 1 : undefined,
  };
}
