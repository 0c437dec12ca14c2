// The text of a drawn shape as scene primitives: set into the shape's text box, anchored and turned with it.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { gradientPaint } from '#painting/shapes/fill-paint.ts';
import type { ShapePlane } from '#painting/shapes/shape-frame.ts';
import { type TextPiece, type WrappedLine, wrapRuns } from '#painting/text/wrap-runs.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTextLine, SlideTextRun } from '#pptx/deck-model/text.ts';
import type { Box, SceneFont, SceneSource, TextPrimitive, Transform } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export type TextBody = Pick<
  SlideShape,
  | 'verticalAlign'
  | 'wordWrap'
  | 'marginLeftPt'
  | 'marginTopPt'
  | 'marginRightPt'
  | 'marginBottomPt'
  | 'textDirection'
  | 'autoFitFontScale'
  | 'autoFitLineSpacingReduction'
  | 'textVerticalOverflow'
>;

export interface ShapeTextContext {
  readonly measure: TextMeasurer;
  readonly colors: ColorsBySlot;
  /** The typeface and color of text that states none. */
  readonly family: string;
  readonly color: string;
  readonly source?: SceneSource;
}

/**
 * Fields that end in `Px` are multiplied by this before use, so 96 pixels become 72 points; fields
 * that end in `Pt` are taken as they are.
 */
const pointsPerPixel = 0.75;
const usualSize = 18;
const usualTab = 72;

/** `textBox` is the part of the shape's box that its outline leaves to text, in the shape's plane. */
export function shapeText(
  paragraphs: readonly SlideTextLine[],
  body: TextBody,
  plane: ShapePlane,
  textBox: Box,
  context: ShapeTextContext,
): TextPrimitive[] {
  const turned = turnOf(body.textDirection);
  const inner = inset(textBox, body);
  // Text on a quarter turn runs along the box's height, so lines wrap at the inner height and
  // stack across the inner width.
  const room = turned ? { width: inner.height, height: inner.width } : inner;
  const blocks = paragraphs.map(paragraph => setParagraph(paragraph, room.width, body, context));
  const height = blocks.reduce((sum, block) => sum + block.height, 0);
  const free = room.height - height;
  // `free` is negative when the text is too high. Text at the bottom then starts above the box,
  // text in the middle sticks out equally at both ends, and text at the top runs out below.
  const start = body.verticalAlign === 'bottom' ? free : body.verticalAlign === 'middle' ? free / 2 : 0;
  const place = textPlace(plane, inner, turned);
  // Clips lie on the page, so only upright shapes can cut their text off.
  const isCut = body.textVerticalOverflow === 'clip' && height > room.height && !place.transform;
  const texts: TextPrimitive[] = [];
  let top = start;
  for (const block of blocks) {
    for (const text of block.texts) {
      // Three offsets add up here: the text within its block, the block within the body, and the
      // body's place on the page or around its center.
      const shown = placed({ ...text, y: text.y + top }, place, context.source);
      texts.push(isCut ? { ...shown, clip: plane.box } : shown);
    }
    top += block.height;
  }
  return texts;
}

/** How high the text is in a box of that width, insets included. */
export function textHeight(
  paragraphs: readonly SlideTextLine[],
  body: TextBody,
  width: number,
  context: ShapeTextContext,
): number {
  // With a height of 0 the inset box's height is minus the top and bottom margins, -7.2 by
  // default. Starting the sum at its negative adds the margins to the text.
  const inner = inset({ x: 0, y: 0, width, height: 0 }, body);
  const blocks = paragraphs.map(paragraph => setParagraph(paragraph, inner.width, body, context).height);
  return blocks.reduce((sum, height) => sum + height, -inner.height);
}

const inset = ({ x, y, width, height }: Box, body: TextBody): Box => {
  const {
    marginLeftPt: left = 7.2,
    marginTopPt: top = 3.6,
    marginRightPt: right = 7.2,
    marginBottomPt: bottom = 3.6,
  } = body;
  // Width stays at least 1 so that there is something to wrap in, however large the margins.
  // Height must be free to go below 0, because `textHeight` reads the margins from it.
  return { x: x + left, y: y + top, width: Math.max(1, width - left - right), height: height - top - bottom };
};

/** Quarter turns of the text within its shape. */
const turnOf = (direction: string | undefined): number =>
  direction === 'vert' || direction === 'eaVert' ? 90 : direction === 'vert270' ? -90 : 0;

/**
 * An offset for each text, and the transform they share. With a transform, the offset counts from
 * the transform's origin instead of the page's.
 */
interface TextPlace {
  readonly x: number;
  readonly y: number;
  readonly transform?: Transform;
}

/** Text turns with its shape but is never mirrored; an upside-down shape has upside-down text. */
function textPlace({ transform }: ShapePlane, inner: Box, turned: number): TextPlace {
  // Upright, unturned text needs only the inner box's corner as its offset.
  if (!transform && !turned) return inner;
  // A vertical flip counts as a half turn, which keeps the letters readable; a horizontal flip
  // adds nothing.
  const rotation = (transform?.rotation ?? 0) + ((transform?.scaleY ?? 1) < 0 ? 180 : 0);
  const center = { x: inner.x + inner.width / 2, y: inner.y + inner.height / 2 };
  // The center of the text box still follows the shape's mirroring, so text in an off-center box
  // moves to the mirrored side although its letters are not mirrored.
  const away = transform ? rotatedBy(center, transform.rotation, transform) : { x: 0, y: 0 };
  const origin = transform ? { x: transform.x + away.x, y: transform.y + away.y } : center;
  const [width, height] = turned ? [inner.height, inner.width] : [inner.width, inner.height];
  // The origin is the text box's center, so the corner lies half a size up and left of it. An
  // inner box of 100 by 40 on a quarter turn gives x -20 and y -50.
  return { x: -width / 2, y: -height / 2, transform: { ...origin, rotation: rotation + turned } };
}

/**
 * Mirrors first and then rotates; the other order would give other points. With `scaleX` -1 and 90
 * degrees, (10, 0) becomes (-10, 0) and then (0, -10).
 */
function rotatedBy(
  { x, y }: { x: number; y: number },
  degrees: number,
  { scaleX = 1, scaleY = 1 }: Transform,
): { x: number; y: number } {
  const angle = (degrees * Math.PI) / 180;
  const [across, down] = [x * scaleX, y * scaleY];
  return {
    x: across * Math.cos(angle) - down * Math.sin(angle),
    y: across * Math.sin(angle) + down * Math.cos(angle),
  };
}

const placed = (text: TextPrimitive, place: TextPlace, source: SceneSource | undefined): TextPrimitive => ({
  ...text,
  x: text.x + place.x,
  y: text.y + place.y,
  ...(place.transform && { transform: place.transform }),
  ...(source && { source }),
});

/**
 * Texts are placed from the block's own top, and the height includes the space before and after,
 * so blocks can be stacked by adding heights.
 */
interface Block {
  readonly texts: readonly TextPrimitive[];
  readonly height: number;
}

function setParagraph(
  paragraph: SlideTextLine,
  width: number,
  body: TextBody,
  context: ShapeTextContext,
): Block {
  const scale = body.autoFitFontScale ?? 1;
  const left = (paragraph.marginLeftPx ?? 0) * pointsPerPixel;
  const right = width - (paragraph.marginRightPx ?? 0) * pointsPerPixel;
  // A hanging indent is negative: a margin of 36 pixels and an indent of -36 give 27 - 27 = 0.
  // Anything further left is held at the edge.
  const first = Math.max(0, left + (paragraph.indentPx ?? 0) * pointsPerPixel);
  const bullet = bulletOf(paragraph, scale, context);
  // An empty paragraph gets one empty run with the paragraph's own formatting. That gives its line
  // a font to take a height from, and makes `runs[0]` below exist.
  const runs = (paragraph.runs.length ? paragraph.runs : [{ ...paragraph, text: '' }]).map(run =>
    pieceOf(run, scale, context),
  );
  const step = (paragraph.defaultTabSizePx ?? usualTab / pointsPerPixel) * pointsPerPixel;
  const stops = (paragraph.tabStops ?? []).map(stop => stop.positionPx * pointsPerPixel);
  // Takes the first listed stop more than 0.1 beyond `x`, then multiples of the default step. The
  // small tolerances keep a tab at a stop from staying there: at 72 with a step of 72 it goes on
  // to 144.
  const tab = (x: number) => stops.find(stop => stop > x + 0.1) ?? (Math.floor(x / step + 0.01) + 1) * step;
  // Text after a bullet starts at the left margin, or right behind the bullet if that reaches
  // further. With the bullet at 0 and the margin at 27, a bullet 6 wide gives 27 and one 30 wide
  // gives 30.
  const begin = bullet ? Math.max(left, first + context.measure.measure(bullet.text, bullet.font)) : first;
  const wrapAt = body.wordWrap === false ? Number.POSITIVE_INFINITY : right;
  const lines = wrapRuns(runs, wrapAt, { first: begin, others: left, tab }, context.measure);
  const size = runs[0]!.font.size;
  // Points win over a percentage, which counts from a line of 1.2 times the first run's size: 20
  // percent at size 18 is 4.32.
  const space = (points: number | undefined, percent: number | undefined) =>
    points ?? ((percent ?? 0) / 100) * size * 1.2;
  let top = space(paragraph.spaceBeforePt, paragraph.spaceBeforePct);
  const texts: TextPrimitive[] = [];
  for (const [index, line] of lines.entries()) {
    const { height, baseline } = lineHeight(line, paragraph, body);
    const shift = shiftOf(paragraph, line, right, wrapAt);
    // The bullet stands on the first line's baseline and takes that line's shift, so it stays
    // beside centered or right-aligned text.
    if (index === 0 && bullet) texts.push({ kind: 'text', x: first + shift, y: top + baseline, ...bullet });
    for (const { text, font, x, width: layoutWidth, raise = 0 } of line.pieces) {
      // Blank pieces paint nothing unless underlined. Their line still adds its height below.
      if (!text.trim() && !font.underline) continue;
      const direction = paragraph.rtl ? ({ direction: 'rtl' } as const) : {};
      texts.push({
        kind: 'text',
        x: x + shift,
        y: top + baseline - raise,
        text,
        font,
        layoutWidth,
        ...direction,
      });
    }
    top += height;
  }
  return { texts, height: top + space(paragraph.spaceAfterPt, paragraph.spaceAfterPct) };
}

/** Space between lines grows and shrinks above the text. */
function lineHeight(
  line: WrappedLine,
  paragraph: SlideTextLine,
  body: TextBody,
): { height: number; baseline: number } {
  const natural = line.ascent + line.descent;
  if (paragraph.lineSpacingPt !== undefined) {
    const height = paragraph.lineSpacingPt;
    // The whole difference goes above the baseline, leaving the descent as it was: ascent 15 and
    // descent 5 set to a height of 30 put the baseline at 25.
    return { height, baseline: line.ascent + (height - natural) };
  }
  // The reduction is a fraction taken off in percentage points: 90 percent with a reduction of 0.2
  // leaves 70. Spacing given in points returned earlier and is not reduced.
  const percent = (paragraph.lineSpacingPct ?? 100) - 100 * (body.autoFitLineSpacingReduction ?? 0);
  const height = (natural * Math.max(0, percent)) / 100;
  return { height, baseline: line.ascent + (height - natural) };
}

function shiftOf(paragraph: SlideTextLine, line: WrappedLine, right: number, wrapAt: number): number {
  const align = paragraph.align ?? (paragraph.rtl ? 'right' : 'left');
  const free = right - line.width;
  // Text that doesn't wrap may be wider than its shape; it then reaches out on the sides that its alignment leaves.
  if (free < 0 && Number.isFinite(wrapAt)) return 0;
  // For unwrapped text `free` may be negative: a line of 140 against a right edge of 100 shifts by
  // -20 when centered and by -40 when right-aligned.
  return align === 'center' ? free / 2 : align === 'right' ? free : 0;
}

function bulletOf(
  paragraph: SlideTextLine,
  scale: number,
  context: ShapeTextContext,
): { text: string; font: SceneFont } | undefined {
  const text = paragraph.bulletNumberText ?? paragraph.bulletChar;
  // A paragraph without text shows no bullet, though it keeps its height.
  if (!text || !paragraph.text) return undefined;
  const { font } = pieceOf({ ...(paragraph.runs[0] ?? paragraph), text }, scale, context);
  const { underline: _, strike: __, ...plain } = font;
  // A size in points is used unscaled, while a percentage follows the first run's size after
  // autofit scaling.
  const size = paragraph.bulletSizePt ?? (font.size * (paragraph.bulletSizePct ?? 100)) / 100;
  const color = resolveColorText(paragraph.bulletColor, context.colors) ?? font.color;
  return {
    text,
    font: { ...plain, size, color, ...(paragraph.bulletFont && { family: paragraph.bulletFont }) },
  };
}

/** A run's characters with the font that paints them. */
function pieceOf(run: SlideTextRun, scale: number, context: ShapeTextContext): TextPiece {
  const font = sceneFont(run, scale, context);
  const text = run.allCaps ? run.text.toUpperCase() : run.text;
  if (!run.baseline) return { text, font };
  // Raised and lowered text shrinks to two thirds, but its offset counts from the full size: a
  // baseline of 30 at size 18 gives size 12 raised by 5.4. A negative baseline lowers the text.
  return { text, font: { ...font, size: font.size * (2 / 3) }, raise: (run.baseline / 100) * font.size };
}

export function sceneFont(
  run: SlideTextRun,
  scale: number,
  { colors, family, color }: ShapeTextContext,
): SceneFont {
  const shown = (text: string | undefined) => resolveColorText(text, colors);
  const { textGradientFill: gradient, textShadow: shadow, textEffects: effects } = run;
  const fallbacks = [run.eastAsianFontName, run.complexScriptFontName].filter(name => name !== undefined);
  // Properties that are unset are left out rather than set to undefined or false. Colors that
  // can't be resolved fall back to the context's color, or to black for shadow and glow.
  return {
    family: run.fontName ?? family,
    ...(fallbacks.length && { fallbackFamilies: fallbacks }),
    size: (run.fontSize ?? usualSize) * scale,
    color: shown(run.color) ?? color,
    ...(run.bold && { bold: true }),
    ...(run.italic && { italic: true }),
    ...(run.underline && { underline: run.underlineStyle ?? true }),
    ...(run.underlineColor && { underlineColor: shown(run.underlineColor) ?? color }),
    ...(run.strikethrough && { strike: true }),
    ...(run.doubleStrikethrough && { doubleStrike: true }),
    ...(run.letterSpacing && { letterSpacing: run.letterSpacing }),
    ...(run.textNoFill && { noFill: true }),
    ...(gradient && { gradientFill: gradientPaint({ type: 'gradient', ...gradient }, shown) }),
    ...(run.textOutlineColor && {
      textOutline: { width: run.textOutlineWidthPt ?? 0.75, color: shown(run.textOutlineColor) ?? color },
    }),
    ...(shadow && {
      shadow: {
        kind: 'outer' as const,
        color: shown(shadow.color) ?? '#000000',
        opacity: shadow.opacity,
        distance: shadow.distPt,
        blurRadius: shadow.blurPt,
        direction: shadow.dirDeg,
        scaleX: shadow.scaleX,
        scaleY: shadow.scaleY,
        skewX: shadow.skewXDeg,
        skewY: shadow.skewYDeg,
        alignment: shadow.alignment,
      },
    }),
    ...(effects?.glow && {
      glow: {
        radius: effects.glow.radiusPt,
        color: shown(effects.glow.color) ?? '#000000',
        opacity: effects.glow.opacity ?? 1,
      },
    }),
  };
}
