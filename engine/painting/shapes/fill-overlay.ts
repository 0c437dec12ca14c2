// A second fill over everything that a shape shows, mixed with it.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { FillOverlay } from '#drawing/model/effects.ts';
import type { PathPrimitive, Primitive } from '#types/scene.ts';
import { pathFill } from './fill-paint.ts';

interface Mixing {
  readonly blend?: NonNullable<PathPrimitive['blend']>;
  /** Leaves the overlay as it is where the shape itself lets light through. */
  readonly ground?: string;
}

const mixings: Readonly<Record<FillOverlay['blend'], Mixing>> = {
  over: {},
  mult: { blend: 'multiply', ground: '#ffffff' },
  darken: { blend: 'darken', ground: '#ffffff' },
  screen: { blend: 'screen', ground: '#000000' },
  lighten: { blend: 'lighten', ground: '#000000' },
};

/** `outlines` are the parts of the shape that are filled. */
export function withFillOverlay(
  painted: readonly Primitive[],
  outlines: readonly PathPrimitive[],
  { blend: kind, fill }: FillOverlay,
  colors: ColorsBySlot,
): readonly Primitive[] {
  const { blend, ground } = mixings[kind];
  const paint = { ...pathFill(fill, 'norm', colors), ...(blend && { blend }) };
  return [
    ...(ground ? outlines.map(outline => ({ ...outline, fill: ground })) : []),
    ...painted,
    ...outlines.map(outline => ({ ...outline, ...paint })),
  ];
}
