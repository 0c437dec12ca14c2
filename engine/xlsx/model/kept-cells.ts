// The records of a block's cells, by place. Numbers that formulas gave since stand beside them, so that a calculation of
// a long column writes numbers instead of records, and an undo step holds no more than these.
import type { Cell, CellValue } from './cell.ts';

/** Null where a packed cell was taken away. */
type Records = Map<number, Cell | null>;

/** So many numbers take the room of a record. */
const resultsInRecord = 16;

export class KeptCells {
  #records: Records;
  /** A copy holds the same records, so they are copied before a write. */
  #isShared = false;
  #order: readonly number[] | undefined;
  /** In the order of places; not a number where the record itself says what its cell holds. */
  #results: number[] | undefined;
  /** Where the last result was found, and how far that was from the one before: cells are mostly read one by one. */
  #last = 0;
  #stride = 1;

  constructor(records: Records = new Map(), order?: readonly number[]) {
    this.#records = records;
    this.#order = order;
  }

  get size(): number {
    return this.#records.size;
  }

  /** The places in sheet order. */
  get order(): readonly number[] {
    this.#order ??= [...this.#records.keys()].sort((one, other) => one - other);
    return this.#order;
  }

  has(place: number): boolean {
    return this.#records.has(place);
  }

  /** The cell; null for one that was taken away, nothing where none is kept. */
  get(place: number): Cell | null | undefined {
    const record = this.#records.get(place);
    const result = record ? this.#resultAt(place) : undefined;
    return result === undefined ? record : { ...record!, value: result };
  }

  /** The same, with a value that may be older. */
  recordAt(place: number): Cell | null | undefined {
    return this.#records.get(place);
  }

  valueAt(place: number): CellValue | undefined {
    const record = this.#records.get(place);
    return record ? (this.#resultAt(place) ?? record.value) : record;
  }

  set(place: number, cell: Cell | null): void {
    if (!this.#records.has(place)) this.#place(place, 0);
    else if (this.#results) this.#results[this.#indexOf(place)] = Number.NaN;
    this.#ownRecords().set(place, cell);
  }

  delete(place: number): void {
    if (!this.#records.has(place)) return;
    this.#place(place, 1);
    this.#ownRecords().delete(place);
  }

  /** Another number for a cell whose record holds one, or nothing, and a formula. */
  setResult(place: number, result: number): void {
    this.#results ??= Array.from(this.order, () => Number.NaN);
    this.#results[this.#indexOf(place)] = result;
  }

  /** All cells with their places, in no promised order. */
  *entries(): Generator<[place: number, cell: Cell | null]> {
    for (const place of [...this.#records.keys()]) yield [place, this.get(place)!];
  }

  /** All cells with values that may be older, in no promised order. */
  records(): Iterable<Cell | null> {
    return this.#records.values();
  }

  /** A write to either of the two doesn't show in the other. */
  copy(): KeptCells {
    const copy = new KeptCells(this.#records, this.#order);
    copy.#isShared = this.#isShared = true;
    copy.#results = this.#results?.slice();
    return copy;
  }

  /** The places where another version holds another record, or none, and those where only the results differ. */
  differences(before: KeptCells): {
    readonly records: readonly number[];
    readonly results: readonly number[];
  } {
    const records: number[] = [];
    const results: number[] = [];
    const hasSameRecords = this.#records === before.#records;
    if (hasSameRecords && !this.#results && !before.#results) return { records, results };
    for (const [place, record] of this.#records) {
      if (!hasSameRecords && before.#records.get(place) !== record) records.push(place);
      else if (this.valueAt(place) !== before.valueAt(place)) results.push(place);
    }
    if (!hasSameRecords)
      for (const place of before.#records.keys()) if (!this.#records.has(place)) records.push(place);
    return { records, results };
  }

  /** About how many records another version doesn't share. */
  changesSince(before: KeptCells): number {
    const results = this.#results === before.#results ? 0 : this.order.length / resultsInRecord;
    if (this.#records === before.#records) return results;
    const { records } = this.differences(before);
    return records.length + results;
  }

  #resultAt(place: number): number | undefined {
    if (!this.#results) return undefined;
    const result = this.#results[this.#indexOf(place)];
    return Number.isNaN(result) ? undefined : result;
  }

  #indexOf(place: number): number {
    const { order } = this;
    const guess = this.#last + this.#stride;
    const index = order[guess] === place ? guess : firstAtLeast(order, place);
    this.#stride = index - this.#last;
    this.#last = index;
    return index;
  }

  /** Before a record comes to a place, or as many go from there: results find their cells by the order. */
  #place(place: number, gone: number): void {
    if (!this.#results) {
      this.#order = undefined;
      return;
    }
    const index = firstAtLeast(this.order, place);
    const come = gone > 0 ? [] : [place];
    this.#results.splice(index, gone, ...come.map(() => Number.NaN));
    this.#order = this.order.toSpliced(index, gone, ...come);
  }

  #ownRecords(): Records {
    if (this.#isShared) {
      this.#records = new Map(this.#records);
      this.#isShared = false;
    }
    return this.#records;
  }
}

export function firstAtLeast(order: readonly number[], place: number): number {
  let low = 0;
  let high = order.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (order[middle] < place) low = middle + 1;
    else high = middle;
  }
  return low;
}
