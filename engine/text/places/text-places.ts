// Places in laid-out slide text: from a point to the character there, and from a character to its caret.
//
// An editor lays the body out with `layOutTextBody` after each change and asks here. Points are those of the shape's
// upright box, in points; a place counts characters in a paragraph's own text, so that it outlives the layout.
import { invert, mapPoint } from '#painting/scene/affine.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { LinePiece, PlacedLine, TextLayout } from '#text/model/text-layout.ts';
import { widthOf } from '#text/paragraphs/atoms.ts';
import { shownText } from '#text/paragraphs/shown-text.ts';
import { straightened } from '#text/warps/straighten.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface TextPlace {
  /** The paragraph's place in the body. */
  readonly paragraph: number;
  /** Counts code units of the paragraph's text. */
  readonly offset: number;
  /** Where a line broke, the place is its end instead of the next line's beginning. */
  readonly atLineEnd?: true;
  /**
   * Where the text changes its direction, the caret stands at the letter behind the place instead of the one before, which
   * is where typing goes on.
   */
  readonly atNext?: true;
}

/** The place alone, without what else is known of a hit. */
export const plainPlace = ({ paragraph, offset, atLineEnd, atNext }: TextPlace): TextPlace => ({
  paragraph,
  offset,
  ...(atLineEnd && { atLineEnd }),
  ...(atNext && { atNext }),
});

export interface HitPlace extends TextPlace {
  /** The run that holds the character there; nothing in an empty paragraph. */
  readonly run?: number;
  /** Whether the point lies on the text itself rather than beside or below it. */
  readonly isInside: boolean;
}

export type Point = readonly [x: number, y: number];

/** A caret stands between two points of the shape's upright box, from its top to its foot. */
export interface Caret {
  readonly top: Point;
  readonly foot: Point;
}

/** The place nearest to a point; nothing in a body without paragraphs. */
export function placeAt(layout: TextLayout, [x, y]: Point, measure: TextMeasurer): HitPlace | undefined {
  const { bend, lines } = layout;
  if (bend && lines.length > 0) {
    const { line, at } = straightened(lines, bend, [x, y]);
    return placeOnLine(layout, line, ...at, measure);
  }
  const inverse = invert(layout.plane);
  if (!inverse || lines.length === 0) return undefined;
  const [along, across] = mapPoint(inverse, x, y);
  return placeOnLine(layout, nearestLine(lines, along, across), along, across, measure);
}

/** The nearest line of the column at the point, which may end far above it. */
function nearestLine(lines: readonly PlacedLine[], along: number, across: number): PlacedLine {
  const lefts = lines.map(({ x }) => x);
  const column = Math.max(Math.min(...lefts), ...lefts.filter(x => x <= along));
  const away = ({ line, y }: PlacedLine): number => Math.max(0, y - across, across - y - line.height);
  return lines
    .filter(({ x }) => x === column)
    .reduce((best, line) => (away(line) < away(best) ? line : best));
}

/** The place on a line of the layout that is nearest to a distance along it, as arrow keys need it. */
export function placeOnLine(
  layout: TextLayout,
  placed: PlacedLine,
  along: number,
  across: number,
  measure: TextMeasurer,
): HitPlace {
  const { line, paragraph, x, y } = placed;
  const nearest = nearestStop(placed, along, measure);
  const end = endOfLine(layout, placed);
  const inText = along >= x + line.x && along <= x + line.x + line.width;
  return {
    ...(nearest.offset < end.offset ? { paragraph, offset: nearest.offset } : end),
    ...(nearest.atNext && { atNext: true }),
    ...(nearest.run !== undefined && { run: nearest.run }),
    isInside: inText && across >= y && across <= y + line.height,
  };
}

/** The last place on a line: behind its blanks, but in front of a break. */
export function endOfLine({ lines }: TextLayout, placed: PlacedLine): TextPlace {
  const { line, paragraph } = placed;
  const { start, end, pieces } = line;
  const goesOn = lines[lines.indexOf(placed) + 1]?.paragraph === paragraph;
  if (!goesOn) return { paragraph, offset: end };
  const last = pieces.at(-1);
  const isBroken = last?.span.text[end - 1 - last.span.start] === '\v';
  return isBroken
    ? { paragraph, offset: Math.max(start, end - 1) }
    : { paragraph, offset: end, atLineEnd: true };
}

interface Stop extends Pick<TextPlace, 'offset' | 'atNext'> {
  readonly x: number;
  readonly run?: number;
}

function nearestStop(placed: PlacedLine, along: number, measure: TextMeasurer): Stop {
  const { line, x, rtl } = placed;
  const { pieces, start, end } = line;
  const isMixed = changesDirection(placed);
  const around = pieces.filter(piece => along >= x + piece.x && along <= x + piece.x + piece.width);
  if (isMixed && around.length === 0) {
    const isRight = along > x + line.x;
    return { offset: isRight === rtl ? start : end, x: along, atNext: true };
  }
  const stops = (around.length > 0 ? around : pieces).flatMap(piece =>
    pieceStops(piece, x, measure).map(stop => {
      const atNext = isMixed && stop.offset === piece.start && stop.offset > start;
      return { ...stop, ...(atNext && { atNext }) };
    }),
  );
  if (stops.length === 0) return { offset: start, x: edgeOf(placed, 'start') };
  return stops.reduce((best, stop) => (Math.abs(stop.x - along) < Math.abs(best.x - along) ? stop : best));
}

const changesDirection = ({ line }: PlacedLine): boolean =>
  new Set(line.pieces.filter(piece => piece.text.trim() !== '').map(({ rtl = false }) => rtl)).size > 1;

/** Where a line begins or ends for who reads it. */
const edgeOf = ({ line, x, rtl }: PlacedLine, edge: 'start' | 'end'): number =>
  x + line.x + ((edge === 'end') === rtl ? 0 : line.width);

/** Where a caret may stand in a piece: before and behind each character, but not behind a line break. */
function pieceStops(piece: LinePiece, x: number, measure: TextMeasurer): readonly Stop[] {
  const { span, start, end, width, rtl } = piece;
  const run = span.run === undefined ? {} : { run: span.run };
  const at = (offset: number): Stop => {
    const before = distanceTo(piece, offset, measure);
    return { offset, x: x + piece.x + (rtl ? width - before : before), ...run };
  };
  const text = span.text.slice(start - span.start, end - span.start);
  if (text === '\v') return [at(start)];
  if (span.shownAs?.kind === 'field' || span.shownAs?.kind === 'equation' || text === '\t')
    return [at(start), at(end)];
  const stops = [at(start)];
  let offset = start;
  for (const character of graphemeSegments(text)) stops.push(at((offset += character.length)));
  return stops;
}

/** How far a character's beginning is from its piece's, in the direction in which the piece is read. */
function distanceTo(piece: LinePiece, offset: number, measure: TextMeasurer): number {
  const { span, start, end, width, text, rtl } = piece;
  if (offset <= start || text === '') return offset <= start ? 0 : width;
  if (offset >= end) return width;
  const font = piece.font ?? span.font;
  const widthFrom = (from: number, to: number) =>
    widthOf(shownText(span, from, to), { ...span, font }, measure);
  const whole = widthOf(text, { ...span, font }, measure);
  // Arabic letters are much wider where no other one follows, so that those behind the place tell more.
  const part = rtl ? whole - widthFrom(offset, end) : widthFrom(start, offset);
  return whole > 0 ? (part * width) / whole : 0;
}

/** The caret before the character at a place. Where a line ends, that is at the next one's beginning, unless the place says otherwise. */
export function caretAt(layout: TextLayout, place: TextPlace, measure: TextMeasurer): Caret | undefined {
  const placed = lineOf(layout, place);
  if (!placed) return undefined;
  const x = alongLine(placed, place.offset, measure, place.atNext);
  const { line, y } = placed;
  return { top: shownAt(layout, placed, x, y), foot: shownAt(layout, placed, x, y + line.height) };
}

/** Where a place of a line, as it lies in the body's plane, shows in the shape's upright box. */
export const shownAt = ({ plane, bend }: TextLayout, line: PlacedLine, x: number, y: number): Point =>
  bend ? bend.at(line, x, y) : mapPoint(plane, x, y);

/** The line on which a place's caret stands. */
export function lineOf(
  { lines }: TextLayout,
  { paragraph, offset, atLineEnd }: TextPlace,
): PlacedLine | undefined {
  const own = lines.filter(line => line.paragraph === paragraph);
  if (atLineEnd) return own.find(({ line }) => offset <= line.end) ?? own.at(-1);
  return own.findLast(({ line }) => offset >= line.start) ?? own[0];
}

/** How far along its line a place lies, in the body's plane. */
export function alongLine(placed: PlacedLine, offset: number, measure: TextMeasurer, atNext = false): number {
  const { pieces } = placed.line;
  const holding = pieces.find(each => offset >= each.start && offset < each.end);
  const before = pieces.findLast(each => offset === each.end);
  const piece = atNext ? (holding ?? before) : (before ?? holding);
  if (!piece) return edgeOf(placed, 'start');
  if (!holding && atNext) return edgeOf(placed, 'end');
  const distance = distanceTo(piece, offset, measure);
  return placed.x + piece.x + (piece.rtl ? piece.width - distance : distance);
}
