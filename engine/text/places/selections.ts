// What a selection of slide text covers.
import type { PlacedLine, TextLayout } from '#text/model/text-layout.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { alongLine, type Point, shownAt, type TextPlace } from './text-places.ts';

/**
 * The outline of one stretch of selected text, in the shape's upright box: along its top, and back along its foot. Four
 * points, unless the text is bent.
 */
export type StretchOutline = readonly Point[];

/** How wide the mark of a selected line end is, beside the line's height. */
const lineEndWidth = 0.25;

const isBefore = (one: TextPlace, other: TextPlace): boolean =>
  one.paragraph < other.paragraph || (one.paragraph === other.paragraph && one.offset < other.offset);

/** In any order of the two places. Text of both directions may be marked in several stretches on one line. */
export function selectionOutlines(
  layout: TextLayout,
  anchor: TextPlace,
  focus: TextPlace,
  measure: TextMeasurer,
): readonly StretchOutline[] {
  const [from, to] = isBefore(focus, anchor) ? [focus, anchor] : [anchor, focus];
  const { lines } = layout;
  const first = firstLine(lines, ({ paragraph, line }) => !isBefore({ paragraph, offset: line.end }, from));
  const behind = firstLine(lines, ({ paragraph, line }) => isBefore(to, { paragraph, offset: line.start }));
  return lines.slice(first, behind).flatMap((placed, index) => {
    const { paragraph, line } = placed;
    const start = paragraph === from.paragraph ? Math.max(from.offset, line.start) : line.start;
    const end = paragraph === to.paragraph ? Math.min(to.offset, line.end) : line.end;
    const isLast = lines[first + index + 1]?.paragraph !== paragraph;
    const goesOn = paragraph < to.paragraph && isLast;
    return [
      ...stretches(placed, start, end, measure),
      ...(goesOn && start <= line.end ? [lineEnd(placed)] : []),
    ].map(([left, right]) => outlineOf(layout, placed, left, right));
  });
}

/** The place of the first line that `isBehind`, as all after it are: a long text has many words to mark. */
function firstLine(lines: readonly PlacedLine[], isBehind: (line: PlacedLine) => boolean): number {
  let [from, to] = [0, lines.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (isBehind(lines[middle]!)) to = middle;
    else from = middle + 1;
  }
  return from;
}

type Stretch = readonly [left: number, right: number];

function stretches(placed: PlacedLine, start: number, end: number, measure: TextMeasurer): Stretch[] {
  const found: Stretch[] = [];
  for (const piece of placed.line.pieces) {
    const [first, last] = [Math.max(start, piece.start), Math.min(end, piece.end)];
    if (first >= last) continue;
    const only = { ...placed, line: { ...placed.line, pieces: [piece] } };
    const ends = [alongLine(only, first, measure), alongLine(only, last, measure)];
    const [left, right] = [Math.min(...ends), Math.max(...ends)];
    const before = found.at(-1);
    if (before && Math.abs(before[1] - left) < 0.01) found[found.length - 1] = [before[0], right];
    else found.push([left, right]);
  }
  return found;
}

/** The end of a paragraph that the selection goes beyond. */
function lineEnd({ line, x, rtl }: PlacedLine): Stretch {
  const width = line.height * lineEndWidth;
  const at = x + line.x + (rtl ? -width : line.width);
  return [at, at + width];
}

/** Into how many parts the mark of bent text is cut for each height of its line. */
const partsOfBent = 8;

function outlineOf(layout: TextLayout, placed: PlacedLine, left: number, right: number): StretchOutline {
  const { line, y } = placed;
  const parts = layout.bend ? Math.min(400, Math.ceil((partsOfBent * (right - left)) / line.height) || 1) : 1;
  const along = (at: number) =>
    Array.from({ length: parts + 1 }, (_, index) =>
      shownAt(layout, placed, left + ((right - left) * index) / parts, at),
    );
  return [...along(y), ...along(y + line.height).toReversed()];
}
