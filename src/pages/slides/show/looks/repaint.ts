// Drawings whose colors or letters an effect changes.
import { hslOf, type Rgb, rgbOf, unit } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import type { Rgba } from '#drawing/colors/transforms.ts';
import type { ColorChange } from '#pptx/deck-model/animations.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';
import { repaintedFields } from '#viewer/stage/repainted.ts';

/** A color on its way, from 0 to 1, or another look of the letters. */
export type Repaint =
  | (Pick<ColorChange, 'of' | 'from' | 'to' | 'by'> & { readonly share: number })
  | { readonly of: 'letters'; readonly font: Partial<Pick<SceneFont, 'bold' | 'italic' | 'underline'>> };

/** `theme` holds what the names of colors stand for. */
export const repaintedDrawing = (
  primitives: readonly Primitive[],
  repaints: readonly Repaint[],
  theme: ColorsBySlot,
): readonly Primitive[] =>
  repaints.reduce((drawn, repaint) => {
    // An effect on `color` leaves texts alone as soon as one path or box has a fill, gradient or
    // pattern: a filled box turns and its letters stay readable as they were, while a drawing with
    // no fills has its letters turned. It looks at `drawn`, so earlier repaints in the list count.
    const isOnFill = repaint.of === 'color' && drawn.some(isFilled);
    return drawn.map(each => (isOnFill && each.kind === 'text' ? each : withRepaint(each, repaint, theme)));
  }, primitives);

const isFilled = (item: Primitive) =>
  (item.kind === 'path' || item.kind === 'rect') &&
  [item.fill, item.pattern, item.kind === 'path' && item.gradient].some(Boolean);

/** The fields that hold the colors of paths and boxes. */
const fills = ['fill', 'gradient', 'pattern'];
const lines = ['stroke', 'strokeGradient'];
/**
 * `textColor` has an empty list, so that the lookup works for paths and boxes too and changes
 * nothing on them.
 */
const fields = { fillColor: fills, lineColor: lines, textColor: [], color: [...fills, ...lines] };

/**
 * Gives back the item itself, or a shallow copy with new fields: the primitives handed in are
 * never written to, so one drawing can be repainted for frame after frame.
 */
function withRepaint(item: Primitive, repaint: Repaint, theme: ColorsBySlot): Primitive {
  if (repaint.of === 'letters')
    return item.kind === 'text' ? { ...item, font: { ...item.font, ...repaint.font } } : item;
  const paint = (color: Rgba) => repaintedColor(color, repaint, theme);
  if (item.kind === 'image') return item;
  if (item.kind === 'line')
    return repaint.of === 'lineColor' || repaint.of === 'color'
      ? { ...item, ...repaintedFields(item, ['color'], paint) }
      : item;
  if (item.kind !== 'text') return { ...item, ...repaintedFields(item, fields[repaint.of], paint) };
  if (repaint.of !== 'textColor' && repaint.of !== 'color') return item;
  const own = repaintedFields(item.font, ['color', 'underlineColor', 'gradientFill', 'patternFill'], paint);
  return { ...item, font: { ...item.font, ...own } };
}

/** What shines through goes on to do so. */
function repaintedColor(
  { rgb, alpha }: Rgba,
  { from, to, by, share }: Exclude<Repaint, { of: 'letters' }>,
  theme: ColorsBySlot,
): Rgba {
  // `by` goes before `from` and `to`. It is scaled by `share` and added to the color that is
  // there: a value of 0.2 at a share of 0.5 adds 0.1. Hue goes without `unit`, unlike the other
  // parts.
  if (by) {
    const isHue = by.space === 'hsl';
    const [one, two, three] = isHue ? hslOf(rgb) : rgb;
    const [first, second, third] = by.values.map(each => each * share) as [number, number, number];
    const sum: Rgb = [isHue ? one + first : unit(one + first), unit(two + second), unit(three + third)];
    return { rgb: isHue ? rgbOf(sum) : sum, alpha };
  }
  // Where a color is left out or can't be resolved, the item's own one stands in: with only `to`,
  // the way begins at what is drawn now.
  const named = (color: string | undefined) =>
    parseCssColor(resolveColorText(color, theme) ?? '')?.rgb ?? rgb;
  const [start, end] = [named(from), named(to)];
  // From 0.2 to 0.6, a share of 0.25 gives 0.3.
  const between = (index: 0 | 1 | 2) => start[index] + (end[index] - start[index]) * share;
  return { rgb: [between(0), between(1), between(2)], alpha };
}
