// What a selection of slide text covers.
import { mapPoint } from '#painting/scene/affine.ts';
import type { PlacedLine, TextLayout } from '#text/text-layout.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { alongLine, type Point, type TextPlace } from './text-places.ts';

/** The corners of one stretch of selected text, in the shape's upright box. */
export type Quad = readonly [Point, Point, Point, Point];

/** How wide the mark of a selected line end is, beside the line's height. */
const lineEndWidth = 0.25;

const isBefore = (one: TextPlace, other: TextPlace): boolean =>
  one.paragraph < other.paragraph || (one.paragraph === other.paragraph && one.offset < other.offset);

/** In any order of the two places. Text of both directions may be marked in several stretches on one line. */
export function selectionQuads(
  layout: TextLayout,
  anchor: TextPlace,
  focus: TextPlace,
  measure: TextMeasurer,
): readonly Quad[] {
  const [from, to] = isBefore(focus, anchor) ? [focus, anchor] : [anchor, focus];
  return layout.lines.flatMap(placed => {
    const { paragraph, line } = placed;
    if (paragraph < from.paragraph || paragraph > to.paragraph) return [];
    const start = paragraph === from.paragraph ? Math.max(from.offset, line.start) : line.start;
    const end = paragraph === to.paragraph ? Math.min(to.offset, line.end) : line.end;
    const goesOn = paragraph < to.paragraph && isLastLine(layout, placed);
    return [
      ...stretches(placed, start, end, measure),
      ...(goesOn && start <= line.end ? [lineEnd(placed)] : []),
    ].map(([left, right]) => quadOf(layout, placed, left, right));
  });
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

const isLastLine = ({ lines }: TextLayout, placed: PlacedLine): boolean =>
  lines[lines.indexOf(placed) + 1]?.paragraph !== placed.paragraph;

/** The end of a paragraph that the selection goes beyond. */
function lineEnd({ line, x, rtl }: PlacedLine): Stretch {
  const width = line.height * lineEndWidth;
  const at = x + line.x + (rtl ? -width : line.width);
  return [at, at + width];
}

function quadOf({ plane }: TextLayout, { line, y }: PlacedLine, left: number, right: number): Quad {
  return [
    mapPoint(plane, left, y),
    mapPoint(plane, right, y),
    mapPoint(plane, right, y + line.height),
    mapPoint(plane, left, y + line.height),
  ];
}
