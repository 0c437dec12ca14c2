// Where a read shape stands.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { normalAngle, type PlacedBox } from '#shapes/place/group-transform.ts';
import { emuPerPoint } from '#types/units.ts';

/** In EMU. */
export function boxOfView({ left, top, width, height, rotation = 0, flipH, flipV }: SlideShape): PlacedBox {
  // Rounded because EMU are whole numbers: 72 points give 914400.
  const emu = (points: number) => Math.round(points * emuPerPoint);
  // A shape that names no rotation counts as 0, and a flip that isn't set becomes false.
  return {
    x: emu(left),
    y: emu(top),
    cx: emu(width),
    cy: emu(height),
    rotation: normalAngle(rotation),
    flipH: flipH === true,
    flipV: flipV === true,
  };
}
