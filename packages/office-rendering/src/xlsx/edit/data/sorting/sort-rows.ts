// Sorting the rows of an area by what its columns hold.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { finish, type Steps } from '#xlsx/edit/data/steps.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import { assertMovable, rearranged } from './rearranged.ts';
import { sortInSteps } from './sort-in-steps.ts';
import { writeSortState } from './sort-state.ts';

export interface SortLevel {
  /**
   * The column's number in the sheet, not its place within the range.
   */
  readonly column: number;
  readonly descending: boolean;
}

/**
 * The first level counts most. Numbers come before texts, these before truth values and errors; empty cells stay last in
 * both directions. Rows with equal values keep their order, and hidden rows their place.
 */
export function sortRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  levels: readonly SortLevel[],
): void {
  finish(sortSteps(editor, ref, range, levels));
}

/** The same with pauses; nothing changes before the end. */
export function* sortSteps(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  levels: readonly SortLevel[],
): Steps {
  // As this is a generator, the checks run and throw at the first step, not when it is called.
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'sort');
  if (sheet.merges.some(merge => rangesMeet(merge, range))) {
    throw new UserFacingError(tr('Merged cells can’t be sorted. Unmerge them first.'));
  }
  // Rows below the last used one are left out, so sorting whole columns costs no more than their
  // used part.
  const bottom = Math.min(range.bottom, sheet.cells.rowsEnd - 1);
  const places: number[] = [];
  // A hidden row is missing from `places`, so it neither gives its cells away nor takes others.
  for (let row = range.top; row <= bottom; row++) if (!sheetRowHidden(sheet, row)) places.push(row);
  const sorted = yield* sortedPlaces(sheet, places, levels);
  // Rows that are in order already give a function that does nothing: no undo step, and no
  // complaint about guarded cells, as `assertMovable` comes after.
  if (sorted.every((row, at) => row === places[at])) return () => {};
  assertMovable(editor, sheet, range);
  // From the row that is filled to the row that its cells come from. If rows 2, 3 and 4 hold 30,
  // 10 and 20, `sorted` is 3, 4, 2, and the map is 2 to 3, 3 to 4, 4 to 2.
  const sources = new Map(sorted.map((from, index) => [places[index], from]));
  const cells = yield* rearranged(sheet.cells, range, sources);
  // The finished grid replaces all cells of the sheet, so the sheet has to stay unedited between
  // the first step and this call. Cells and sort state change in one transaction.
  return () =>
    editor.transact(tr('Sort'), () => {
      editor.changeSheet(ref, { cells });
      writeSortState(editor, ref, range, levels);
    });
}

/** The places in the order that their rows get; equal ones stay in theirs. */
function* sortedPlaces(
  sheet: Sheet,
  places: readonly number[],
  levels: readonly SortLevel[],
): Generator<number, readonly number[]> {
  // Keys and comparisons use the index within `places`, not the row number.
  const keys = levels.map(({ column }) => new ColumnKeys(sheet, places, column));
  const compare = (one: number, other: number) => {
    for (const [at, { descending }] of levels.entries()) {
      const order = keys[at].compare(one, other, descending);
      if (order !== 0) return order;
    }
    // The index breaks ties, also when descending, so equal rows keep their order whatever way the
    // sort works.
    return one - other;
  };
  const steps = sortInSteps(
    Array.from(places, (_, index) => index),
    compare,
  );
  // Stepped by hand instead of with `yield*`, because the progress has to be scaled to the first
  // 0.6 of the whole.
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value.map(index => places[index]);
    yield value * 0.6;
  }
}

/**
 * Upper and lower case count as equal, but letters with other accents don't.
 */
const collator = new Intl.Collator(undefined, { sensitivity: 'accent' });
const ranks = { number: 0, string: 1, boolean: 2, error: 3, empty: 4 } as const;

/** What one column holds, in arrays: lists have many rows. */
class ColumnKeys {
  readonly #ranks: Uint8Array;
  readonly #numbers: Float64Array;
  readonly #texts: string[] = [];

  constructor({ cells }: Sheet, places: readonly number[], column: number) {
    this.#ranks = new Uint8Array(places.length);
    this.#numbers = new Float64Array(places.length);
    for (const [index, row] of places.entries()) {
      const value = cells.valueAt(row, column);
      // Both signs are needed: a typed text such as #1 starts the same way but is no error. The
      // cheap test of the text comes first, so few cells are looked up.
      const isError =
        typeof value === 'string' && value.startsWith('#') && cells.at(row, column)?.valueType === 'e';
      // A formula that gives an empty text counts as empty, too.
      const kind = isError ? 'error' : value === null || value === '' ? 'empty' : typeof value;
      this.#ranks[index] = ranks[kind as keyof typeof ranks];
      // Errors store neither text nor number, so they compare as 0 with 0 and keep their order.
      // False counts as 0 and true as 1.
      if (kind === 'string') this.#texts[index] = String(value);
      else if (kind === 'number' || kind === 'boolean') this.#numbers[index] = Number(value);
    }
  }

  compare(one: number, other: number, descending: boolean): number {
    const [rank, otherRank] = [this.#ranks[one], this.#ranks[other]];
    // Returns before the direction is applied, which keeps empty cells last when descending as
    // well: 4 against 0 gives 4 either way.
    if (rank === ranks.empty || otherRank === ranks.empty) return rank - otherRank;
    const order =
      rank !== otherRank
        ? rank - otherRank
        : rank === ranks.string
          ? collator.compare(this.#texts[one], this.#texts[other])
          : this.#numbers[one] - this.#numbers[other];
    return descending ? -order : order;
  }
}
