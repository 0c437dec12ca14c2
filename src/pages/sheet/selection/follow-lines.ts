// Finds the rows and columns of a sheet again in another version of it, into which somebody else put some, or took some
// out.
import { followParagraph } from '#pages/shared/editor/follow-text.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { type GridSelection, hasWholeColumns, hasWholeRows } from './selection.ts';

type Line = (line: number) => number;

export interface FollowedLines {
  readonly row: Line;
  readonly column: Line;
}

/** Nothing where all lines are as many as before: one that only was sorted, say, leaves the selection where it is. */
export function followLines(old: Sheet, now: Sheet): FollowedLines | undefined {
  const [before, after] = [old, now].map(({ cells }) => cells.usedBounds());
  const isSame = before!.rows === after!.rows && before!.columns === after!.columns;
  if (isSame || before!.rows === 0 || after!.rows === 0) return undefined;
  const [texts, wanted] = [textsOfLines(old), textsOfLines(now)];
  return {
    row: followed(texts.rows, wanted.rows),
    column: followed(texts.columns, wanted.columns),
  };
}

const followedPlace = ({ row, column }: FollowedLines, place: Position): Position => ({
  row: row(place.row),
  column: column(place.column),
});

/** What stands first in a window, with the part of a line that is scrolled away. Who saw the beginning still does. */
export function followedCorner({ row, column }: FollowedLines, corner: Position): Position {
  const follow = (line: Line, first: number) =>
    first < 2 ? first : line(Math.floor(first)) + (first - Math.floor(first));
  return { row: follow(row, corner.row), column: follow(column, corner.column) };
}

export function followedSelection(lines: FollowedLines, selection: GridSelection): GridSelection {
  const { ranges, active, anchor, focus } = selection;
  return {
    ranges: ranges.map(range => followedRange(lines, range)),
    active: followedPlace(lines, active),
    anchor: followedPlace(lines, anchor),
    focus: followedPlace(lines, focus),
  };
}

function followedRange({ row, column }: FollowedLines, range: Range): Range {
  const { top, left, bottom, right } = range;
  return {
    ...(hasWholeColumns(range) ? { top, bottom } : { top: row(top), bottom: row(bottom) }),
    ...(hasWholeRows(range) ? { left, right } : { left: column(left), right: column(right) }),
  };
}

/** What was typed into each line. Formulas and their results say nothing: both change with lines elsewhere. */
function textsOfLines({ cells }: Sheet): { readonly rows: string[]; readonly columns: string[] } {
  const bounds = cells.usedBounds();
  const rows = new Array<string>(bounds.rows).fill('');
  const columns = new Array<string>(bounds.columns).fill('');
  cells.forEach(({ row, column, value, formula, spilled }) => {
    if (value === null || formula !== undefined || spilled) return;
    rows[row - 1] += `${value}\t`;
    columns[column - 1] += `${value}\t`;
  });
  return { rows, columns };
}

function followed(old: readonly string[], now: readonly string[]): Line {
  if (old.length === now.length) return line => line;
  const last = followParagraph(old, now, old.length - 1);
  // Below all cells, a line goes along with the last one that has any.
  const beyond = now[last] === old.at(-1) ? last + 1 - old.length : 0;
  return line => (line > old.length ? line + beyond : followParagraph(old, now, line - 1) + 1);
}
