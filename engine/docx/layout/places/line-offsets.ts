// Between the characters of a line and the points on it.
import type { PlacedLine } from '#docx/layout/page.ts';
import type { LayoutRun } from '#docx/layout/text/layout-run.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { LinePiece } from '#lines/text-line.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';

type Piece = LinePiece<LayoutRun>;

export interface OffsetRange {
  readonly from: number;
  readonly to: number;
}

/** The length of a paragraph's text, as offsets count it. */
export function paragraphLength({ runs }: WordParagraph): number {
  const last = runs.findLast(run => !run.numberingMarker && !run.numberingMarkerTab);
  return last ? (last.source.offset ?? 0) + last.text.length : 0;
}

/** The offsets of a piece; nothing for list labels. */
export function pieceOffsets({ run, start, text }: Piece): OffsetRange | undefined {
  const { offset, counts } = run;
  if (offset === undefined) return undefined;
  return counts === undefined
    ? { from: offset + start, to: offset + start + text.length }
    : { from: offset, to: offset + counts };
}

/** From the line's first character to behind its last one; a break at its end isn't part of it. */
export function lineOffsets({ line, paragraph }: PlacedLine): OffsetRange {
  const ranges = line.runs.map(pieceOffsets).filter(range => range !== undefined);
  if (ranges.length === 0) {
    const end = paragraphLength(paragraph);
    return { from: end, to: end };
  }
  const from = ranges[0]!.from;
  const to = ranges.at(-1)!.to;
  return { from, to: line.manualBreak ? Math.max(from, to - 1) : to };
}

/** How far from the column's left edge the caret stands in front of the character at an offset of this line. */
export function offsetX(placed: PlacedLine, offset: number, measure: WordMeasurer): number {
  const { line } = placed;
  let x: number | undefined;
  for (const piece of line.runs) {
    const range = pieceOffsets(piece);
    if (!range) {
      x ??= piece.x + piece.width;
      if (!piece.rtl) x = piece.x + piece.width;
      continue;
    }
    if (offset < range.from) break;
    const before = offset >= range.to ? piece.width : widthBefore(piece, offset - range.from, measure);
    x = piece.rtl ? piece.x + piece.width - before : piece.x + before;
    if (offset < range.to) break;
  }
  return x ?? emptyLineX(placed);
}

function emptyLineX({ line, paragraph, width }: PlacedLine): number {
  return paragraph.style.bidi ? Math.min(width, line.x + line.width) : line.x;
}

function widthBefore({ run, text, width }: Piece, count: number, measure: WordMeasurer): number {
  if (count <= 0) return 0;
  if (run.counts !== undefined || run.advance !== undefined || text === '\t') return 0;
  const own = measure.measure(text, run.font);
  // Blanks of filled lines are wider than their font has them.
  return measure.measure(text.slice(0, count), run.font) * (own > 0 ? width / own : 1);
}

/** The offset whose caret stands nearest to a point, given from the column's left edge. */
export function offsetAt(placed: PlacedLine, x: number, measure: WordMeasurer): number {
  const { from, to } = lineOffsets(placed);
  let nearest = from;
  let distance = Number.POSITIVE_INFINITY;
  const consider = (offset: number, away: number) => {
    if (offset > to || away >= distance) return;
    distance = away;
    nearest = offset;
  };
  for (const piece of placed.line.runs) {
    const range = pieceOffsets(piece);
    if (!range) continue;
    const widthAt = (offset: number) =>
      offset >= range.to ? piece.width : widthBefore(piece, offset - range.from, measure);
    const along = piece.rtl ? piece.x + piece.width - x : x - piece.x;
    const offsets = restingPlaces(piece, range);
    // The text in front of a place grows with it: only those beside the point have to be measured.
    let [low, high] = [0, offsets.length - 1];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (widthAt(offsets[middle]!) < along) low = middle + 1;
      else high = middle;
    }
    for (const offset of offsets.slice(Math.max(0, low - 1), low + 1))
      consider(offset, Math.abs(widthAt(offset) - along));
  }
  return nearest;
}

/** Where a caret may stand in a piece: between its characters, or at the ends of what counts as one. */
function restingPlaces({ run, text }: Piece, { from, to }: OffsetRange): readonly number[] {
  if (run.counts !== undefined || run.advance !== undefined) return [from, to];
  let offset = from;
  return [from, ...graphemeSegments(text).map(character => (offset += character.length))];
}
