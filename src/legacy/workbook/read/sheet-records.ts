// What an old sheet holds beside its cells: its records, by type and in order.

import { tried } from '#legacy/shared/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { type BiffRecord, partRecords, type StoredView } from '#legacy/workbook/records/biff-records.ts';
import { CellReader, type OldCell } from './cells.ts';

export class PartRecords {
  readonly #records: readonly BiffRecord[];
  readonly #byType: ReadonlyMap<number, readonly BiffRecord[]>;

  constructor(records: readonly BiffRecord[]) {
    this.#records = records;
    this.#byType = Map.groupBy(records, ({ type }) => type);
  }

  /** The body of the last record of a type. */
  data(type: number): Uint8Array | undefined {
    return this.#byType.get(type)?.at(-1)?.data;
  }

  all(type: number): readonly BiffRecord[] {
    return this.#byType.get(type) ?? [];
  }

  /** Records of several types as they follow one another. */
  inOrder(...types: readonly number[]): readonly BiffRecord[] {
    return this.#records.filter(({ type }) => types.includes(type));
  }
}

export class SheetRecords extends PartRecords {
  readonly cells: readonly OldCell[];
  readonly #stream: Uint8Array;
  /** What its custom views say of it. */
  readonly views: readonly StoredView[];

  /** `missed` is told of each formula that only its value is left of. */
  constructor(stream: Uint8Array, at: number, context: FormulaContext, missed: () => void) {
    const reader = new CellReader(context);
    const views: StoredView[] = [];
    super((partRecords(stream, at, views) ?? []).filter(record => !tried(() => reader.take(record))));
    this.#stream = stream;
    this.views = views;
    this.cells = reader.finish(missed);
  }

  /** The part that begins right behind a record, as that of a chart does; nothing when none is there. */
  partBehind({ at, data, continues }: BiffRecord): readonly BiffRecord[] | undefined {
    const length = [data, ...continues].reduce((sum, piece) => sum + 4 + piece.length, 0);
    return partRecords(this.#stream, at + length);
  }
}
