// Between the characters of a line and the points on it.
import type { PlacedLine } from '#docx/layout/page.ts';
import type { LayoutRun } from '#docx/layout/text/layout-run.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { paragraphLength } from '#docx/model/paragraph.ts';
import type { LinePiece } from '#lines/text-line.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';

type Piece = LinePiece<LayoutRun>;

export interface OffsetRange {
  readonly from: number;
  readonly to: number;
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

/**
 * How far from the column's left edge the caret stands in front of the character at an offset of this line, or, if it
 * `isBehind`, right behind the one before. Those lie apart where the text changes its direction.
 */
export function offsetX(placed: PlacedLine, offset: number, measure: WordMeasurer, isBehind = false): number {
  const { line } = placed;
  let x: number | undefined;
  for (const [at, piece] of line.runs.entries()) {
    const range = pieceOffsets(piece);
    if (!range) {
      x ??= piece.x + piece.width;
      if (!piece.rtl) x = piece.x + piece.width;
      continue;
    }
    if (offset < range.from) break;
    const before = offset >= range.to ? piece.width : widthBefore(piece, offset - range.from, measure);
    x = piece.rtl ? piece.x + piece.width - before : piece.x + before;
    if (offset < range.to) return x;
    // Of an equation, only the first piece counts as its character.
    const { equation, offset: own } = line.runs[at + 1]?.run ?? {};
    const goesOn = equation !== undefined && own === undefined;
    if (isBehind && offset === range.to && range.to > range.from && !goesOn) return x;
  }
  return (
    (!isBehind && offset >= lineOffsets(placed).to ? mixedEdges(placed)?.end : x) ?? x ?? emptyLineX(placed)
  );
}

/** Where a line with text of both directions begins and ends for who reads it; nothing for other lines. */
function mixedEdges({
  line,
  paragraph,
}: PlacedLine): { readonly start: number; readonly end: number } | undefined {
  const pieces = line.runs.filter(pieceOffsets);
  const words = pieces.filter(({ text }) => text.trim() !== '');
  if (new Set(words.map(({ rtl = false }) => rtl)).size < 2) return undefined;
  const left = Math.min(...pieces.map(({ x }) => x));
  const right = Math.max(...pieces.map(({ x, width }) => x + width));
  return paragraph.style.bidi ? { start: right, end: left } : { start: left, end: right };
}

function emptyLineX({ line, paragraph, width }: PlacedLine): number {
  return paragraph.style.bidi ? Math.min(width, line.x + line.width) : line.x;
}

function widthBefore({ run, text, width, rtl }: Piece, count: number, measure: WordMeasurer): number {
  if (count <= 0) return 0;
  if (run.counts !== undefined || run.advance !== undefined || text === '\t') return 0;
  const own = measure.measure(text, run.font);
  // Arabic letters are much wider where no other one follows, so that those behind the place tell more.
  const before = rtl
    ? own - measure.measure(text.slice(count), run.font)
    : measure.measure(text.slice(0, count), run.font);
  // Blanks of filled lines are wider than their font has them.
  return before * (own > 0 ? width / own : 1);
}

export interface PlaceOnLine {
  readonly offset: number;
  /** Its caret stands behind the letter before, away from the next one, which is read in the other direction. */
  readonly isBehind?: true;
}

/** The place whose caret stands nearest to a point, given from the column's left edge. */
export function placeAtX(placed: PlacedLine, x: number, measure: WordMeasurer): PlaceOnLine {
  const { from, to } = lineOffsets(placed);
  const edges = mixedEdges(placed);
  if (edges) {
    const isBefore = edges.start < edges.end ? x < edges.start : x > edges.start;
    const isBeyond = edges.start < edges.end ? x > edges.end : x < edges.end;
    if (isBefore || isBeyond) return { offset: isBefore ? from : to };
  }
  let nearest: PlaceOnLine = { offset: from };
  let distance = Number.POSITIVE_INFINITY;
  const pieces = placed.line.runs.filter(pieceOffsets);
  const around = pieces.filter(piece => x >= piece.x && x <= piece.x + piece.width && piece.width > 0);
  for (const piece of around.length > 0 ? around : pieces) {
    const range = pieceOffsets(piece)!;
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
    for (const offset of offsets.slice(Math.max(0, low - 1), low + 1)) {
      const away = Math.abs(widthAt(offset) - along);
      if (offset > to || away >= distance) continue;
      distance = away;
      const isBehind = edges && offset === range.to && offset > range.from;
      nearest = { offset, ...(isBehind && { isBehind }) };
    }
  }
  return nearest;
}

/** Where a caret may stand in a piece: between its characters, or at the ends of what counts as one. */
function restingPlaces({ run, text }: Piece, { from, to }: OffsetRange): readonly number[] {
  if (run.counts !== undefined || run.advance !== undefined) return [from, to];
  let offset = from;
  return [from, ...graphemeSegments(text).map(character => (offset += character.length))];
}
