// To whom letters go: a list with columns, and the place in it at which a merge is.
import { ADDRESS_COLUMNS, type AddressColumns, type AddressPart } from './address-parts.ts';
import { findAgain } from './same-people.ts';

export interface Recipients {
  /** The name of its file. */
  readonly name: string;
  readonly fields: readonly string[];
  readonly rows: readonly (readonly string[])[];
  readonly columns?: AddressColumns;
  /** The numbers and dates behind the texts of `rows`, where the list knows them. */
  readonly values?: readonly (readonly (number | Date | undefined)[])[];
}

/** Who takes part once a list was read again. */
interface RecordsAgain {
  /** In the order that was chosen, or in that of the list; new people take part. */
  readonly records: readonly number[];
  /** Where each person of before stands now. */
  readonly rows: ReadonlyMap<number, number>;
  /** The rows of before of those who were left out, and may get a letter now. */
  readonly lost: readonly number[];
}

export function recordsAfter(before: Recipients, now: Recipients, records: readonly number[]): RecordsAgain {
  const { rows, uncertain } = findAgain(before, now);
  const known = new Set(rows.values());
  const again = [
    ...records.flatMap(at => rows.get(at) ?? []),
    ...now.rows.flatMap((_, at) => (known.has(at) ? [] : at)),
  ];
  const isAsListed = records.every((at, place) => place === 0 || at > records[place - 1]!);
  const takesPart = new Set(records);
  return {
    records: isAsListed ? again.sort((a, b) => a - b) : again,
    rows,
    lost: [...uncertain].filter(at => !takesPart.has(at)),
  };
}

/** Names are the same in either case, and with blanks as with low lines. */
const plain = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[\s_-]+/g, '');

/** The column that holds a part of an address, by what lists call it; nothing where there is none. */
export const columnFor = (part: AddressPart, fields: readonly string[]): string | undefined =>
  ADDRESS_COLUMNS[part]
    .map(name => fields.find(field => plain(field) === plain(name)))
    .find(field => field !== undefined);

/** Goes from record to record; behind the last one all values are empty. */
export class MergeCursor {
  readonly #columns: ReadonlyMap<string, number>;
  /** The numbers of the rows that take part, in their order. */
  readonly #records: readonly number[];
  readonly list: Recipients;
  position: number;
  /** How many records have been merged, with this one. */
  sequence: number;

  constructor(list: Recipients, records: readonly number[] = list.rows.map((_, at) => at), position = 0) {
    this.list = list;
    this.#records = records;
    // Of names that are alike, the first one counts: it is set last.
    const columnsBy = (nameOf: (field: string) => string) =>
      list.fields.map((field, at) => [nameOf(field), at] as const).reverse();
    this.#columns = new Map([...columnsBy(plain), ...columnsBy(field => field)]);
    this.position = position;
    this.sequence = position + 1;
  }

  /** The next record, on the same page. */
  next(): void {
    this.position++;
    this.sequence++;
  }

  /** One that stands at the same record and goes on by itself. */
  copy(): MergeCursor {
    const cursor = new MergeCursor(this.list, this.#records, this.position);
    cursor.sequence = this.sequence;
    return cursor;
  }

  get isExhausted(): boolean {
    return this.position >= this.#records.length;
  }

  /** Counted from 1, as the list has it. */
  get record(): number {
    return (this.#records[this.position] ?? -1) + 1;
  }

  /** The one of this very name, else the first that is the same to a reader. */
  #column(field: string): number | undefined {
    return this.#columns.get(field) ?? this.#columns.get(plain(field));
  }

  /** Nothing for a column that the list doesn't have. */
  value(field: string): string | undefined {
    const column = this.#column(field);
    if (column === undefined) return undefined;
    return this.list.rows[this.#records[this.position] ?? -1]?.[column] ?? '';
  }

  /** The number or date behind a value; nothing for a list of texts. */
  stored(field: string): number | Date | undefined {
    const column = this.#column(field);
    const row = this.#records[this.position] ?? -1;
    return column === undefined ? undefined : this.list.values?.[row]?.[column];
  }

  /** A part of an address, by the names that lists give it. */
  part(part: AddressPart): string {
    const chosen = this.list.columns?.[part];
    const names = [...(chosen ? [chosen] : []), ...ADDRESS_COLUMNS[part]];
    return names.map(name => this.value(name)).find(value => value !== undefined) ?? '';
  }
}
