// Filling cells on: what dragging the corner of a selection does, and Fill Down and its kin.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { cellOrBlank, clearingContents } from '#xlsx/edit/cells/enter.ts';
import { restylingArea } from '#xlsx/edit/cells/looks/restyle-area.ts';
import { refuseTooManyCells } from '#xlsx/edit/cells/too-many-cells.ts';
import { pasteChecks } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { pasteMerges } from '#xlsx/edit/clipboard/paste-cells.ts';
import { type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { pasteRules } from '#xlsx/edit/data/rules/copy-rules.ts';
import { pasteSparklines } from '#xlsx/edit/data/sparklines/paste-sparklines.ts';
import { notesOf, pasteNotes } from '#xlsx/edit/notes/copied-notes.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { moveTableColumns } from '#xlsx/formula/rewrite/table-columns.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangesTouch } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import { copiedArray, withoutResults } from '#xlsx/model/copied-array.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type FillWay, seriesOf } from './fill-series.ts';
import { type FollowingLine, filledLines, joinedMoves } from './filled-lines.ts';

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
  // A target that passes the source at its bottom or top is filled row by row; otherwise the
  // columns follow each other.
  const down = target.bottom > source.bottom || target.top < source.top;
  const { pattern, following } = filledLines(editor.sheet(ref), source, target, down);
  // A filter may hide each row of the source. The code below indexes into the pattern, so an empty
  // one must end here.
  if (pattern.length === 0) return;
  const [begin, end] = down ? [source.left, source.right] : [source.top, source.bottom];
  // Notes are gathered here, before the first cell changes, and put down at the very end.
  const copied = { book: editor.book, sheet: editor.sheet(ref).id, range: source, cut: false };
  const notes = part === 'all' ? notesOf(editor, copied) : [];
  const sheet = editor.sheet(ref);
  // `line` runs across the filling and `index` along it; this turns the pair into row and column
  // for either direction.
  const at = (line: number, index: number) => (down ? ([index, line] as const) : ([line, index] as const));
  const { filled, blank } = stripsOf(editor, ref, { pattern, begin, end, down });
  // Blank strips are left out of this count, so whole blank columns in a selection don't use up
  // the limit.
  const count = filled.length * following.length;
  refuseTooManyCells(count);
  yield* emptyStrips(editor, ref, blank, { following, down, part });
  const ownOf = withoutResults(sheet.cells, source);
  const tableNamed = tableLookup(editor.book);
  /** Totals that are dragged from year to year are those of the next years. */
  const goesOn = !down && (way === 'likely' || way === 'series');
  let done = 0;
  for (const line of filled) {
    const cells = pattern.map(index => ownOf(cellOrBlank(editor, ref, ...at(line, index))));
    // With 1 and 3 in the pattern, `away` 2 gives 5 and `away` -1 gives -1, so one function serves
    // both sides of the source.
    const next = seriesOf(cells, way, { locale: editor.options.locale, date1904: editor.book.date1904 });
    for (const { index, away, from } of following) {
      if (++done % pauseEvery === 0) yield done / count;
      // The old cell is needed for the check on a protected sheet and for the half that `partOf`
      // keeps; a plain fill spares the lookup.
      const before =
        sheet.protection || part !== 'all' ? cellOrBlank(editor, ref, ...at(line, index)) : undefined;
      if (before && sheet.protection) assertCellsEditable(sheet, [before], editor.openedRanges(ref));
      const made = continued(cells[from], ...at(line, index), next(away));
      // Table columns move by the distance from the pattern's own line: from column 3 to column 5
      // that is 2. Where this yields nothing, the translated formula stands.
      const formula =
        goesOn &&
        made.formula &&
        !looksUpHeader(made.formula, cells[from]) &&
        moveTableColumns(made.formula, index - pattern[from], tableNamed);
      const filled = formula ? { ...made, formula } : made;
      editor.putCell(ref, before ? partOf(filled, before, part) : filled);
    }
  }
  if (part === 'contents') return;
  // Rows 1 and 2 filled over 3 to 6 become two moves of two rows each, 1 to 3 and 1 to 5, so that
  // what spans both rows can be placed as a whole.
  const along = joinedMoves(
    following.map(({ index, from }) => ({ from: pattern[from], to: index, count: 1 })),
  );
  const across = [{ from: begin, to: begin, count: end - begin + 1 }];
  const placement: Placement = down ? { rows: along, columns: across } : { rows: across, columns: along };
  // Rules count as looks: they come along with 'formats', while merges, checks, sparklines and
  // notes don't.
  pasteRules(editor, ref, copied, placement);
  if (part === 'formats') return;
  // Must come before the pasting of merges: afterwards it would also drop the ones just pasted,
  // since they touch the same areas.
  partMerges(editor, ref, placedRanges(placement));
  pasteMerges(editor, ref, copied, placement);
  pasteChecks(editor, ref, copied, placement);
  pasteSparklines(editor, ref, copied, placement);
  pasteNotes(editor, ref, notes, placement);
}

/**
 * Not anchored at the front, so VLOOKUP and XMATCH count too. A plain SUM does not, as SUM needs
 * IF or IFS behind it.
 */
const lookups = /(?:(?:SUM|COUNT|AVERAGE|MAX|MIN)IFS?|LOOKUP|MATCH|FILTER|SUMPRODUCT)\(/i;

/** Whether a formula asks for what another cell says at each place, such as a year above it: its columns are the same. */
const looksUpHeader = (formula: string, pattern: Cell) =>
  formula !== pattern.formula && lookups.test(formula);

/**
 * The map is built once per filling, over the tables of all sheets. Both sides are put in small
 * letters, so the case of a name doesn't matter.
 */
const tableLookup = ({ sheets }: Workbook) => {
  const tables = new Map(
    sheets.flatMap(sheet => sheet.tables.map(table => [table.name.toLowerCase(), table] as const)),
  );
  return (name: string) => tables.get(name.toLowerCase());
};

/** Lines side by side that have nothing to fill others with but one look. */
interface BlankStrip {
  readonly first: number;
  readonly last: number;
  /**
   * The look that each pattern cell of these lines has, and which the target therefore gets
   * throughout.
   */
  readonly styleIndex: number;
}

/** Sorts the lines along which cells are filled by whether there is something in them. */
function stripsOf(
  editor: WorkbookEditor,
  ref: SheetRef,
  {
    pattern,
    begin,
    end,
    down,
  }: {
    readonly pattern: readonly number[];
    readonly begin: number;
    readonly end: number;
    readonly down: boolean;
  },
): { readonly filled: readonly number[]; readonly blank: readonly BlankStrip[] } {
  const { cells, rowStyles, columnStyles, protection } = editor.sheet(ref);
  const bounds = cells.bounds();
  // The end of the last run of styles, or 0 where no line has one.
  const styled = (down ? columnStyles : rowStyles).runs().at(-1)?.to ?? 0;
  // Behind it, all lines are alike. On a protected sheet each cell is asked whether it may change.
  const lastOwn = protection ? end : Math.max(styled, (down ? bounds?.right : bounds?.bottom) ?? 0);
  const filled: number[] = [];
  const blank: BlankStrip[] = [];
  for (let first = begin; first <= end; first++) {
    const last = first > lastOwn ? end : first;
    const found = pattern.map(index =>
      cellOrBlank(editor, ref, ...((down ? [index, first] : [first, index]) as [number, number])),
    );
    // Relies on a pattern with at least one line, which `fillingCells` has made sure of.
    const [{ styleIndex }] = found;
    const before = blank.at(-1);
    const isOneLook = found.every(cell => isBlank(cell) && cell.styleIndex === styleIndex);
    // On a protected sheet even blank lines go this way, because the check for each cell happens
    // in the loop over filled lines.
    if (protection || !isOneLook) filled.push(first);
    else if (before?.last === first - 1 && before.styleIndex === styleIndex) {
      // A neighbor with the same look lengthens the strip before it, so fewer and larger areas are
      // cleared and restyled.
      blank[blank.length - 1] = { ...before, last };
    } else blank.push({ first, last, styleIndex });
    // Skips the lines that were just judged together; after a jump to `end` the loop is over.
    first = last;
  }
  return { filled, blank };
}

/** Costs what the target holds, not a blank cell for each of its places. */
function* emptyStrips(
  editor: WorkbookEditor,
  ref: SheetRef,
  strips: readonly BlankStrip[],
  {
    following,
    down,
    part,
  }: { readonly following: readonly FollowingLine[]; readonly down: boolean; readonly part: FilledPart },
): Paced<void> {
  // Moving each line onto itself joins neighbors alone: 3, 4 and 7 become 3 to 4 and 7, which
  // keeps rows that a filter hides out of the areas.
  const along = joinedMoves(following.map(({ index }) => ({ from: index, to: index, count: 1 })));
  for (const { first, last, styleIndex } of strips) {
    for (const { to, count } of along) {
      const [begin, end] = [to, to + count - 1];
      const area = down
        ? { top: begin, bottom: end, left: first, right: last }
        : { top: first, bottom: last, left: begin, right: end };
      if (part !== 'formats') yield* clearingContents(editor, ref, area);
      if (part !== 'contents') yield* restylingArea(editor, ref, area, () => styleIndex);
    }
  }
}

/**
 * What ties the pattern to an array, a data table or a shared string is taken off first, as it
 * belongs to the old place.
 */
function continued(pattern: Cell, row: number, column: number, value: Cell['value']): Cell {
  const { array, dataTable, spilled, sharedString, ...plain } = cellAt(pattern, row, column);
  if (pattern.formula === undefined) {
    // Formatted runs of text fit only the text they were made for, so they stay with a repeated
    // value and go with a new one.
    if (value === pattern.value) return plain;
    const { richText, ...unstyled } = plain;
    return { ...unstyled, value };
  }
  const formula = formulaTranslator(pattern.formula)(row - pattern.row, column - pattern.column);
  // The series value is ignored for a formula. Its result is left empty and marked as uncached
  // instead of showing the pattern's.
  return { ...plain, ...copiedArray(pattern, row, column), formula, value: null, uncached: true };
}

/**
 * 'formats' lays the new look on the old cell, 'contents' the new content under the old look.
 */
function partOf(made: Cell, before: Cell, part: FilledPart): Cell {
  if (part === 'all') return made;
  const { style, styleIndex } = part === 'formats' ? made : before;
  return { ...(part === 'formats' ? before : made), style, styleIndex };
}

function partMerges(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  const { merges } = editor.sheet(ref);
  // A merge that touches the areas goes as a whole, even if most of it lies outside.
  const kept = merges.filter(merge => !rangesTouch(areas, merge));
  if (kept.length < merges.length) editor.changeSheet(ref, { merges: kept });
}
