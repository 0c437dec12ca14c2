// Drawings whose colors or letters an effect changes.
import { hslOf, type Rgb, rgbOf, unit } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import type { Rgba } from '#drawing/colors/transforms.ts';
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import { placedOnPage } from '#painting/scene/place-primitive.ts';
import type { ColorChange } from '#pptx/deck-model/animations.ts';
import type { Box, Primitive, SceneFont, TextPrimitive } from '#types/scene.ts';
import { repaintedFields } from '#viewer/stage/repainted.ts';

/** A color on its way, from 0 to 1, or another look of the letters; `size` is a multiple of their own. */
export type Repaint =
  | (Pick<ColorChange, 'of' | 'from' | 'to' | 'by'> & { readonly share: number })
  | {
      readonly of: 'letters';
      readonly font?: Partial<Pick<SceneFont, 'bold' | 'italic' | 'underline' | 'family'>>;
      readonly size?: number;
    };

/** `theme` holds what the names of colors stand for. */
export const repaintedDrawing = (
  primitives: readonly Primitive[],
  repaints: readonly Repaint[],
  theme: ColorsBySlot,
): readonly Primitive[] =>
  repaints.reduce((drawn, repaint) => {
    // Each repaint works on what the ones before it have left.
    if (repaint.of === 'letters') return relettered(drawn, repaint);
    // A change of the whole `color` spares the letters where something is filled, as they would
    // vanish in a fill of the same color. Without a fill they take it.
    const isOnFill = repaint.of === 'color' && drawn.some(isFilled);
    return drawn.map(each => (isOnFill && each.kind === 'text' ? each : withRepaint(each, repaint, theme)));
  }, primitives);

const isFilled = (item: Primitive) =>
  (item.kind === 'path' || item.kind === 'rect') &&
  [item.fill, item.pattern, item.kind === 'path' && item.gradient].some(Boolean);

type ColorRepaint = Exclude<Repaint, { of: 'letters' }>;

/** Larger letters stay around the middle of their text. */
function relettered(
  drawn: readonly Primitive[],
  { font, size = 1 }: Extract<Repaint, { of: 'letters' }>,
): readonly Primitive[] {
  // Without any text the middle comes out as NaN, which does no harm: the items are then all
  // returned as they are.
  const boxes = drawn.filter(item => item.kind === 'text').map(boxOf);
  const middle = (from: readonly number[], to: readonly number[]) =>
    (Math.min(...from) + Math.max(...to)) / 2;
  const x = middle(
    boxes.map(box => box.x),
    boxes.map(box => box.x + box.width),
  );
  const y = middle(
    boxes.map(box => box.y),
    boxes.map(box => box.y + box.height),
  );
  return drawn.map(item => {
    if (item.kind !== 'text') return item;
    // Only the given fields of the font replace its own.
    const lettered = { ...item, font: { ...item.font, ...font } };
    // Growing from the origin would push the text away, so it is moved back. With a middle at 100
    // and a size of 1.5 the shift is -50, and 100 × 1.5 - 50 is 100 again.
    return size === 1 ? lettered : placedOnPage(lettered, size, x * (1 - size), y * (1 - size));
  });
}

function boxOf({ x, y, font, layoutWidth = 0, transform }: TextPrimitive): Box {
  // `y` is the baseline, so the box reaches up from it by the size of the font. Without a
  // `layoutWidth` it has no width, and the text counts with its start alone.
  const own = { x, y: y - font.size, width: layoutWidth, height: font.size };
  return mapBox(transformAffine(transform), own);
}

/** The fields that hold the colors of paths and boxes. */
const fills = ['fill', 'gradient', 'pattern'];
const lines = ['stroke', 'strokeGradient'];
/**
 * Paths and boxes have nothing that `textColor` could change, hence the empty list.
 */
const fields = { fillColor: fills, lineColor: lines, textColor: [], color: [...fills, ...lines] };

function withRepaint(item: Primitive, repaint: ColorRepaint, theme: ColorsBySlot): Primitive {
  const paint = (color: Rgba) => repaintedColor(color, repaint, theme);
  if (item.kind === 'image') return item;
  // A line keeps its color in `color`, not in `stroke`, so the lists of fields don't fit it.
  if (item.kind === 'line')
    return repaint.of === 'lineColor' || repaint.of === 'color'
      ? { ...item, ...repaintedFields(item, ['color'], paint) }
      : item;
  if (item.kind !== 'text') return { ...item, ...repaintedFields(item, fields[repaint.of], paint) };
  if (repaint.of !== 'textColor' && repaint.of !== 'color') return item;
  // The colors of letters are in their font, which is copied so that the given primitive stays
  // unchanged.
  const own = repaintedFields(item.font, ['color', 'underlineColor', 'gradientFill', 'patternFill'], paint);
  return { ...item, font: { ...item.font, ...own } };
}

/** What shines through goes on to do so. */
function repaintedColor(
  { rgb, alpha }: Rgba,
  { from, to, by, share }: ColorRepaint,
  theme: ColorsBySlot,
): Rgba {
  // A change by an amount starts from the color that is there; `from` and `to` don't count then.
  if (by) {
    const isHue = by.space === 'hsl';
    const [one, two, three] = isHue ? hslOf(rgb) : rgb;
    const [first, second, third] = by.values.map(each => each * share) as [number, number, number];
    // Hue goes round in a circle and is added as it is, while the other parts pass through `unit`.
    // Blue at 240 with half of 120 gives 300, which is magenta.
    const sum: Rgb = [isHue ? one + first : unit(one + first), unit(two + second), unit(three + third)];
    return { rgb: isHue ? rgbOf(sum) : sum, alpha };
  }
  // A color that is missing or can't be read stands for the item's own, so without `from` the way
  // begins at what is drawn.
  const named = (color: string | undefined) =>
    parseCssColor(resolveColorText(color, theme) ?? '')?.rgb ?? rgb;
  const [start, end] = [named(from), named(to)];
  // From 0 to 1 with a share of 0.5 this gives 0.5; a share of 0 gives the start, 1 the end.
  const between = (index: 0 | 1 | 2) => start[index] + (end[index] - start[index]) * share;
  return { rgb: [between(0), between(1), between(2)], alpha };
}
