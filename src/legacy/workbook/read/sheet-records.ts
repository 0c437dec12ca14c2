// What an old sheet holds beside its cells: its records, by type and in order.

import { tried } from '#legacy/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { type BiffRecord, partRecords } from '#legacy/workbook/records/biff-records.ts';
import { CellReader, type OldCell } from './cells.ts';

export class SheetRecords {
  readonly cells: readonly OldCell[];
  readonly #records: readonly BiffRecord[];
  readonly #byType: ReadonlyMap<number, readonly BiffRecord[]>;

  /** `missed` is told of each formula that only its value is left of. */
  constructor(stream: Uint8Array, at: number, context: FormulaContext, missed: () => void) {
    const reader = new CellReader(context);
    this.#records = (partRecords(stream, at) ?? []).filter(record => !tried(() => reader.take(record)));
    this.#byType = Map.groupBy(this.#records, ({ type }) => type);
    this.cells = reader.finish(missed);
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
