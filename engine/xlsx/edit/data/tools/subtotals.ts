// Rows that sum up each group of a sorted list, and taking them away again.

import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { cellOrBlank, clearContents, restyled, setFormula } from '#xlsx/edit/cells/enter.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { deleteLines, insertRowsApart } from '#xlsx/edit/lines/shift-lines.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { columnName, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { leaveOutSubtotals } from './leave-out-subtotals.ts';
import {
  bodyOf,
  placedTotals,
  subtotalIn,
  summedGroups,
  summedRows,
  withoutFurtherLines,
} from './subtotal-rows.ts';

/** The numbers by which SUBTOTAL knows its functions. */
const subtotalFunctions: Readonly<Record<SummaryKind, number>> = {
  sum: 9,
  count: 3,
  average: 1,
  max: 4,
  min: 5,
  product: 6,
  countNums: 2,
  stdDev: 7,
  stdDevp: 8,
  var: 10,
  varp: 11,
};

export interface SubtotalOptions {
  /** A group ends where the value of this column changes. */
  readonly by: number;
  readonly kind: SummaryKind;
  /**
   * The column `by` may be among them but gets no sum, as it holds the labels.
   */
  readonly columns: readonly number[];
  /**
   * Earlier results are taken away first; otherwise the new ones are added beside them.
   */
  readonly replaces: boolean;
  /** Each group begins a page. */
  readonly breaksPages: boolean;
  /** Results stand below their group, else above it. */
  readonly below: boolean;
}

/**
 * Each is a whole phrase with a place for the name, so that a translation can put the name where
 * its language wants it.
 */
const totalNames: Readonly<Record<SummaryKind, (name: string) => string>> = {
  sum: name => tr('{name} Total', { name }),
  count: name => tr('{name} Count', { name }),
  average: name => tr('{name} Average', { name }),
  max: name => tr('{name} Max', { name }),
  min: name => tr('{name} Min', { name }),
  product: name => tr('{name} Product', { name }),
  countNums: name => tr('{name} Count', { name }),
  stdDev: name => tr('{name} StdDev', { name }),
  stdDevp: name => tr('{name} StdDevp', { name }),
  var: name => tr('{name} Var', { name }),
  varp: name => tr('{name} Varp', { name }),
};

/** What is selected begins with its headers. Gives it with the new rows; run it within a step. */
export function* addingSubtotals(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  options: SubtotalOptions,
): Paced<Range> {
  // Lines that go on from the result of the whole list are cut off here, so they form no group and
  // aren't summed up.
  const list = withoutFurtherLines(editor.sheet(ref), usedRows(editor.sheet(ref), selected));
  const { by, kind, columns, replaces, breaksPages, below } = options;
  assertUnprotected(editor.sheet(ref));
  if (editor.sheet(ref).tables.some(({ range }) => rangesMeet(range, list))) {
    throw new UserFacingError(tr('Tables can’t have subtotals. Convert the table to a range first.'));
  }
  const number = subtotalFunctions[kind];
  // Formulas may go on from the result of the whole list: it stays where it is.
  const isPlaced = editor.sheet(ref).outlineSettings.summaryBelow === below;
  // If results change sides, no number is passed and the old result of the whole list goes too;
  // placedTotals then adds one on the new side.
  const whole = replaces ? removeSubtotals(editor, ref, list, isPlaced ? number : undefined) : list;
  const sheet = editor.sheet(ref);
  const rows = summedRows(sheet, whole);
  const look = { date1904: editor.book.date1904, locale: editor.options.locale };
  // Names are the texts that cells show, so different values that look alike fall into one group.
  // Results already there are read by the side that the sheet has now, not by `below`, which is
  // stored only further down.
  const groups = summedGroups(rows, sheet.outlineSettings.summaryBelow, row => {
    const cell = sheet.cells.at(row, by);
    return cell ? formatCell(cell, look) : '';
  });
  if (groups.length === 0) return whole;
  const { added, placeOf, levels } = placedTotals(rows, groups, number, below);
  // All places are rows of before. With groups in rows 2 to 4 and 5 to 6 and results below, they
  // are 5, 7 and 7, and the new rows become 5, 8 and 9.
  insertRowsApart(
    editor,
    ref,
    added.map(({ before }) => before),
  );
  // Takes rows as they are after the insertion. Cells that have a formula keep it, so a result of
  // the whole list that stayed gets only the columns it lacks. SUBTOTAL skips other SUBTOTAL
  // results in its range, so sums over groups count nothing twice.
  const sumUp = (row: number, from: number, to: number) => {
    for (const column of columns) {
      if (column === by || cellOrBlank(editor, ref, row, column).formula !== undefined) continue;
      const letters = columnName(column);
      setFormula(editor, ref, row, column, `SUBTOTAL(${number},${letters}${from}:${letters}${to})`);
    }
  };
  for (const [at, { row, group }] of added.entries()) {
    if (at % pauseEvery === 0) yield at / added.length;
    const label = cellOrBlank(editor, ref, row, by);
    // Only the whole list has no name; a group of blank cells has an empty one and isn't taken for
    // it.
    const value = totalNames[kind](group.name ?? tr('Grand'));
    editor.putCell(ref, restyled(editor, { ...label, value, valueType: 's' }, { font: { bold: true } }));
    // In the example above, row 5 moved to 6 and row 6 to 7, so the second group sums up rows 6 to
    // 7 and the whole list rows 2 to 7.
    sumUp(row, placeOf(group.from), placeOf(group.to));
  }
  const body = bodyOf(rows);
  // When this is found, placedTotals has added no result for the whole list, so the one that is
  // there is completed instead.
  const known = rows.find(each => each.isGrand && each.total === number);
  if (known && replaces) clearOthers(editor, ref, { ...whole, top: placeOf(known.row) }, columns);
  if (known) sumUp(placeOf(known.row), placeOf(body.from), placeOf(body.to));
  const settings = editor.sheet(ref).outlineSettings;
  // The levels are counted in new rows, so they can be laid over the outline only after the
  // insertion.
  editor.changeSheet(ref, {
    rowOutline: editor.sheet(ref).rowOutline.patch(levels),
    outlineSettings: { ...settings, summaryBelow: below },
  });
  if (breaksPages) {
    // The last group gets no break, so with results below, the result of the whole list stays on
    // its page.
    const parted = added.filter(({ group }) => group.name !== undefined).slice(0, -1);
    breakPages(
      editor,
      ref,
      parted.map(({ row, group }) => (below ? row : placeOf(group.to))),
    );
  }
  // Comes last, when the new rows have their final numbers; a result of the whole list that was
  // there before isn't among them.
  leaveOutSubtotals(
    editor,
    ref,
    added.map(({ row }) => row),
    columns,
  );
  const written = { ...whole, bottom: whole.bottom + added.length };
  const { name } = editor.sheet(ref);
  if (added.length > 0) notePlaces(editor, { kind: 'subtotals', list: { ...written, sheet: name }, columns });
  return written;
}

/** Columns that aren't summed up any more lose the result of the whole list, too. */
function clearOthers(
  editor: WorkbookEditor,
  ref: SheetRef,
  { top, left, right }: Range,
  columns: readonly number[],
): void {
  const others: number[] = [];
  editor.sheet(ref).cells.forEachIn({ top, bottom: top, left, right }, ({ column }) => {
    // The range is one cell wide, so subtotalIn answers for this column alone and not for the
    // first result in the row.
    const own = { top, bottom: top, left: column, right: column };
    if (!columns.includes(column) && subtotalIn(editor.sheet(ref).cells, top, own) !== undefined)
      others.push(column);
  });
  for (const column of others) clearContents(editor, ref, { top, bottom: top, left: column, right: column });
}

function breakPages(editor: WorkbookEditor, ref: SheetRef, after: readonly number[]): void {
  const { rowBreaks } = readPageSetup(editor.book, editor.sheet(ref));
  // A break is kept as the row after which the page ends. Breaks that were there stay, and the set
  // drops those that would be double.
  updatePageSetup(editor, ref, {
    rowBreaks: [...new Set([...rowBreaks, ...after])].sort((one, other) => one - other),
  });
}

/**
 * Takes the rows with subtotals away, with their page breaks and groups. Gives the list without them. What the function
 * with the number `kept` gives for the whole list stays.
 */
export function removeSubtotals(editor: WorkbookEditor, ref: SheetRef, list: Range, kept?: number): Range {
  return editor.transact(tr('Remove Subtotals'), () => {
    const results = summedRows(editor.sheet(ref), list).filter(({ total }) => total !== undefined);
    // Without `kept` nothing is found here, as each of the results has a number, and all of them
    // go.
    const grand = results.find(({ isGrand, total }) => isGrand && total === kept);
    const rows = results.filter(each => each !== grand).map(({ row }) => row);
    if (rows.length === 0) return list;
    // Must run before the deletion, as `rows` are the numbers that the breaks still go by.
    dropBreaks(editor, ref, list, rows);
    const spans = rows.map(row => ({ from: row, to: row }));
    deleteLines(editor, ref, 'row', spans);
    const next = { ...list, bottom: list.bottom - rows.length };
    const after = editor.sheet(ref);
    // Begins at the headers and reaches one row below the list, since the mark of a collapsed
    // group can stand on the row after it.
    const span = { from: list.top, to: next.bottom + 1, value: undefined };
    // Rows of collapsed groups show again. Without an outline, hidden rows stay hidden.
    if (after.rowOutline.size > 0) {
      const isBelow = after.outlineSettings.summaryBelow;
      // The details keep one level under the result that stays. If the list now takes rows 1 to
      // 10, these are rows 2 to 9 with the result in row 10, or rows 3 to 10 with it in row 2.
      const [from, to] = isBelow ? [list.top + 1, next.bottom - 1] : [list.top + 2, next.bottom];
      editor.changeSheet(ref, {
        rowOutline: after.rowOutline.patch(grand ? [span, { from, to, value: 1 }] : [span]),
        hiddenRows: after.hiddenRows.patch([span]),
        collapsedRows: after.collapsedRows.patch([span]),
      });
    }
    return next;
  });
}

/** For a person who wants none any more. Lines below that go on from the result of the whole list keep it. */
export function removeAllSubtotals(editor: WorkbookEditor, ref: SheetRef, selected: Range): Range {
  const list = withoutFurtherLines(editor.sheet(ref), selected);
  // withoutFurtherLines gives back the very same object when nothing goes on from a result, so
  // comparing identity is enough. Otherwise the list ends with the row of that result.
  const kept = list === selected ? undefined : subtotalIn(editor.sheet(ref).cells, list.bottom, list);
  return editor.transact(tr('Remove Subtotals'), () => {
    const left = removeSubtotals(editor, ref, list, kept);
    const { rowOutline } = editor.sheet(ref);
    // Clears the level that removeSubtotals left under a kept result, and the outline of a list
    // that had no results to delete.
    const span = { from: left.top, to: left.bottom, value: undefined };
    if (rowOutline.size > 0) editor.changeSheet(ref, { rowOutline: rowOutline.patch([span]) });
    return left;
  });
}

/** The break that was set for a result stands behind it, or before its group. */
function dropBreaks(editor: WorkbookEditor, ref: SheetRef, list: Range, rows: readonly number[]): void {
  const sheet = editor.sheet(ref);
  const { rowBreaks } = readPageSetup(editor.book, sheet);
  const { summaryBelow } = sheet.outlineSettings;
  // Mirrors the places that addingSubtotals chose: a result in row 7 has its break after 7 if it
  // stands below its group, after 6 if above. A break right behind the headers is none of these
  // and stays.
  const own = new Set(rows.map(row => (summaryBelow ? row : row - 1)).filter(row => row > list.top));
  const kept = rowBreaks.filter(row => !own.has(row));
  if (kept.length < rowBreaks.length) updatePageSetup(editor, ref, { rowBreaks: kept });
}
