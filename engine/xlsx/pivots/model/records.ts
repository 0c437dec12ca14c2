// The records behind a PivotTable, column by column in flat arrays: a cache may hold millions of them. They are read from
// the stored bytes, without a tree or a text of the whole part.
import { decodeXmlEntities } from '#core/xml/entities.ts';
import type { DateSystem } from '#formats/dates/serials.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { type PivotValue, storedValue } from './values.ts';

/** One field of all records. */
export interface RecordColumn {
  /** The number of the shared item, from 1; 0 where the record holds a value of its own. */
  readonly items: Int32Array;
  /** Numbers that aren't shared items; else not a number. */
  readonly numbers: Float64Array;
  /** All other values, by the record. */
  readonly others: ReadonlyMap<number, PivotValue>;
}

export interface PivotRecords {
  readonly count: number;
  readonly columns: readonly RecordColumn[];
}

/** Grows by doubling. */
class ColumnBuilder {
  #items = new Int32Array(1024);
  #numbers = new Float64Array(1024);
  readonly #others = new Map<number, PivotValue>();
  #length = 0;

  add(record: number, item: number, number: number): void {
    if (record >= this.#items.length) {
      const size = Math.max(this.#items.length * 2, record + 1);
      const [items, numbers] = [new Int32Array(size), new Float64Array(size)];
      items.set(this.#items);
      numbers.set(this.#numbers);
      this.#items = items;
      this.#numbers = numbers;
    }
    // Records that lack the field are blank there.
    while (this.#length < record) this.#numbers[this.#length++] = Number.NaN;
    this.#items[record] = item;
    this.#numbers[record] = number;
    this.#length = record + 1;
  }

  addOther(record: number, value: PivotValue): void {
    this.add(record, 0, Number.NaN);
    this.#others.set(record, value);
  }

  built(count: number): RecordColumn {
    if (count > this.#length && count > 0) {
      const last = count - 1;
      if (this.#length <= last) this.add(last, 0, Number.NaN);
    }
    return {
      items: this.#items.slice(0, count),
      numbers: this.#numbers.slice(0, count),
      others: this.#others,
    };
  }
}

const [open, close, slash, quote, apostrophe, colon, letterV] = [60, 62, 47, 34, 39, 58, 118];
const isSpace = (byte: number) => byte === 32 || (byte >= 9 && byte <= 13);
const decoder = new TextDecoder();

export function readRecords(bytes: Uint8Array, system: DateSystem): PivotRecords {
  const builders: ColumnBuilder[] = [];
  let [count, field, depth] = [0, 0, 0];
  for (let at = bytes.indexOf(open); at >= 0; at = bytes.indexOf(open, at)) {
    const next = bytes[at + 1];
    // Declarations and comments.
    if (next === 33 || next === 63) {
      at = bytes.indexOf(close, at);
      if (at < 0) break;
      continue;
    }
    if (next === slash) {
      depth--;
      if (depth === 1) count++;
      at++;
      continue;
    }
    let start = at + 1;
    let end = start;
    while (!isSpace(bytes[end]!) && bytes[end] !== close && bytes[end] !== slash) {
      if (bytes[end] === colon) start = end + 1;
      end++;
    }
    const name = bytes[start]!;
    let [from, to] = [0, 0];
    let isEmpty = false;
    for (at = end; at < bytes.length && bytes[at] !== close; at++) {
      const byte = bytes[at]!;
      if (byte === quote || byte === apostrophe) {
        const stop = bytes.indexOf(byte, at + 1);
        if (bytes[at - 1] === 61 && bytes[at - 2] === letterV && isSpace(bytes[at - 3]!))
          [from, to] = [at + 1, stop];
        at = stop;
      }
      isEmpty = byte === slash;
    }
    if (depth === 1 && isEmpty) count++;
    if (depth === 1) field = 0;
    if (depth === 2) {
      const builder = (builders[field] ??= new ColumnBuilder());
      addValue(builder, count, name, bytes, from, to, system);
      field++;
    }
    if (!isEmpty) depth++;
  }
  return { count, columns: builders.map(builder => builder.built(count)) };
}

function addValue(
  builder: ColumnBuilder,
  record: number,
  name: number,
  bytes: Uint8Array,
  from: number,
  to: number,
  system: DateSystem,
): void {
  const kind = String.fromCharCode(name);
  if (kind === 'x') {
    let item = 0;
    for (let at = from; at < to; at++) item = item * 10 + bytes[at]! - 48;
    builder.add(record, item + 1, Number.NaN);
    return;
  }
  if (kind === 'm') {
    builder.add(record, 0, Number.NaN);
    return;
  }
  const text = decoder.decode(bytes.subarray(from, to));
  if (kind === 'n') builder.add(record, 0, Number(text));
  else builder.addOther(record, storedValue(kind, decodeXstring(decodeXmlEntities(text)), system));
}
