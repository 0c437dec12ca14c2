// Heights of rows and widths of columns: chosen by somebody, fitted to the content, hidden and shown again.

import type { Paced } from '#core/bytes/paced.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import { SheetError } from '#xlsx/edit/sheets/sheet-names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type FittedColumns, widestContent } from '#xlsx/grid/geometry/column-fit.ts';
import { RowHeights, usualRowHeight } from '#xlsx/grid/geometry/row-heights.ts';
import { columnCharacters, digitWidth } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { LineMap, LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { LineSpan } from './line-span.ts';
import { hiddenRest, restOf, shownRest, sizedRest, withDefaultHeights } from './rest-of-rows.ts';

/**
 * Changes the sizes of rows and columns and whether they are hidden, as runs of lines in the maps
 * of the sheet. The setters check limits and permission, then open a step of their own; the two
 * fitting generators pause while they measure and count on a step of the caller. A size of 0 is
 * passed on to `setLinesHidden`, which keeps the stored size for later. Rows have one more case: a
 * span that `restOf` picks out is handled through the sheet's defaults, and the other spans
 * through the maps. `customHeights` marks chosen heights, `fittedColumns` marks fitted widths.
 */
const mostHeight = 409.5;
const mostWidth = 255;

const runsOf = <T>(spans: readonly LineSpan[], value: T): LineRun<T>[] =>
  spans.map(({ from, to }) => ({ from, to, value }));

/**
 * An undefined value takes the entries of these lines out of the map.
 */
function patched<T>(map: LineMap<T>, spans: readonly LineSpan[], value: T | undefined): LineMap<T> {
  return map.patch(runsOf(spans, value));
}

/** In points; 0 hides the rows, any other height shows them. */
export function setRowHeight(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: readonly LineSpan[],
  points: number,
): void {
  // Written as a negation so that NaN is refused too.
  if (!(points >= 0 && points <= mostHeight)) {
    throw new SheetError(tr('Row height must be between 0 and 409 points.'));
  }
  if (points === 0) {
    setLinesHidden(editor, ref, 'row', rows, true);
    return;
  }
  assertAllowed(editor.sheet(ref), 'formatRows');
  editor.transact(tr('Row Height'), () => {
    const rest = restOf(rows);
    // The last argument marks the height as chosen; `fittingRows` passes false there.
    if (rest) editor.changeSheet(ref, sizedRest(editor.sheet(ref), rest, points, true));
    // Compares by identity, since `restOf` hands back one of the given spans.
    const others = rows.filter(span => span !== rest);
    // Read again after the change for the rest; patching maps read earlier could undo it.
    const sheet = editor.sheet(ref);
    editor.changeSheet(ref, {
      rowHeights: patched(sheet.rowHeights, others, points),
      customHeights: patched(sheet.customHeights, others, true as const),
      hiddenRows: patched(sheet.hiddenRows, others, undefined),
    });
  });
}

/** In characters of the Normal font, padding included; 0 hides the columns. */
export function setColumnWidth(
  editor: WorkbookEditor,
  ref: SheetRef,
  columns: readonly LineSpan[],
  characters: number,
): void {
  // The limit is one higher than `mostWidth` because the padding is counted in: 255.7 passes,
  // 256.5 doesn't.
  if (!(characters >= 0 && characters <= mostWidth + 1)) {
    throw new SheetError(tr('Column width must be between 0 and 255 characters.'));
  }
  if (characters === 0) {
    setLinesHidden(editor, ref, 'column', columns, true);
    return;
  }
  assertAllowed(editor.sheet(ref), 'formatColumns');
  editor.transact(tr('Column Width'), () => {
    const sheet = editor.sheet(ref);
    // A width chosen by hand ends the fitting of these columns and shows them if they were hidden.
    editor.changeSheet(ref, {
      columnWidths: patched(sheet.columnWidths, columns, characters),
      fittedColumns: patched(sheet.fittedColumns, columns, undefined),
      hiddenColumns: patched(sheet.hiddenColumns, columns, undefined),
    });
  });
}

/** Columns without a width of their own get this one, in characters of the Normal font, padding included. */
export function setDefaultWidth(editor: WorkbookEditor, ref: SheetRef, characters: number): void {
  // Unlike in `setColumnWidth`, 0 is refused: a default width has no hiding to pass on to.
  if (!(characters > 0 && characters <= mostWidth + 1)) {
    throw new SheetError(tr('Column width must be between 0 and 255 characters.'));
  }
  assertAllowed(editor.sheet(ref), 'formatColumns');
  editor.transact(tr('Default Width'), () => editor.changeSheet(ref, { defaultColumnWidth: characters }));
}

/** Hides lines, or shows them again with the size that they had. */
export function setLinesHidden(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: 'row' | 'column',
  spans: readonly LineSpan[],
  hidden: boolean,
): void {
  const byRow = axis === 'row';
  assertAllowed(editor.sheet(ref), byRow ? 'formatRows' : 'formatColumns');
  const labels = byRow
    ? ([tr('Hide Rows'), tr('Unhide Rows')] as const)
    : ([tr('Hide Columns'), tr('Unhide Columns')] as const);
  editor.transact(labels[hidden ? 0 : 1], () => {
    if (byRow) {
      setRowsHidden(editor, ref, spans, hidden);
      return;
    }
    const { hiddenColumns, columnWidths } = editor.sheet(ref);
    // Hiding leaves the widths alone, so a column of width 20 comes back with 20. Showing also
    // clears stored zeros, which would keep the columns hidden.
    editor.changeSheet(ref, {
      hiddenColumns: patched(hiddenColumns, spans, hidden ? true : undefined),
      ...(!hidden && { columnWidths: withoutZeros(columnWidths, spans) }),
    });
  });
}

/**
 * Expects the caller to have checked permission and opened the step.
 */
function setRowsHidden(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: readonly LineSpan[],
  hidden: boolean,
): void {
  const rest = restOf(rows);
  if (rest) editor.changeSheet(ref, (hidden ? hiddenRest : shownRest)(editor.sheet(ref), rest));
  const others = rows.filter(span => span !== rest);
  // Read after the rest is treated, so `rowsHiddenByDefault` below is the value that holds from
  // then on.
  const sheet = editor.sheet(ref);
  const { rowsHiddenByDefault, hiddenRows } = sheet;
  if (hidden) {
    editor.changeSheet(ref, { hiddenRows: patched(hiddenRows, others, true) });
    return;
  }
  // While rows are hidden by default, taking away their own mark isn't enough to show them; they
  // need heights of their own.
  const rowHeights = rowsHiddenByDefault ? withDefaultHeights(sheet, others) : sheet.rowHeights;
  editor.changeSheet(ref, {
    hiddenRows: patched(hiddenRows, others, undefined),
    rowHeights: withoutZeros(rowHeights, rows),
  });
}

/** A stored size of 0 hides a line too. */
function withoutZeros(sizes: LineMap<number>, spans: readonly LineSpan[]): LineMap<number> {
  // With rows 5 and 6 stored as 0 and row 7 as 20, showing 5 to 7 clears the first two and keeps
  // the 20.
  const zeros = spans.flatMap(({ from, to }) => [...sizes.runsIn(from, to)].filter(run => run.value === 0));
  return sizes.patch(zeros.map(({ from, to }) => ({ from, to, value: undefined })));
}

/** Each column becomes as wide as its widest content; one without content stays. Run it within a step. */
export function* fittingColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  columns: readonly FittedColumns[],
  measure: TextMeasurer,
  locale?: string,
): Paced<void> {
  assertAllowed(editor.sheet(ref), 'formatColumns');
  // The maps patched at the end come from this reading, so nothing else may change the sheet's
  // columns while the measuring pauses.
  const sheet = editor.sheet(ref);
  const digit = digitWidth(editor.book, measure);
  const widths = yield* widestContent(editor.book, sheet, columns, measure, locale);
  const runs = [...widths]
    .sort(([one], [other]) => one - other)
    .map(([column, pixels]) => ({
      from: column,
      to: column,
      value: Math.min(columnCharacters(pixels, digit), mostWidth),
    }));
  // The runs serve as spans here, so just the columns that were measured are marked as fitted and
  // shown.
  editor.changeSheet(ref, {
    columnWidths: sheet.columnWidths.patch(runs),
    fittedColumns: patched(sheet.fittedColumns, runs, true as const),
    hiddenColumns: patched(sheet.hiddenColumns, runs, undefined),
  });
}

/** The rows follow their content from now on. Run it within a step. */
export function* fittingRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: readonly LineSpan[],
  measure: TextMeasurer,
): Paced<void> {
  assertAllowed(editor.sheet(ref), 'formatRows');
  const rest = restOf(rows);
  const before = editor.sheet(ref);
  // Other defaults need no change. A chosen or hidden one would go on applying to rows without an
  // entry, so the usual height replaces it.
  if (rest && (before.defaultHeightIsChosen || before.rowsHiddenByDefault)) {
    editor.changeSheet(ref, sizedRest(before, rest, usualRowHeight(editor.book, before, measure), false));
  }
  // Read after that change, because `fittedHeights` compares with the default height.
  const sheet = editor.sheet(ref);
  // The heights are measured completely before `changeSheet` is called, so pauses fall before the
  // change and not within it.
  editor.changeSheet(ref, {
    rowHeights: yield* fittedHeights(editor, sheet, rows, measure),
    customHeights: patched(sheet.customHeights, rows, undefined),
    hiddenRows: patched(sheet.hiddenRows, rows, undefined),
  });
}

/** Rows of wrapped text take long. */
const rowsPerStep = 32;

function* fittedHeights(
  editor: WorkbookEditor,
  sheet: Sheet,
  rows: readonly LineSpan[],
  measure: TextMeasurer,
): Paced<LineMap<number>> {
  const heights = new RowHeights(editor.book, sheet, measure);
  const runs: LineRun<number>[] = [];
  for (const { from, to } of rows) {
    // A span may reach far below the content; rows past the end of the cells aren't measured.
    const last = Math.min(to, sheet.cells.rowsEnd);
    for (let row = from; row <= last; row++) {
      // Pauses at multiples of 32 and reports the progress: row 64 of 128 gives 0.5.
      if (row % rowsPerStep === 0) yield row / last;
      const value = heights.fitted(row);
      // A row of the default height gets no entry and so goes on following the default.
      if (value !== sheet.defaultRowHeight) runs.push({ from: row, to: row, value });
    }
  }
  // Old heights are cleared first. Otherwise a row that now fits the default would keep its former
  // entry.
  return patched(sheet.rowHeights, rows, undefined).patch(runs);
}
