// What the effects of a shape do to its text. A shape that shows nothing itself hands them to its letters; text in a
// shape that is seen is mirrored together with it.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { fontGlow, fontShadow } from '#drawing/effects/font-effects.ts';
import type { Effects } from '#drawing/model/effects.ts';
import { transformAffine } from '#painting/scene/affine.ts';
import { planeOf, type ShapeFrame } from '#painting/scene/shape-frame.ts';
import { mirroredText, reflectionPaint, reflectShapeText } from '#painting/shapes/shape-effects.ts';
import { textBlock } from '#painting/text/text-block.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';

/** The shape as it is drawn with its text, back to front; both stand on the slide already. */
export function withText(
  drawn: readonly Primitive[],
  text: readonly Primitive[],
  shape: SlideShape,
  frame: ShapeFrame,
  context: ShapeBuildContext,
): readonly Primitive[] {
  if (drawn.length > 0) return [...reflectShapeText(drawn, text), ...text];
  const { shadow, glow, reflection } = shape;
  const lit = shadow || glow ? text.map(lettersWith(shape, context)) : text;
  if (!reflection) return lit;
  const { transform } = planeOf(frame);
  const plane = transformAffine(transform);
  const box = textBlock(lit, plane);
  if (!box) return lit;
  const mirror = reflectionPaint(reflection, { box, ...(transform && { transform }) });
  return [...mirroredText(lit, mirror, plane), ...lit];
}

/** Gives letters what is thrown around them. Runs that have effects of their own keep them. */
export function lettersWith(
  { shadow, glow }: Pick<Effects, 'shadow' | 'glow'>,
  { colors }: ShapeBuildContext,
) {
  const shown = (color: string | undefined) => resolveColorText(color, colors);
  const effects = {
    ...(shadow && { shadow: fontShadow(shadow, shown) }),
    ...(glow && { glow: fontGlow(glow, shown) }),
  };
  const fonts = new Map<SceneFont, SceneFont>();
  return (item: Primitive): Primitive => {
    if (item.kind !== 'text') return item;
    const font = fonts.get(item.font) ?? { ...effects, ...item.font };
    fonts.set(item.font, font);
    return { ...item, font };
  };
}
