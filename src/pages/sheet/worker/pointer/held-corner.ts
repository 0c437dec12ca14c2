// Corners of cells that the pointer pulls.
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import type { Position } from '#xlsx/model/address.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

/** Answers the cell to which the pointer has pulled the corner. */
export type HeldCorner = (at: Point, window: GridWindow) => Position;

/**
 * The last corner of the cells in the box, held at a point near it. That point may lie in the next row or column, which
 * nobody means before the pointer has moved there.
 */
export function heldCorner(held: Point, { x, y, width, height }: Box, mirrored: boolean): HeldCorner {
  const inside = { x: mirrored ? x + 1 : x + width - 1, y: y + height - 1 };
  return (at, window) => window.cellNear(at.x - held.x + inside.x, at.y - held.y + inside.y);
}
