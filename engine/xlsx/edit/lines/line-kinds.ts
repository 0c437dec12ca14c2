// The edits of rows and columns.

import { oneOf, requireBoolean, requireNonNegative } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import { fillInsertedRows } from '#xlsx/edit/tables/table-lines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { usualDigit, widthForCharacters } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { LineSpan } from './line-span.ts';
import { deleteCells, deleteLines, insertCells, insertLines } from './shift-lines.ts';
import { setColumnWidth, setDefaultWidth, setLinesHidden, setRowHeight } from './sizes.ts';

export type Axis = 'row' | 'column';

const axis = oneOf('row', 'column');
/**
 * Counts separate groups of lines, not lines: a single block of 5000 rows is one piece.
 */
const mostPieces = 1000;

/** The lines that areas touch, each once and in ascending order. */
export function linesOf(ranges: readonly Range[], by: Axis): readonly LineSpan[] {
  // Sorted by their start, because the loop below compares each span only with the last one
  // joined.
  const spans = ranges
    .map(({ top, left, bottom, right }) =>
      by === 'row' ? { from: top, to: bottom } : { from: left, to: right },
    )
    .sort((one, other) => one.from - other.from);
  const joined: LineSpan[] = [];
  for (const span of spans) {
    const last = joined.at(-1);
    // The `+ 1` also joins neighbors: rows 2–4 and 5–6 become 2–6, while 2–4 and 6–7 stay apart.
    // `Math.max` keeps the longer end where a span lies within the one before, as 3–4 does in 1–9.
    if (last && span.from <= last.to + 1)
      joined[joined.length - 1] = { ...last, to: Math.max(last.to, span.to) };
    else joined.push(span);
  }
  return joined;
}

/** Of a filtered list only the rows that are seen go. */
function deletedLines({ ranges, shown }: EditPlace, by: Axis): readonly LineSpan[] {
  // Columns are taken from the full ranges, since a filter hides rows only.
  const lines = linesOf(by === 'row' ? shown : ranges, by);
  // Exactly 1000 groups still pass. With more, the error comes before `deleteLines` is called, so
  // that nothing is deleted halfway.
  if (lines.length <= mostPieces) return lines;
  throw new UserFacingError(
    tr(
      'These rows lie too far apart to be deleted at once. Sort the list first, so that they stand together.',
    ),
  );
}

/** The last area comes first, so that the others stay where they are until it is their turn. */
const movedAreas = ({ ranges, shown }: EditPlace, upOrDown: boolean): readonly Range[] =>
  upOrDown
    ? ranges.toSorted((one, other) => other.top - one.top)
    : shown.toSorted((one, other) => other.left - one.left);

/**
 * Column widths are given in characters, and what a character measures depends on the digit width;
 * the usual one serves where the editor was given none.
 */
const digitOf = ({ options }: WorkbookEditor) => options.digitWidth ?? usualDigit;

/**
 * The kinds differ in which areas of the place they use. `ranges` holds all that was chosen,
 * `shown` only what a filter leaves to be seen. Inserting finds its places by the first and its
 * counts by the second, while hiding and sizing go by `ranges` alone.
 */
export const lineKinds = {
  insert_lines: kind<{ readonly axis: Axis }>({
    fields: { axis },
    step: ({ axis }) => (axis === 'row' ? tr('Insert Rows') : tr('Insert Columns')),
    run(editor, { sheet, ranges, shown }, { axis }) {
      // Worked out once before the loop, in the numbering before any insertion. Going upwards
      // keeps these numbers right for the groups still to come.
      const lines = linesOf(shown, axis);
      // From the last ones up, so that the others stay where they are until it is their turn.
      for (const { from, to } of linesOf(ranges, axis).toReversed()) {
        const seen = lines.filter(each => each.from >= from && each.to <= to);
        // Only lines that are seen count. With rows 3–8 chosen and 5–6 filtered out, the groups
        // 3–4 and 7–8 give 2 + 2 = 4 new rows before row 3. Where none is seen, one line is still
        // inserted.
        const count = seen.reduce((sum, each) => sum + each.to - each.from + 1, 0) || 1;
        insertLines(editor, sheet, axis, from, count);
        // Must follow the insertion: only then do the new rows stand at `from`. Columns need no
        // such filling.
        if (axis === 'row') fillInsertedRows(editor, sheet, from, count);
      }
    },
    repeats: true,
    inGroups: true,
    help: 'Puts as many new rows or columns before those of “at”; before each group of them where they lie apart.',
  }),
  delete_lines: kind<{ readonly axis: Axis }>({
    fields: { axis },
    step: ({ axis }) => (axis === 'row' ? tr('Delete Rows') : tr('Delete Columns')),
    run(editor, place, { axis }) {
      // All groups are handed over in one call, so no order has to be kept here, unlike with
      // insertions.
      deleteLines(editor, place.sheet, axis, deletedLines(place, axis));
      return place.ranges[0];
    },
    repeats: true,
    inGroups: true,
    help: 'Deletes the rows or columns of “at”.',
  }),
  insert_cells: kind<{ readonly move: 'right' | 'down' }>({
    fields: { move: oneOf('right', 'down') },
    step: () => tr('Insert Cells'),
    run(editor, place, { move }) {
      // Moving down starts with the lowest area, moving right with the rightmost one. Sideways
      // only the shown pieces move, so that filtered rows keep their cells.
      for (const range of movedAreas(place, move === 'down')) insertCells(editor, place.sheet, range, move);
    },
    repeats: true,
    inGroups: true,
    help: 'Puts empty cells there, and moves those that were there to the right or down.',
  }),
  delete_cells: kind<{ readonly move: 'left' | 'up' }>({
    fields: { move: oneOf('left', 'up') },
    step: () => tr('Delete Cells'),
    run(editor, place, { move }) {
      // The same order serves for deleting: cells move up or left into the gap, and areas above or
      // to the left aren't displaced by it.
      for (const range of movedAreas(place, move === 'up')) deleteCells(editor, place.sheet, range, move);
    },
    repeats: true,
    inGroups: true,
    help: 'Takes cells out, and moves those behind them to the left or up.',
  }),
  hide_lines: kind<{ readonly axis: Axis; readonly hidden: boolean }>({
    fields: { axis, hidden: requireBoolean },
    step: ({ axis, hidden }) =>
      axis === 'row'
        ? hidden
          ? tr('Hide Rows')
          : tr('Unhide Rows')
        : hidden
          ? tr('Hide Columns')
          : tr('Unhide Columns'),
    // Goes by `ranges` and not `shown`, so that lines which can't be seen are reached when they
    // are to be shown again.
    run: (editor, { sheet, ranges }, { axis, hidden }) =>
      setLinesHidden(editor, sheet, axis, linesOf(ranges, axis), hidden),
    repeats: true,
    inGroups: true,
    help: 'Hides the rows or columns of “at”, or shows them again.',
  }),
  size_lines: kind<{ readonly axis: Axis; readonly size: number }>({
    fields: { axis, size: requireNonNegative },
    step: ({ axis }) => (axis === 'row' ? tr('Row Height') : tr('Column Width')),
    run(editor, { sheet, ranges }, { axis, size }) {
      // Touching areas are joined first, so that no line is sized twice. A height passes on as it
      // is, in points, while a width is first converted from characters.
      const lines = linesOf(ranges, axis);
      if (axis === 'row') setRowHeight(editor, sheet, lines, size);
      else setColumnWidth(editor, sheet, lines, widthForCharacters(size, digitOf(editor)));
    },
    repeats: true,
    inGroups: true,
    help: 'Sets the height of rows in points, or the width of columns in characters.',
  }),
  default_width: kind<{ readonly size: number }>({
    fields: { size: requireNonNegative },
    step: () => tr('Default Width'),
    run: (editor, { sheet }, { size }) =>
      setDefaultWidth(editor, sheet, widthForCharacters(size, digitOf(editor))),
    anywhere: always,
    inGroups: true,
    help: 'Sets the width, in characters, of all columns of the sheet that have none of their own.',
  }),
};
