// Draws bent text: letters on a curve are turned, those between two curves bend with the room.
import { affineTransform } from '#painting/scene/affine.ts';
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import type { PlacedLine, TextBend } from '#text/model/text-layout.ts';
import { widthOf } from '#text/paragraphs/atoms.ts';
import { slideMeasurer } from '#text/paragraphs/slide-measurer.ts';
import type { SceneFont, TextPrimitive, Transform } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

interface Letter {
  readonly text: string;
  readonly font: SceneFont;
  readonly raise: number;
  /** In the body's plane. */
  readonly x: number;
  readonly baseline: number;
  readonly width: number;
  /** Colors and pictures run over the whole stretch of text. */
  readonly fillSpan?: TextPrimitive['fillSpan'];
}

export function bentLetters(placed: PlacedLine, bend: TextBend, measure: TextMeasurer): TextPrimitive[] {
  const end = bend.endOf?.(placed);
  return lettersOf(placed, slideMeasurer(measure)).flatMap(letter => {
    if (end === undefined) return slicesOf(letter, placed, bend);
    return letter.x + letter.width > end + 1e-3 ? [] : turned(letter, placed, bend);
  });
}

function lettersOf({ line, x: left, y }: PlacedLine, measure: TextMeasurer): readonly Letter[] {
  return line.pieces.flatMap(piece => {
    const { span, text } = piece;
    const { font, raise = 0, picture } = span;
    // Letters that join would fall apart; their word is bent as a whole.
    const parts = isSimpleScript(text) ? graphemeSegments(text) : [text];
    const hasLine = font.underline !== undefined || font.strike === true;
    let x = left + piece.x;
    return parts.flatMap(part => {
      const width = parts.length === 1 ? piece.width : widthOf(part, span, measure);
      const fillSpan = (font.gradientFill ?? picture) && { offset: left + piece.x - x, width: piece.width };
      const letter = { text: part, font, raise, x, baseline: y + line.baseline, width };
      x += width;
      if (width <= 0 || (part.trim() === '' && !hasLine)) return [];
      return [fillSpan ? { ...letter, fillSpan } : letter];
    });
  });
}

/** As it is, along the line between the places where it begins and ends. */
function turned(letter: Letter, placed: PlacedLine, bend: TextBend): TextPrimitive[] {
  const { x, baseline, width } = letter;
  const [from, to] = [bend.at(placed, x, baseline), bend.at(placed, x + width, baseline)];
  const above = bend.at(placed, x, baseline - 1);
  const scale = Math.hypot(above[0] - from[0], above[1] - from[1]);
  const rotation = (Math.atan2(to[1] - from[1], to[0] - from[0]) * 180) / Math.PI;
  return [letterText(letter, [0, 0], { x: from[0], y: from[1], rotation, scaleX: scale, scaleY: scale })];
}

/** How far a letter may lie from where its form has it, in points; and into how many slices it may be cut for that. */
const unseen = 0.15;
const counts = [1, 2, 3, 4, 6, 8, 12, 16, 24, 32];

/** Each slice is drawn as a straight map has it, which comes close to the bend. */
function slicesOf(letter: Letter, placed: PlacedLine, bend: TextBend): TextPrimitive[] {
  const { x, width } = letter;
  const isClose = (count: number) =>
    Array.from({ length: count }, (_, index) => x + (index * width) / count).every(
      from => errorOf(letter, placed, bend, from, width / count) <= unseen,
    );
  const count = counts.find(isClose) ?? counts.at(-1)!;
  return Array.from({ length: count }, (_, index) => index).flatMap(index => {
    const [from, to] = [index / count, (index + 1) / count];
    const map = straightMap(letter, placed, bend, x + from * width, width / count);
    const transform = affineTransform(map);
    if (!transform) return [];
    const middle = ((from + to) / 2) * width;
    const text = letterText(letter, [-middle, halfHeight(letter)], transform);
    if (count === 1) return [text];
    // Above and below the middle, light would show between slices that fan out.
    const gap = errorOf(letter, placed, bend, x + from * width, width / count) / (transform.scaleX ?? 1);
    return [{ ...text, slice: { from, to: to === 1 ? 1 : Math.min(0.999, to + (3 * gap) / width) } }];
  });
}

/** From a line through the middle of capitals, where neighboring slices meet. */
const halfHeight = ({ font }: Letter): number => font.size * 0.35;

type Map = readonly [number, number, number, number, number, number];

function straightMap(letter: Letter, placed: PlacedLine, bend: TextBend, x: number, width: number): Map {
  const half = halfHeight(letter);
  const y = letter.baseline - half;
  const [left, right] = [bend.at(placed, x, y), bend.at(placed, x + width, y)];
  const center = x + width / 2;
  const [top, foot] = [bend.at(placed, center, y - half), bend.at(placed, center, y + half)];
  return [
    (right[0] - left[0]) / width,
    (right[1] - left[1]) / width,
    (foot[0] - top[0]) / (2 * half),
    (foot[1] - top[1]) / (2 * half),
    (left[0] + right[0]) / 2,
    (left[1] + right[1]) / 2,
  ];
}

/** The largest distance between the bend and its straight map, at the corners and between them. */
function errorOf(letter: Letter, placed: PlacedLine, bend: TextBend, x: number, width: number): number {
  const [a, b, c, d, e, f] = straightMap(letter, placed, bend, x, width);
  const half = halfHeight(letter);
  const y = letter.baseline - half;
  let most = 0;
  for (const across of [-width / 2, 0, width / 2]) {
    for (const down of [-half, half]) {
      const [shownX, shownY] = bend.at(placed, x + width / 2 + across, y + down);
      most = Math.max(
        most,
        Math.hypot(a * across + c * down + e - shownX, b * across + d * down + f - shownY),
      );
    }
  }
  return most;
}

const letterText = (
  { text, font, raise, width, fillSpan }: Letter,
  [x, y]: readonly [number, number],
  transform: Transform,
): TextPrimitive => ({
  kind: 'text',
  x,
  y: y - raise,
  text,
  font: withSteadyShadow(font, transform),
  layoutWidth: width,
  ...(fillSpan && { fillSpan }),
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
