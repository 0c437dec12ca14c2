// What lies behind the shapes of a slide.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText, Fill } from '#drawing/model/paint.ts';
import { type ShapeContext, shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import type { Primitive } from '#types/scene.ts';

const paper = '#ffffff';

/** The background over the whole page; paper shows where it is left out or shines through. */
export function backgroundPrimitives(
  fill: Fill | undefined,
  page: { readonly width: number; readonly height: number },
  context: ShapeContext,
): Primitive[] {
  const box = { x: 0, y: 0, ...page };
  return [{ kind: 'rect', ...box, fill: paper }, ...(fill ? shapePrimitives({ fill }, box, context) : [])];
}

/** One color that stands for the background: texts that name no color are set to be read on it. */
export function backgroundColor(fill: Fill | undefined, colors: ColorsBySlot): ColorText {
  const middle = fill?.gradientStops?.[Math.floor(fill.gradientStops.length / 2)]?.color;
  return resolveColorText(fill?.color ?? middle ?? fill?.patternBackground, colors) ?? paper;
}
