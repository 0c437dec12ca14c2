// The lines of a page in the order in which arrow keys lead through them, and what stands beside what.
import { sameContent } from '#docx/equality/content-equality.ts';
import type { LaidPage } from '#docx/layout/page.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { isSameStory } from '#docx/layout/places/pointed-text.ts';
import { mapBox } from '#painting/scene/affine.ts';
import type { Box } from '#types/scene.ts';

/** A line, and what its column covers from left to right; in a table, what the whole row does. */
export interface StandingLine {
  readonly line: PageLine;
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  /** What the line's own cell or column covers. */
  readonly own: Span;
  /** Tells the table, and its row or the part of it on this page or in this column. */
  readonly table?: string;
  readonly row?: string;
  /** The frame, drop cap or floating table that it stands in, where other text runs beside that. */
  readonly aside?: Span;
}

interface Span {
  readonly left: number;
  readonly right: number;
}

/**
 * The lines of a story that a caret can stand in: what a heading row repeats belongs to an earlier page, and the text of
 * inserted files to those.
 */
export function linesLike(page: LaidPage, from: PageLine): readonly StandingLine[] {
  const lines = pageLines(page)
    .filter(
      line =>
        line === from ||
        (!line.repeated &&
          isSameStory(line.story, from.story) &&
          !line.placed.paragraph.source.address.includes('/altChunk/')),
    )
    .map(standing);
  const rows = new Map<string, Span>();
  for (const { row, own } of lines) if (row !== undefined) rows.set(row, around(own, rows.get(row) ?? own));
  return inReadingOrder(
    lines.map(line => (line.row === undefined ? line : { ...line, ...rows.get(line.row)! })),
  );
}

const around = (one: Span, other: Span): Span => ({
  left: Math.min(one.left, other.left),
  right: Math.max(one.right, other.right),
});

function standing(line: PageLine): StandingLine {
  const { cell, x, y, placed, plane, rowTop } = line;
  const onPage = (box: Box) => (plane ? mapBox(plane, box) : box);
  const { y: top, height } = onPage({ x, y, width: placed.width, height: placed.line.height });
  const { x: left, width } = onPage(cell ?? { x, y, width: placed.width, height: placed.line.height });
  const own = { left, right: left + width };
  const [table, number] =
    /^((?:.*\/txbx\/)?.*?)\/row\/(\d+)/.exec(placed.paragraph.source.address)?.slice(1) ?? [];
  const isRow = table !== undefined && rowTop !== undefined;
  return {
    line,
    top,
    bottom: top + height,
    ...own,
    own,
    ...(isRow && { table, row: `${table} ${number} ${rowTop}` }),
  };
}

/** Whether two lines of the text stand in columns beside one another. */
export function isBeside(from: StandingLine, other: StandingLine): boolean {
  if (from.row !== undefined && other.row === undefined) return isBeside(other, from);
  if (from.row !== undefined || other.row === undefined)
    return other.left >= from.right || other.right <= from.left;
  // A table may stand out of its column on either side: what counts is about where it begins.
  return other.left >= from.right || other.left < from.left - (from.right - from.left) / 2;
}

/** Frames and floating tables are stored where they are anchored: one comes to them where they stand in their column. */
function inReadingOrder(lines: readonly StandingLine[]): readonly StandingLine[] {
  const frames = framesIn(lines);
  const framed = new Set(frames.flat());
  const ordered = lines.filter(line => !framed.has(line));
  for (const frame of frames) {
    const [first] = frame;
    const isInColumn = (line: StandingLine) => !isBeside(first!, line);
    const anchor = lines.slice(lines.indexOf(first!)).find(line => ordered.includes(line));
    const place = ordered.some(isInColumn)
      ? placeIn(ordered, isInColumn, first!.top)
      : anchor
        ? ordered.indexOf(anchor)
        : ordered.length;
    const next = ordered.slice(place).find(isInColumn);
    const isAside = next !== undefined && frame.some(({ bottom }) => next.top < bottom - 1);
    const aside = frame.map(({ own }) => own).reduce(around);
    ordered.splice(place, 0, ...(isAside ? frame.map(line => ({ ...line, aside })) : frame));
  }
  return ordered;
}

/** Behind the last line of a column that begins above a height, and its whole row; or else before the column. */
function placeIn(
  lines: readonly StandingLine[],
  isInColumn: (line: StandingLine) => boolean,
  height: number,
): number {
  const above = lines.findLast(line => isInColumn(line) && line.top < height - 1);
  if (!above) return lines.findIndex(isInColumn);
  return (
    1 + lines.findLastIndex(line => line === above || (above.row !== undefined && line.row === above.row))
  );
}

/** The lines of each frame, drop cap and floating table: text that follows such a table begins higher than it ends. */
function framesIn(lines: readonly StandingLine[]): readonly (readonly StandingLine[])[] {
  const frames: StandingLine[][] = [];
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1];
    if (before && frames.at(-1)?.at(-1) === before && isSameBlock(before, line)) frames.at(-1)!.push(line);
    else if (line.table === undefined ? isFramed(line) : before?.table !== line.table && floats(line, lines))
      frames.push([line]);
  }
  return frames;
}

const styleOf = ({ line }: StandingLine) => line.placed.paragraph.style;

const isFramed = (line: StandingLine): boolean =>
  line.table === undefined && (styleOf(line).frame ?? styleOf(line).dropCap) !== undefined;

const isSameBlock = (one: StandingLine, other: StandingLine): boolean =>
  one.table === other.table &&
  (one.table !== undefined || (isFramed(other) && sameContent(styleOf(one).frame, styleOf(other).frame)));

function floats(first: StandingLine, lines: readonly StandingLine[]): boolean {
  const own = lines.filter(({ table }) => table === first.table);
  const next = lines.slice(lines.indexOf(own.at(-1)!) + 1).find(line => !isFramed(line));
  return next !== undefined && own.some(line => !isBeside(line, next) && next.top < line.bottom - 1);
}
