// The light on a flat face that is turned in space.
import { unit } from '#drawing/colors/color-spaces.ts';
import { cssColor, parseCssColor } from '#drawing/colors/color-text.ts';
import { edgeLight, materialOf } from '#drawing/effects/light-rigs.ts';
import type { ThreeD } from '#drawing/model/effects.ts';
import type { GradientPaint, Primitive } from '#types/scene.ts';
import { type Camera, towardsViewer } from './camera.ts';

/** How much white a face would take on that is seen from its side; programs add 0.083 in isometric views. */
const mostShine = 0.195;

/** What is painted on the face, in the light of the scene: the more it turns from the viewer, the more it shines. */
export function litFace(face: readonly Primitive[], camera: Camera, threeD: ThreeD): readonly Primitive[] {
  const [, , facing] = towardsViewer(camera, camera.width / 2, camera.height / 2, 0);
  const material = materialOf(threeD);
  const shine = mostShine * (edgeLight(threeD).glare ?? 1) * (1 - Math.abs(facing));
  const isLit = !camera.isFaceOn && !material.isDull;
  return isLit ? face.map(item => lighter(item, shine)) : face;
}

function lighter(item: Primitive, by: number): Primitive {
  if (item.kind !== 'path') return item;
  const { fill, stroke, gradient, strokeGradient } = item;
  const color = (text: string) => {
    const parsed = parseCssColor(text);
    if (!parsed) return text;
    const [red, green, blue] = parsed.rgb;
    return cssColor({ ...parsed, rgb: [unit(red + by), unit(green + by), unit(blue + by)] });
  };
  const stops = (paint: GradientPaint) => ({
    ...paint,
    stops: paint.stops.map(stop => ({ ...stop, color: color(stop.color) })),
  });
  return {
    ...item,
    ...(fill && { fill: color(fill) }),
    ...(stroke && { stroke: color(stroke) }),
    ...(gradient && { gradient: stops(gradient) }),
    ...(strokeGradient && { strokeGradient: stops(strokeGradient) }),
  };
}
