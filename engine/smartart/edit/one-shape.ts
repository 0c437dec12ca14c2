// What somebody sets on one shape of a diagram: its look, and how it stands beside the place that the layout gives it.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { walkLayout } from '#smartart/definition/walk.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { neighborsMoveAside } from '#smartart/placement/neighbors.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { Draft } from './draft.ts';
import { diagramParts } from './stored-diagram.ts';

/** In any unit, before it is turned. */
export interface ShapeFrame {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** In degrees. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

export const frameOfBox = ({ x: left, y: top, width, height }: Box): ShapeFrame => ({
  left,
  top,
  width,
  height,
  rotation: 0,
  flipH: false,
  flipV: false,
});

/** `place` is the id that the shape has in the drawing; `look` changes the properties of a shape. */
export function changeDiagramShape(
  draft: Draft,
  place: string,
  look: (shape: LosslessNode) => void,
  frames?: readonly [before: ShapeFrame, after: ShapeFrame],
): void {
  const point = walk(draft.root, 'pt').find(each => attribute(each, 'modelId') === place);
  const set = first(point, 'prSet');
  if (!point || !set || attribute(point, 'type') !== 'pres')
    throw new UserFacingError(tr('This shape of the diagram can’t be changed alone.'));
  const properties = first(point, 'spPr') ?? addedProperties(point, set);
  const shape = create('p:sp', {}, [properties]);
  look(shape);
  point.children = point.children.map(each => (each === properties ? first(shape, 'spPr')! : each));
  if (frames) writeShares(set, frames, movesNeighbors(draft, place));
}

function movesNeighbors({ diagram }: Draft, place: string): boolean {
  const parts = diagramParts(diagram);
  const model = parts && readModel(parts.data);
  const shapes = model && walkLayout(parts.layout, model);
  return shapes !== undefined && neighborsMoveAside(shapes, place);
}

function addedProperties(point: LosslessNode, set: LosslessNode): LosslessNode {
  const made = create('dgm:spPr');
  opened(point).children.splice(point.children.indexOf(set) + 1, 0, made);
  return made;
}

/** Files keep sizes and moves as shares of what the layout gives, in thousandths of a percent. */
const whole = 100_000;

/** Where the neighbors of a larger shape move aside, its own place is not for the pulled edge to say. */
function writeShares(
  set: LosslessNode,
  [before, after]: readonly [before: ShapeFrame, after: ShapeFrame],
  isGivenRoom: boolean,
): void {
  const stored = (name: string, usual: number) => Number(attribute(set, name) ?? usual) || usual;
  const write = (name: string, value: number) => setAttribute(set, name, String(Math.round(value)));
  const sides = [
    ['X', 'width', 'left'],
    ['Y', 'height', 'top'],
  ] as const;
  for (const [axis, size, start] of sides) {
    const scale = stored(`custScale${axis}`, whole);
    const isResized = after[size] !== before[size] && before[size] > 0;
    if (isResized) write(`custScale${axis}`, (scale * after[size]) / before[size]);
    if (isResized && isGivenRoom) continue;
    const moved = after[start] + after[size] / 2 - before[start] - before[size] / 2;
    const own = (before[size] * whole) / scale;
    if (Math.abs(moved) > own / 10_000)
      write(`custLinFact${axis}`, stored(`custLinFact${axis}`, 0) + (moved / own) * whole);
  }
  if (after.rotation !== before.rotation)
    write('custAng', (stored('custAng', 0) + (after.rotation - before.rotation) * 60_000) % (360 * 60_000));
  if (after.flipH !== before.flipH) write('custFlipHor', after.flipH ? 1 : 0);
  if (after.flipV !== before.flipV) write('custFlipVert', after.flipV ? 1 : 0);
}
