// The records of a block's cells, by place. Numbers that formulas gave since stand beside them, and so do formats that
// cells got since: a calculation of a long column writes numbers instead of records, bold text for a whole sheet makes no
// record either, and an undo step holds no more than these.
import type { Cell, CellValue } from '#xlsx/model/cell.ts';
import { SideList } from './side-list.ts';

/** Null where a packed cell was taken away. */
type Records = Map<number, Cell | null>;

/** What a cell says of its format. */
export type Look = Pick<Cell, 'style' | 'styleIndex'>;

/** So many entries beside the records take the room of a record. */
const entriesInRecord = 16;

export class KeptCells {
  #records: Records;
  /** A copy holds the same records, so they are copied before a write. */
  #isShared = false;
  #order: readonly number[] | undefined;
  /** Not a number where the record itself says what its cell holds. */
  #results: SideList<number> | undefined;
  /** Nothing where the record itself says how its cell looks. */
  #looks: SideList<Look | undefined> | undefined;
  /** Where the last entry was found, and how far that was from the one before: cells are mostly read one by one. */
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
    if (!record || !(this.#results || this.#looks)) return record;
    const index = this.#indexOf(place);
    const look = this.#looks?.at(index);
    const looking = look ? { ...record, style: look.style, styleIndex: look.styleIndex } : record;
    const result = this.#results?.at(index) ?? Number.NaN;
    return Number.isNaN(result) ? looking : { ...looking, value: result };
  }

  /** The same, with a value and a format that may be older. */
  recordAt(place: number): Cell | null | undefined {
    return this.#records.get(place);
  }

  /** The same, with a value alone that may be older. */
  lookingAt(place: number): Cell | null | undefined {
    const record = this.#records.get(place);
    const look = record && this.#looks?.at(this.#indexOf(place));
    return look ? { ...record, style: look.style, styleIndex: look.styleIndex } : record;
  }

  valueAt(place: number): CellValue | undefined {
    const record = this.#records.get(place);
    if (!record) return record;
    const result = this.#results?.at(this.#indexOf(place)) ?? Number.NaN;
    return Number.isNaN(result) ? record.value : result;
  }

  /** The number that stands beside the record; not a number where it speaks for itself. */
  resultAt(place: number): number {
    return this.#results?.at(this.#indexOf(place)) ?? Number.NaN;
  }

  set(place: number, cell: Cell | null): void {
    if (!this.#records.has(place)) this.#reorder(place, 'insert');
    else if (this.#results || this.#looks) {
      const index = this.#indexOf(place);
      this.#results?.clear(index);
      this.#looks?.clear(index);
    }
    this.#ownRecords().set(place, cell);
  }

  delete(place: number): void {
    if (!this.#records.has(place)) return;
    this.#reorder(place, 'remove');
    this.#ownRecords().delete(place);
  }

  /** Another number for a cell whose record holds one, or nothing, and a formula. */
  setResult(place: number, result: number): void {
    this.#results ??= new SideList<number>(this.size, Number.NaN);
    this.#results.set(this.#indexOf(place), result);
  }

  /** A version in which the cells of some places look as `next` says of their formats; itself where none changes. */
  restyled(isMeant: (place: number) => boolean, next: (styleIndex: number) => Look): KeptCells {
    let copy: KeptCells | undefined;
    this.order.forEach((place, index) => {
      const record = isMeant(place) && this.#records.get(place);
      if (!record) return;
      const { styleIndex } = this.#looks?.at(index) ?? record;
      const look = next(styleIndex);
      if (look.styleIndex === styleIndex) return;
      copy ??= this.copy();
      copy.#looks ??= new SideList<Look | undefined>(this.size, undefined);
      copy.#looks.set(index, look);
    });
    return copy ?? this;
  }

  /** All cells with their places, in no promised order. */
  *entries(): Generator<[place: number, cell: Cell | null]> {
    for (const place of [...this.#records.keys()]) yield [place, this.get(place)!];
  }

  /** All cells with values and formats that may be older, in no promised order. */
  records(): Iterable<Cell | null> {
    return this.#records.values();
  }

  /** A write to either of the two doesn't show in the other. */
  copy(): KeptCells {
    const copy = new KeptCells(this.#records, this.#order);
    copy.#isShared = this.#isShared = true;
    copy.#results = this.#results?.copy();
    copy.#looks = this.#looks?.copy();
    return copy;
  }

  /**
   * The places where another version holds another record, or none, and those where only what stands beside the records
   * differs: results, and formats if they count.
   */
  differences(
    before: KeptCells,
    countsFormats: boolean,
  ): { readonly records: readonly number[]; readonly beside: readonly number[] } {
    const records: number[] = [];
    const beside: number[] = [];
    const hasSameRecords = this.#records === before.#records;
    const looksAlike = !countsFormats || this.#hasSameLooks(before);
    if (hasSameRecords && looksAlike && this.#hasSameResults(before)) return { records, beside };
    for (const [place, record] of this.#records) {
      if (!hasSameRecords && before.#records.get(place) !== record) records.push(place);
      else if (this.valueAt(place) !== before.valueAt(place)) beside.push(place);
      else if (!looksAlike && this.#styleAt(place) !== before.#styleAt(place)) beside.push(place);
    }
    if (!hasSameRecords)
      for (const place of before.#records.keys()) if (!this.#records.has(place)) records.push(place);
    return { records, beside };
  }

  /** About how many records another version doesn't share. */
  changesSince(before: KeptCells): number {
    const entries = this.size / entriesInRecord;
    const results = this.#hasSameResults(before) ? 0 : entries;
    const looks = this.#hasSameLooks(before) ? 0 : entries;
    if (this.#records === before.#records) return results + looks;
    const { records } = this.differences(before, false);
    return records.length + results + looks;
  }

  #hasSameResults(other: KeptCells): boolean {
    return this.#results ? this.#results.hasSameEntries(other.#results) : !other.#results;
  }

  #hasSameLooks(other: KeptCells): boolean {
    return this.#looks ? this.#looks.hasSameEntries(other.#looks) : !other.#looks;
  }

  #styleAt(place: number): number | undefined {
    return (this.#looks?.at(this.#indexOf(place)) ?? this.#records.get(place))?.styleIndex;
  }

  #indexOf(place: number): number {
    const { order } = this;
    const guess = this.#last + this.#stride;
    const index = order[guess] === place ? guess : firstAtLeast(order, place);
    this.#stride = index - this.#last;
    this.#last = index;
    return index;
  }

  /** Before a record comes to a place or goes from there: what stands beside records finds them by their order. */
  #reorder(place: number, how: 'insert' | 'remove'): void {
    if (!this.#results && !this.#looks) {
      this.#order = undefined;
      return;
    }
    const index = firstAtLeast(this.order, place);
    this.#results?.[how](index);
    this.#looks?.[how](index);
    this.#order = how === 'insert' ? this.order.toSpliced(index, 0, place) : this.order.toSpliced(index, 1);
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
