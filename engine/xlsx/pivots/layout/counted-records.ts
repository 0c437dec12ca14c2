// Which items of fields count in a report, and which records, by all that its filters ask.
import type { DateSystem } from '#formats/dates/serials.ts';
import { conditionTest } from '#xlsx/filters/conditions.ts';
import { periodTest, todaySerial } from '#xlsx/filters/filter-dates.ts';
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { type PivotDefinition, valuesField } from '#xlsx/pivots/model/definition.ts';
import type { ConditionFilter } from '#xlsx/pivots/model/filters.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import { usualCaptions } from './captions.ts';
import { fieldItems, type RecordReader } from './items.ts';

/** Where the field lists each item of the cache, hidden ones too; -1 for those that it doesn't. */
export function listedPlaces(
  { fields }: Pick<PivotDefinition, 'fields'>,
  cache: PivotCache,
  at: number,
): Int32Array {
  const places = new Int32Array(fieldItems(cache.fields[at]!).length).fill(-1);
  fields[at]!.items.forEach(({ index }, place) => {
    if (index !== undefined && index < places.length) places[index] = place;
  });
  return places;
}

/** The same, but also -1 for those that are hidden or refused by their label. */
export function countedPlaces(
  { fields, conditionFilters }: Pick<PivotDefinition, 'fields' | 'conditionFilters'>,
  cache: PivotCache,
  at: number,
): Int32Array {
  const shared = fieldItems(cache.fields[at]!);
  const places = listedPlaces({ fields }, cache, at);
  const tests = conditionFilters
    .filter(({ field, about }) => field === at && about === 'label')
    .map(labelTest);
  fields[at]!.items.forEach(({ index, isHidden, caption }) => {
    const value = index === undefined ? undefined : shared[index];
    if (value && (isHidden || !tests.every(test => test(value, caption)))) places[index!] = -1;
  });
  return places;
}

type LabelTest = (value: PivotValue, caption: string | undefined) => boolean;

function labelTest(filter: ConditionFilter): LabelTest {
  const holds = conditionsTest(filter);
  return ({ kind, value }, caption) => {
    const label = caption ?? (kind === 'm' ? usualCaptions.blank : String(value));
    return holds(caption === undefined && typeof value === 'number' ? value : undefined, label);
  };
}

/** A test of a number, where there is one, and of the text that it shows. */
export function conditionsTest({ and, conditions }: ConditionFilter) {
  const tests = conditions.map(conditionTest);
  return (number: number | undefined, text: string): boolean =>
    and ? tests.every(test => test(number, text)) : tests.some(test => test(number, text));
}

/** The fields whose items are asked for elsewhere, so that records needn't be tested for them. */
type Apart = ReadonlySet<number>;

export const axisFields = ({ rows, columns }: PivotDefinition): Apart =>
  new Set([...rows, ...columns].filter(at => at !== valuesField));

/** Tests a record by its number: for the items of all fields but those `apart`, and for dates. */
export function recordTest(
  definition: PivotDefinition,
  cache: PivotCache,
  reader: RecordReader,
  apart: Apart,
): (record: number) => boolean {
  const tests = [...itemTests(definition, cache, reader, apart), ...dateTests(definition, cache, reader)];
  return record => tests.every(test => test(record));
}

function itemTests(
  { fields, pages, conditionFilters }: PivotDefinition,
  cache: PivotCache,
  reader: RecordReader,
  apart: Apart,
) {
  return fields.flatMap((field, at) => {
    const page = pages.find(each => each.field === at);
    const isAsked =
      page !== undefined ||
      field.items.some(({ isHidden }) => isHidden) ||
      conditionFilters.some(each => each.field === at && each.about === 'label');
    if (apart.has(at) || !isAsked || !cache.fields[at]) return [];
    const [items, places] = [reader.items(at), countedPlaces({ fields, conditionFilters }, cache, at)];
    const wanted = page?.item;
    return (record: number) => {
      const place = places[items[record]!] ?? -1;
      return place >= 0 && (wanted === undefined || place === wanted);
    };
  });
}

function dateTests({ conditionFilters }: PivotDefinition, cache: PivotCache, reader: RecordReader) {
  return conditionFilters
    .filter(({ about }) => about === 'date')
    .map(filter => {
      const { group, isStored } = cache.fields[filter.field]!;
      // A field made of another one's months has no dates of its own.
      const value = reader.values(isStored ? filter.field : (group?.base ?? filter.field));
      const holds = dayTest(filter, reader.system);
      return (record: number) => {
        const read = value(record);
        const serial = typeof read === 'number' ? read : read.value;
        return typeof serial === 'number' && holds(Math.floor(serial));
      };
    });
}

/** Whole days count, whatever the hour. */
function dayTest(filter: ConditionFilter, system: DateSystem): (day: number) => boolean {
  const is1904 = system === 1904;
  if (filter.period !== undefined)
    return periodTest(filter.period, todaySerial(is1904), is1904) ?? (() => true);
  const holds = conditionsTest(filter);
  return day => holds(day, '');
}
