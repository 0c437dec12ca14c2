// Rows and columns of the selection: sizes, hiding, inserting and deleting.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { deleteCells, deleteLines, insertCells, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import {
  fittingColumns,
  fittingRows,
  type LineSpan,
  setColumnWidth,
  setLinesHidden,
  setRowHeight,
} from '#xlsx/edit/lines/sizes.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';

export type Axis = 'row' | 'column';

/** The lines that the selection touches, each once and in ascending order. */
export function chosenLines({ selection }: SheetSession, axis: Axis): readonly LineSpan[] {
  const spans = selection.ranges
    .map(({ top, left, bottom, right }) =>
      axis === 'row' ? { from: top, to: bottom } : { from: left, to: right },
    )
    .sort((one, other) => one.from - other.from);
  const joined: LineSpan[] = [];
  for (const span of spans) {
    const last = joined.at(-1);
    if (last && span.from <= last.to + 1)
      joined[joined.length - 1] = { ...last, to: Math.max(last.to, span.to) };
    else joined.push(span);
  }
  return joined;
}

export function insert(session: SheetSession, axis: Axis): void {
  const { editor, sheet } = session;
  const [{ from, to }] = chosenLines(session, axis);
  insertLines(editor, sheet, axis, from, to - from + 1);
}

export function remove(session: SheetSession, axis: Axis): void {
  const { editor, sheet, selection } = session;
  const lines = axis === 'row' ? shownRows(session) : chosenLines(session, axis);
  deleteLines(editor, sheet, axis, lines);
  const [first] = selection.ranges;
  session.select(selectedRange(first, { row: first.top, column: first.left }), true);
}

const mostPieces = 1000;

/** In a filtered list only the rows that are seen go. */
function shownRows(session: SheetSession): readonly LineSpan[] {
  const { sheet } = session;
  const ranges = chosenLines(session, 'row').map(({ from, to }) => ({
    top: from,
    bottom: to,
    left: 1,
    right: 1,
  }));
  const shown = shownRanges(sheet, ranges);
  if (shown.length > mostPieces) {
    throw new UserFacingError(
      tr(
        'These rows lie too far apart to be deleted at once. Sort the list first, so that they stand together.',
      ),
    );
  }
  return shown.map(({ top, bottom }) => ({ from: top, to: bottom }));
}

export function hide(session: SheetSession, axis: Axis, hidden: boolean): void {
  setLinesHidden(session.editor, session.sheet, axis, chosenLines(session, axis), hidden);
}

/** Rows in points, columns in characters. */
export function size(session: SheetSession, axis: Axis, value: number): void {
  const { editor, sheet } = session;
  const spans = chosenLines(session, axis);
  if (axis === 'row') setRowHeight(editor, sheet, spans, value);
  else setColumnWidth(editor, sheet, spans, value);
}

export function fit(session: SheetSession, axis: Axis, lines = chosenLines(session, axis)): Done {
  const { editor, sheet, options } = session;
  const { measure, locale } = options;
  const doing = tr('Measuring…');
  return axis === 'row'
    ? longChange(session, { doing, step: tr('AutoFit Row Height') }, () =>
        fittingRows(editor, sheet, lines, measure),
      )
    : longChange(session, { doing, step: tr('AutoFit Column Width') }, () =>
        fittingColumns(editor, sheet, lines, measure, locale),
      );
}

/** Blank cells in the place of the selected ones, which move aside. */
export function insertBlock({ editor, sheet, selection }: SheetSession, move: 'right' | 'down'): void {
  insertCells(editor, sheet, selection.ranges[0], move);
}

/** The cells behind the selected ones take their place. */
export function removeBlock({ editor, sheet, selection }: SheetSession, move: 'left' | 'up'): void {
  deleteCells(editor, sheet, selection.ranges[0], move);
}
