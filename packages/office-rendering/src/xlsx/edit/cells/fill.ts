// Filling cells on: what dragging the corner of a selection does, and Fill Down and its kin.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { pasteMerges } from '#xlsx/edit/clipboard/paste-cells.ts';
import { pastePlaces } from '#xlsx/edit/clipboard/paste-places.ts';
import { type LineMove, type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { pasteRules } from '#xlsx/edit/data/rules/copy-rules.ts';
import { notesOf, pasteNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangesTouch } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/moved-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import { cellOrBlank } from './enter.ts';
import { type FillWay, seriesOf } from './fill-series.ts';

/** What the new cells get of those that they follow. */
export type FilledPart = 'all' | 'formats' | 'contents';

/**
 * Continues the cells of `source` over `target`, which reaches beyond it on one side. What belongs to them comes along.
 * Rows that a filter left out stay as they are and don't count. Call it within a step.
 */
export function* fillingCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: Range,
  target: Range,
  way: FillWay = 'likely',
  part: FilledPart = 'all',
): Paced<void> {
  // True for filling up as well as down; false means left or right.
  const down = target.bottom > source.bottom || target.top < source.top;
  const { pattern, following } = linesOf(editor.sheet(ref), source, target, down);
  // With every source row filtered out there is nothing to repeat. The `from` of the following
  // lines is NaN then and must not be used.
  if (pattern.length === 0) return;
  const [begin, end] = down ? [source.left, source.right] : [source.top, source.bottom];
  // Holds the book as it is before the first cell is written, so the rules, merges and notes
  // pasted at the end come from the untouched source.
  const copied = { book: editor.book, sheet: editor.sheet(ref).id, range: source, cut: false };
  const notes = part === 'all' ? notesOf(editor, copied) : [];
  const sheet = editor.sheet(ref);
  const count = (end - begin + 1) * following.length;
  let done = 0;
  // Each column has its own series when filling vertically, each row when filling sideways.
  for (let line = begin; line <= end; line++) {
    const at = (index: number) => (down ? ([index, line] as const) : ([line, index] as const));
    const cells = pattern.map(index => cellOrBlank(editor, ref, ...at(index)));
    const next = seriesOf(cells, way, { locale: editor.options.locale, date1904: editor.book.date1904 });
    for (const { index, away, from } of following) {
      if (++done % pauseEvery === 0) yield done / count;
      const before = sheet.protection || part !== 'all' ? cellOrBlank(editor, ref, ...at(index)) : undefined;
      // Checked cell by cell just before writing. A refusal can come after earlier cells were
      // filled, and nothing here takes those back; that is left to the caller's step.
      if (before && sheet.protection) assertCellsEditable(sheet, [before], editor.openedRanges(ref));
      const made = continued(cells[from], ...at(index), next(away));
      editor.putCell(ref, before ? partOf(made, before, part) : made);
    }
  }
  if (part === 'contents') return;
  // Source rows 1 and 2 filled to row 6 give four single moves, which join into two: 1–2 to 3–4
  // and 1–2 to 5–6. Joined moves let a merge over both rows be placed as one piece.
  const along = joinedMoves(
    following.map(({ index, from }) => ({ from: pattern[from], to: index, count: 1 })),
  );
  const across = [{ from: begin, to: begin, count: end - begin + 1 }];
  const placement: Placement = down ? { rows: along, columns: across } : { rows: across, columns: along };
  pasteRules(editor, ref, copied, placement);
  if (part === 'formats') return;
  // Old merges in the filled area have to go before those of the source are pasted, or the two
  // could overlap.
  partMerges(editor, ref, placedRanges(placement));
  pasteMerges(editor, ref, copied, placement);
  pastePlaces(editor, ref, copied, placement, ['dataValidations']);
  pasteNotes(editor, ref, notes, placement);
}

interface FollowingLine {
  readonly index: number;
  /** Counts from the first line of the pattern, below 0 for lines before it. */
  readonly away: number;
  /** The line of the pattern that it repeats, from 0. */
  readonly from: number;
}

/** The lines that are seen: those that go on, and those over which they do. */
function linesOf(sheet: Sheet, source: Range, target: Range, down: boolean) {
  const shown = (first: number, last: number): readonly number[] => {
    // Only rows are asked whether they are shown; when filling sideways, every column of the span
    // counts.
    const lines = down ? { top: first, bottom: last, left: 1, right: 1 } : undefined;
    const spans = lines ? shownRanges(sheet, [lines]) : [{ top: first, bottom: last }];
    return spans.flatMap(({ top, bottom }) =>
      top > bottom ? [] : Array.from({ length: bottom - top + 1 }, (_, at) => top + at),
    );
  };
  const [first, last] = down ? [source.top, source.bottom] : [source.left, source.right];
  const [from, to] = down ? [target.top, target.bottom] : [target.left, target.right];
  const pattern = shown(first, last);
  const { length } = pattern;
  // The double remainder keeps `from` in range for negative distances: with a pattern of three, -1
  // gives 2 and 3 gives 0.
  const following = (index: number, away: number): FollowingLine => ({
    index,
    away,
    from: ((away % length) + length) % length,
  });
  // Lines before the source count backwards, so the nearest is -1. Since filtered rows aren't in
  // the list, they leave no gap in the series: after rows 1 and 2, with row 3 left out, row 4 is
  // at distance 2.
  const before = shown(from, first - 1);
  return {
    pattern,
    following: [
      ...before.map((index, at) => following(index, at - before.length)),
      ...shown(last + 1, to).map((index, at) => following(index, length + at)),
    ],
  };
}

function joinedMoves(moves: readonly LineMove[]): readonly LineMove[] {
  const joined: LineMove[] = [];
  for (const move of moves) {
    const last = joined.at(-1);
    // Both ends must go on without a gap; where the pattern starts over or a hidden row lies
    // between, a new move begins.
    const goesOn = last && last.from + last.count === move.from && last.to + last.count === move.to;
    if (goesOn) joined[joined.length - 1] = { ...last, count: last.count + move.count };
    else joined.push(move);
  }
  return joined;
}

function continued(pattern: Cell, row: number, column: number, value: Cell['value']): Cell {
  // A filled cell is independent: it doesn't inherit the pattern's place in an array, data table
  // or spill, nor its link to a shared text.
  const { array, dataTable, spilled, sharedString, ...plain } = cellAt(pattern, row, column);
  if (pattern.formula === undefined) {
    // An unchanged value keeps its rich text. With a new value the old runs would still spell the
    // old text, so they are dropped.
    if (value === pattern.value) return plain;
    const { richText, ...unstyled } = plain;
    return { ...unstyled, value };
  }
  // The translator gets the distance from the pattern cell, so =A2 in row 2 becomes =A5 in row 5.
  // The series value is ignored, and the result is left null and marked as uncached.
  const formula = formulaTranslator(pattern.formula)(row - pattern.row, column - pattern.column);
  return { ...plain, formula, value: null, uncached: true };
}

function partOf(made: Cell, before: Cell, part: FilledPart): Cell {
  if (part === 'all') return made;
  // The style and its index are taken from the same cell, since they describe one format: from the
  // new cell for 'formats', from the old one for 'contents'.
  const { style, styleIndex } = part === 'formats' ? made : before;
  return { ...(part === 'formats' ? before : made), style, styleIndex };
}

function partMerges(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  const { merges } = editor.sheet(ref);
  // A merge that only partly reaches into the area is removed whole.
  const kept = merges.filter(merge => !rangesTouch(areas, merge));
  if (kept.length < merges.length) editor.changeSheet(ref, { merges: kept });
}
