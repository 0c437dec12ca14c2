// The items of fields, and which of them each record has.
import type { DateSystem } from '#formats/dates/serials.ts';
import type { CacheField, PivotCache } from '#xlsx/pivots/model/cache.ts';
import { groupOfValue } from '#xlsx/pivots/model/groups.ts';
import type { PivotRecords } from '#xlsx/pivots/model/records.ts';
import { blankValue, keyOfValue, type PivotValue } from '#xlsx/pivots/model/values.ts';

/** What a field can show: its values, or the groups that they were put into. */
export function fieldItems({ group, items }: CacheField): readonly PivotValue[] {
  return group ? group.labels.map(value => ({ kind: 's', value })) : items;
}

/** Gives values and items by the number of a record. */
export class RecordReader {
  readonly #cache: PivotCache;
  readonly #records: PivotRecords;
  readonly system: DateSystem;
  readonly #columns: readonly number[];
  readonly #known = new Map<number, Int32Array>();

  constructor(cache: PivotCache, records: PivotRecords, system: DateSystem) {
    this.#cache = cache;
    this.#records = records;
    this.system = system;
    let next = 0;
    this.#columns = cache.fields.map(({ isStored }) => (isStored ? next++ : -1));
  }

  get count(): number {
    return this.#records.count;
  }

  /** One closure for a field, for loops over all records. */
  values(field: number): (record: number) => PivotValue | number {
    const column = this.#records.columns[this.#columns[field] ?? -1];
    const shared = this.#cache.fields[field]?.items ?? [];
    if (!column) return () => blankValue;
    const { items, numbers, others } = column;
    return record => {
      const item = items[record]!;
      if (item > 0) return shared[item - 1] ?? blankValue;
      const number = numbers[record]!;
      return Number.isNaN(number) ? (others.get(record) ?? blankValue) : number;
    };
  }

  /** The field's item of each record; -1 where it has none of them. */
  items(field: number): Int32Array {
    let found = this.#known.get(field);
    if (!found) this.#known.set(field, (found = this.#itemsOf(field)));
    return found;
  }

  #itemsOf(at: number): Int32Array {
    const { group } = this.#cache.fields[at]!;
    if (!group) return this.#ownItems(at);
    const base = group.base ?? at;
    const values = this.#cache.fields[base]?.items ?? [];
    const places = values.map((value, item) =>
      group.range ? (groupOfValue(group.range, value, this.system) ?? 0) : (group.groupOf[item] ?? -1),
    );
    // A field that is grouped into ranges may hold its values in the records.
    if (places.length === 0 && group.range) {
      const value = this.values(base);
      const { range } = group;
      return Int32Array.from({ length: this.count }, (_, record) => {
        const read = value(record);
        const whole = typeof read === 'number' ? ({ kind: 'n', value: read } as const) : read;
        return groupOfValue(range, whole, this.system) ?? 0;
      });
    }
    return this.#ownItems(base).map(item => places[item] ?? -1);
  }

  #ownItems(at: number): Int32Array {
    const column = this.#records.columns[this.#columns[at] ?? -1];
    if (!column) return new Int32Array(this.count).fill(-1);
    const shared = this.#cache.fields[at]!.items;
    const found = column.items.map(item => item - 1);
    if (!found.includes(-1)) return found;
    const byKey = new Map(shared.map((value, item) => [keyOfValue(value), item]));
    const value = this.values(at);
    return found.map((item, record) => {
      if (item >= 0) return item;
      const read = value(record);
      return byKey.get(keyOfValue(typeof read === 'number' ? { kind: 'n', value: read } : read)) ?? -1;
    });
  }
}
