// Slides as they look in gray, or in black and white: on paper and in the views that show that beforehand. Each shape may
// say how it wants to be shown there.

import { hexOf } from '#drawing/colors/color-spaces.ts';
import { relativeLuminance } from '#drawing/colors/luminance.ts';
import type { Rgba } from '#drawing/colors/transforms.ts';
import type { BlackWhiteMode } from '#pptx/deck-model/black-white.ts';
import type { ImagePrimitive, Primitive } from '#types/scene.ts';
import { repainted, repaintedFields } from './repainted.ts';
import type { DrawnShape, DrawnSlide } from './slide-stage.ts';

export type SlideColors = 'color' | 'gray' | 'blackWhite';

/** How light a color becomes, from 0 for black to 1 for white. */
type Shade = (light: number) => number;

interface Shades {
  readonly fill: Shade;
  readonly line: Shade;
  readonly text: Shade;
}

const own: Shade = light => light;
const black: Shade = () => 0;
const white: Shade = () => 1;
const same = (shade: Shade): Shades => ({ fill: shade, line: shade, text: shade });

const modes: Readonly<Record<Exclude<BlackWhiteMode, 'auto' | 'hidden'>, Shades>> = {
  clr: same(own),
  gray: same(own),
  ltGray: same(light => 0.5 + light / 2),
  invGray: same(light => 1 - light),
  grayWhite: { fill: white, line: own, text: own },
  blackGray: { fill: own, line: black, text: black },
  blackWhite: { fill: white, line: black, text: black },
  black: same(black),
  white: same(white),
};

/** The background becomes white paper. */
export function withColors(slide: DrawnSlide, colors: SlideColors): DrawnSlide {
  if (colors === 'color') return slide;
  const shapes = slide.shapes.flatMap(drawn => {
    const mode = drawn.shape.blackWhiteMode ?? 'auto';
    if (mode === 'hidden') return [];
    const shades = mode === 'auto' ? usualShades(drawn, colors) : modes[mode];
    return [{ ...drawn, primitives: drawn.primitives.map(each => shaded(each, shades)) }];
  });
  return { ...slide, background: [], shapes };
}

/** Text that lies on the paper itself is black, whatever ground it had. */
function usualShades({ primitives }: DrawnShape, colors: SlideColors): Shades {
  if (colors === 'blackWhite') return modes.blackWhite;
  return { ...modes.gray, text: primitives.some(isFilled) ? own : black };
}

const isFilled = (each: Primitive): boolean =>
  each.kind === 'image' ||
  ((each.kind === 'path' || each.kind === 'rect') &&
    [each.fill, each.pattern, each.kind === 'path' && each.gradient].some(Boolean));

function shaded(primitive: Primitive, shades: Shades): Primitive {
  if (primitive.kind === 'image') return shadedPicture(primitive, shades);
  if (primitive.kind === 'text') return { ...primitive, font: repainted(primitive.font, toned(shades.text)) };
  if (primitive.kind === 'line')
    return { ...primitive, color: repainted(primitive.color, toned(shades.line)) };
  return {
    ...primitive,
    ...repaintedFields(primitive, ['fill', 'gradient', 'pattern', 'innerShadow'], toned(shades.fill)),
    ...repaintedFields(primitive, ['stroke', 'strokeGradient'], toned(shades.line)),
  };
}

/** Pictures keep their shades of gray; those that are to be black or white alone become so. */
function shadedPicture(primitive: ImagePrimitive, { fill }: Shades): ImagePrimitive {
  const { cast, innerShadow, letters } = primitive;
  const { duotone } = primitive.filters ?? {};
  // One that has two colors of its own keeps how light these are.
  const [dark, light] = duotone ? [duotone.color1, duotone.color2] : ['#000000', '#ffffff'];
  const ends = [dark, light].map(color => repainted(color, toned(fill === white ? own : fill)));
  const isPlain = ends[0] === '#000000' && ends[1] === '#ffffff';
  return {
    ...primitive,
    filters: {
      ...primitive.filters,
      grayscale: true,
      ...(!isPlain && { duotone: { color1: ends[0]!, color2: ends[1]! } }),
    },
    ...(cast && { cast: repainted(cast, toned(fill)) }),
    ...(innerShadow && { innerShadow: repainted(innerShadow, toned(fill)) }),
    ...(letters && { letters: { ...letters, font: repainted(letters.font, toned(fill)) } }),
  };
}

const toned =
  (shade: Shade) =>
  ({ rgb, alpha }: Rgba): Rgba => {
    // As bright as the eye has it, written the way screens count.
    const light = Math.min(1, Math.max(0, shade(relativeLuminance(hexOf(rgb)) ** (1 / 2.2))));
    return { rgb: [light, light, light], alpha };
  };
