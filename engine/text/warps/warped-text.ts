// Text that follows a curve or is bent between two of them, letter by letter.

import type { TextAlign } from '#drawing/model/text.ts';
import { affineTransform } from '#painting/scene/affine.ts';
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { TextContext } from '#text/model/text-context.ts';
import type { LinePiece, PlacedLine } from '#text/model/text-layout.ts';
import { widthOf } from '#text/paragraphs/atoms.ts';
import { slideMeasurer } from '#text/paragraphs/slide-measurer.ts';
import type { Box, SceneFont, TextPrimitive, Transform } from '#types/scene.ts';
import { type Curve, curveLength, pointAt } from './curves.ts';
import { textWarpEnvelope, type WarpEnvelope } from './envelopes.ts';
import { followsPath, textWarpRowPaths } from './row-paths.ts';

interface Glyph {
  readonly text: string;
  readonly font: SceneFont;
  readonly raise: number;
  /** From where its line begins. */
  readonly x: number;
  readonly width: number;
}

/** Nothing for a body whose text isn't warped, or by a warp that nobody knows. */
export function warpedText(
  body: TextBody,
  box: Box,
  context: TextContext,
): readonly TextPrimitive[] | undefined {
  const { prstTxWarp: warp, textLines } = body;
  if (!warp || !textLines) return undefined;
  const { lines } = layOutTextBody(unwrapped(textLines), { ...box, x: 0, y: 0 }, context);
  const inked = lines.filter(({ line }) => line.width > 0);
  if (inked.length === 0) return [];
  const { preset, adjustments } = warp;
  if (followsPath(preset)) {
    const rows = inked.map(({ line }) => ({ spaceBefore: 0, height: line.height }));
    const paths = textWarpRowPaths(preset, adjustments.adj, box, rows);
    return inked.flatMap((line, index) => {
      const { align = 'center' } = textLines[line.paragraph]!;
      const path = { curve: paths[index]!, align, shrinks: preset === 'textCircle' };
      return alongPath(line, path, box, context);
    });
  }
  const envelope = textWarpEnvelope(preset, adjustments, box.width, box.height);
  return envelope && betweenCurves(inked, envelope, box, context);
}

/** Warped text has no margins, and breaks only where somebody broke it. */
const unwrapped = (textLines: NonNullable<TextBody['textLines']>): TextBody => ({
  textLines: textLines.map(({ bulletChar: _, bulletNumberText: __, bulletImageData: ___, ...line }) => line),
  wordWrap: false,
  marginLeftPt: 0,
  marginTopPt: 0,
  marginRightPt: 0,
  marginBottomPt: 0,
});

function glyphsOf({ line }: PlacedLine, context: TextContext): readonly Glyph[] {
  const measure = slideMeasurer(context.measure);
  return line.pieces.flatMap(piece => {
    const { span, text } = piece;
    // Letters that join would fall apart; their word is bent as a whole.
    const parts = isSimpleScript(text) ? graphemeSegments(text) : [text];
    let x = piece.x - line.x;
    return parts.flatMap(part => {
      const width = parts.length === 1 ? piece.width : widthOf(part, span, measure);
      const glyph = { text: part, font: span.font, raise: span.raise ?? 0, x, width };
      x += width;
      return part.trim() === '' ? [] : [glyph];
    });
  });
}

interface RowPath {
  readonly curve: Curve;
  readonly align: TextAlign;
  /** Text around a whole circle shrinks until it has room. */
  readonly shrinks: boolean;
}

/** The letters stand on the path, each turned as the path runs there. What reaches beyond its end isn't shown. */
function alongPath(
  placed: PlacedLine,
  { curve, align, shrinks }: RowPath,
  { x, y }: Box,
  context: TextContext,
): TextPrimitive[] {
  const length = curveLength(curve);
  const { width } = placed.line;
  const scale = shrinks ? Math.min(1, length / width) : 1;
  const free = Math.max(0, length - width * scale);
  const start = align === 'left' ? 0 : align === 'right' ? free : free / 2;
  return glyphsOf(placed, context).flatMap(glyph => {
    const from = (start + glyph.x * scale) / length;
    const to = from + (glyph.width * scale) / length;
    if (to > 1 + 1e-6) return [];
    const [[ax, ay], [bx, by]] = [pointAt(curve, from).point, pointAt(curve, to).point];
    const rotation = (Math.atan2(by - ay, bx - ax) * 180) / Math.PI;
    return [glyphText(glyph, [0, 0], { x: x + ax, y: y + ay, rotation, scaleX: scale, scaleY: scale })];
  });
}

/** How far capitals reach above the baseline, and how far letters hang below it, in ems. */
const capitals = 0.72;
const hanging = 0.21;
const hasHanging = /[gjpqyQ,;()[\]{}]/;

/** The widest line runs from one end of the curves to the other; the whole text fills the room between them. */
function betweenCurves(
  lines: readonly PlacedLine[],
  { top, bottom }: WarpEnvelope,
  { x, y }: Box,
  context: TextContext,
): TextPrimitive[] {
  const baselineOf = ({ line, y: lineTop }: PlacedLine) => lineTop + line.baseline;
  const sizeOf = ({ line }: PlacedLine) => Math.max(...line.pieces.map(({ span }) => span.font.size));
  const [first, last] = [lines[0]!, lines.at(-1)!];
  const upper = baselineOf(first) - capitals * sizeOf(first);
  const below = last.line.pieces.some((piece: LinePiece) => hasHanging.test(piece.text)) ? hanging : 0;
  const height = baselineOf(last) + below * sizeOf(last) - upper;
  const left = Math.min(...lines.map(({ line }) => line.x));
  const width = Math.max(...lines.map(({ line }) => line.x + line.width)) - left;
  return lines.flatMap(line =>
    glyphsOf(line, context).flatMap(glyph => {
      const u = (line.line.x - left + glyph.x + glyph.width / 2) / width;
      // Letters are bent as their middle is, which keeps them apart where the room narrows.
      const middle = (glyph.font.size * capitals) / 2;
      const v = (baselineOf(line) - middle - upper) / height;
      const [above, under] = [pointAt(top, u), pointAt(bottom, u)];
      const mix = (one: number, other: number) => one * (1 - v) + other * v;
      const transform = affineTransform([
        mix(above.way[0], under.way[0]) / width,
        mix(above.way[1], under.way[1]) / width,
        (under.point[0] - above.point[0]) / height,
        (under.point[1] - above.point[1]) / height,
        x + mix(above.point[0], under.point[0]),
        y + mix(above.point[1], under.point[1]),
      ]);
      return transform ? [glyphText(glyph, [-glyph.width / 2, middle], transform)] : [];
    }),
  );
}

const glyphText = (
  { text, font, raise, width }: Glyph,
  [x, y]: readonly [number, number],
  transform: Transform,
): TextPrimitive => ({
  kind: 'text',
  x,
  y: y - raise,
  text,
  font: withSteadyShadow(font, transform),
  layoutWidth: width,
  transform,
});

/** Letters that are stretched throw their shadow as far as all others. */
function withSteadyShadow(font: SceneFont, { scaleX = 1, scaleY = 1 }: Transform): SceneFont {
  const { shadow } = font;
  if (!shadow || !scaleX || !scaleY) return font;
  const angle = (shadow.direction * Math.PI) / 180;
  const [x, y] = [Math.cos(angle) / scaleX, Math.sin(angle) / scaleY];
  const direction = (Math.atan2(y, x) * 180) / Math.PI;
  return { ...font, shadow: { ...shadow, direction, distance: shadow.distance * Math.hypot(x, y) } };
}
