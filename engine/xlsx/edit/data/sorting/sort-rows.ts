// Sorting the rows or columns of an area by what it holds.
import { finished, type Paced, portion } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { linksOn } from '#xlsx/edit/cells/hyperlinks.ts';
import { releaseArrays } from '#xlsx/edit/cells/release-results.ts';
import { pasteLinks } from '#xlsx/edit/clipboard/belongings/paste-links.ts';
import { followSortedRows } from '#xlsx/edit/data/imports/query-tables.ts';
import { moveNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { sortObjects } from '#xlsx/edit/objects/sort-objects.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import { type Sheet, type SheetRef, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import { assertMovable, rearrangeColumns, rearranged } from './rearranged.ts';
import { sortInSteps } from './sort-in-steps.ts';
import { type KeyGround, type SortLevel, type SortOptions, sortKeys } from './sort-keys.ts';
import { sortedPlaces } from './sort-numbers.ts';
import { writeSortState } from './sort-state.ts';

/** The first level counts most. Rows with equal values keep their order, and hidden rows their place. */
export function sortRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  levels: readonly SortLevel[],
  options: SortOptions = {},
): void {
  editor.transact(tr('Sort'), () => finished(sortingRows(editor, ref, range, levels, options)));
}

/** The same with pauses, within a step. */
export function* sortingRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  levels: readonly SortLevel[],
  { caseSensitive = false, columns: isAcross = false }: SortOptions = {},
): Paced<void> {
  const { merges } = editor.sheet(ref);
  assertAllowed(editor.sheet(ref), 'sort');
  if (merges.some(merge => rangesMeet(merge, range))) {
    throw new UserFacingError(tr('Merged cells can’t be sorted. Unmerge them first.'));
  }
  const hasFilled = fillsLines(editor.sheet(ref), range, isAcross);
  // Before their order is found: what an array fills has no place of its own among the lines.
  releaseArrays(editor, ref, array => rangesMeet(array, range));
  const sheet = editor.sheet(ref);
  const ground = { book: editor.book, sheet, locale: editor.options.locale, caseSensitive };
  const lines = shownLines(sheet, range, isAcross);
  const sorted = yield* portion(sortedLines(ground, lines, levels, isAcross), 0, 0.6);
  if (sorted.some((line, at) => line !== lines[at])) {
    if (hasFilled) throw new UserFacingError(tr("You can't change part of an array."));
    assertMovable(editor, sheet, range);
    const moved = new SortedLines(lines, sorted);
    if (isAcross) rearrangeColumns(editor, ref, range, column => moved.target(column));
    else {
      const cells = yield* portion(
        rearranged(sheet.cells, range, row => moved.source(row) ?? row),
        0.6,
        1,
      );
      editor.replaceCells(ref, cells, movedRows(range, lines, sorted));
      followSortedRows(editor, ref, range, row => moved.source(row));
    }
    takeAlong(editor, ref, range, moved, isAcross);
  }
  writeSortState(editor, ref, range, levels, { caseSensitive, columns: isAcross });
}

/** Whether one formula fills cells of several lines, which would part from them. */
function fillsLines({ cells }: Sheet, range: Range, isAcross: boolean): boolean {
  let found = false;
  cells.forEachFilling(({ array }) => {
    if (!array?.dynamic || !rangesMeet(array.range, range)) return;
    const { top, left, bottom, right } = array.range;
    found ||= isAcross ? left < right : top < bottom;
  });
  return found;
}

/** The part of the range in which rows have others in their place. */
function movedRows(range: Range, lines: readonly number[], sorted: readonly number[]): Range {
  const hasMoved = (line: number, at: number) => line !== sorted[at];
  return { ...range, top: lines.find(hasMoved)!, bottom: lines.findLast(hasMoved)! };
}

/** Which line stands where. There may be a million of them. */
class SortedLines {
  readonly #lines: readonly number[];
  readonly #sorted: readonly number[];
  readonly #sources: Uint32Array;
  #targets: Uint32Array | undefined;

  /** Those of the `sorted` lines come to the places of the `lines`. */
  constructor(lines: readonly number[], sorted: readonly number[]) {
    this.#lines = lines;
    this.#sorted = sorted;
    this.#sources = byLine(lines, sorted);
  }

  /** The line that comes to this place; nothing where none does. */
  source(line: number): number | undefined {
    return this.#sources[line] || undefined;
  }

  /** Where a line goes. */
  target(line: number): number | undefined {
    this.#targets ??= byLine(this.#sorted, this.#lines);
    return this.#targets[line] || undefined;
  }

  /** From the first place to the last. */
  moves(): readonly { readonly from: number; readonly to: number; readonly count: number }[] {
    return this.#lines.map((to, index) => ({ from: this.#sorted[index], to, count: 1 }));
  }
}

function byLine(lines: readonly number[], others: readonly number[]): Uint32Array {
  const found = new Uint32Array(lines.reduce((last, line) => Math.max(last, line), 0) + 1);
  for (const [index, line] of lines.entries()) found[line] = others[index];
  return found;
}

function shownLines(sheet: Sheet, range: Range, isAcross: boolean): readonly number[] {
  const lines: number[] = [];
  const last = isAcross ? range.right : Math.min(range.bottom, sheet.cells.rowsEnd - 1);
  const isHidden = isAcross ? sheetColumnHidden : sheetRowHidden;
  for (let line = isAcross ? range.left : range.top; line <= last; line++) {
    if (!isHidden(sheet, line)) lines.push(line);
  }
  return lines;
}

/** The lines in the order that they get; equal ones stay in theirs. */
function* sortedLines(
  ground: KeyGround,
  lines: readonly number[],
  levels: readonly SortLevel[],
  isAcross: boolean,
): Paced<readonly number[]> {
  const keys = levels.map(level => {
    const places = lines.map(at =>
      isAcross ? { row: level.line, column: at } : { row: at, column: level.line },
    );
    return sortKeys(ground, places, level);
  });
  const [first, ...others] = keys;
  const numbers = others.length === 0 ? first.numbers : undefined;
  if (numbers) return Array.from(yield* sortedPlaces(numbers), index => lines[index]);
  const compare = (one: number, other: number) => {
    const order = first.compare(one, other);
    if (order !== 0) return order;
    for (const key of others) {
      const next = key.compare(one, other);
      if (next !== 0) return next;
    }
    return one - other;
  };
  const order = yield* sortInSteps(
    Array.from(lines, (_, index) => index),
    compare,
  );
  return order.map(index => lines[index]);
}

/** Links, notes and pictures belong to the cells on which they lie. */
function takeAlong(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  lines: SortedLines,
  isAcross: boolean,
): void {
  sortObjects(editor, ref, range, line => lines.target(line), isAcross);
  const sheet = editor.sheet(ref);
  const { book } = editor;
  if (linksOn(book, sheet, [range]).length === 0 && sheetNotes(book, sheet).size === 0) return;
  const moved = lines.moves();
  const first = isAcross ? range.top : range.left;
  const across = [{ from: first, to: first, count: (isAcross ? range.bottom : range.right) - first + 1 }];
  const placement = isAcross ? { rows: across, columns: moved } : { rows: moved, columns: across };
  moveNotes(editor, ref, placement);
  pasteLinks(editor, ref, { book, sheet: sheet.id, range, cut: false }, placement);
}
