// Where objects stand after they were aligned, distributed, turned or mirrored together.
import type { Box } from '#types/scene.ts';
import { boundsOf, type FrameMove, type Moves, unionOf } from './frames.ts';
import type { ObjectFrame } from './object-frame.ts';

/** What arranging asks of an object. */
export interface PlacedObject {
  readonly id: string;
  readonly frame: ObjectFrame;
  /** One that `follows` goes where others lead it, such as a line between two shapes. */
  readonly locks?: { readonly move?: boolean; readonly follows?: boolean };
}

export type Side = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom';

/** Lines that hold on to objects follow these; on their own, they are arranged as all others. */
function leading(objects: readonly PlacedObject[]): readonly PlacedObject[] {
  const free = objects.filter(({ locks }) => !locks?.move);
  const leaders = free.filter(({ locks }) => !locks?.follows);
  return leaders.length > 0 ? leaders : free;
}

function moved(distances: readonly (readonly [PlacedObject, x: number, y: number])[]): Moves {
  const moves = distances
    .filter(([, x, y]) => x !== 0 || y !== 0)
    .map(([{ id, frame }, x, y]): [string, FrameMove] => [
      id,
      { from: frame, to: { ...frame, x: frame.x + x, y: frame.y + y } },
    ]);
  return new Map(moves);
}

/** Where a side lies within a length: at its beginning, in the middle, at its end. */
const across: Readonly<Partial<Record<Side, number>>> = { left: 0, center: 0.5, right: 1 };
const down: Readonly<Partial<Record<Side, number>>> = { top: 0, middle: 0.5, bottom: 1 };

/** A single object is aligned to the room, several to the box around them unless `toRoom` says otherwise. */
export function aligned(objects: readonly PlacedObject[], side: Side, room: Box, toRoom: boolean): Moves {
  const leaders = leading(objects);
  if (leaders.length === 0) return new Map();
  const boxes = leaders.map(({ frame }) => boundsOf(frame));
  const around = leaders.length === 1 || toRoom ? room : unionOf(boxes);
  const [shareX, shareY] = [across[side], down[side]];
  return moved(
    leaders.map((object, index) => {
      const box = boxes[index]!;
      const x = shareX === undefined ? 0 : around.x + shareX * (around.width - box.width) - box.x;
      const y = shareY === undefined ? 0 : around.y + shareY * (around.height - box.height) - box.y;
      return [object, x, y];
    }),
  );
}

/** The same gap between all neighbors; up to two objects share the room. */
export function distributed(
  objects: readonly PlacedObject[],
  along: 'x' | 'y',
  room: Box,
  toRoom: boolean,
): Moves {
  const size = along === 'x' ? 'width' : 'height';
  const placed = leading(objects)
    .map(object => ({ object, box: boundsOf(object.frame) }))
    .sort((one, other) => one.box[along] - other.box[along]);
  if (placed.length === 0) return new Map();
  const isInRoom = placed.length < 3 || toRoom;
  const around = isInRoom ? room : unionOf(placed.map(({ box }) => box));
  const filled = placed.reduce((sum, { box }) => sum + box[size], 0);
  const gap = (around[size] - filled) / (isInRoom ? placed.length + 1 : placed.length - 1);
  let at = around[along] + (isInRoom ? gap : 0);
  return moved(
    placed.map(({ object, box }) => {
      const by = at - box[along];
      at += box[size] + gap;
      return along === 'x' ? [object, by, 0] : [object, 0, by];
    }),
  );
}

/** Every object gets the frame that `change` makes of its own. */
export const reframed = (
  objects: readonly PlacedObject[],
  change: (frame: ObjectFrame) => ObjectFrame,
): Moves => new Map(objects.map(({ id, frame }) => [id, { from: frame, to: change(frame) }]));

export const turnedBy = (degrees: number) => (frame: ObjectFrame) => ({
  ...frame,
  rotation: (frame.rotation + degrees + 360) % 360,
});

/** A turned object is mirrored as it is seen, not in itself. */
export const mirrored = (along: 'x' | 'y') => (frame: ObjectFrame) => ({
  ...frame,
  ...(along === 'x' ? { flippedX: true } : { flippedY: true }),
  rotation: (360 - frame.rotation) % 360,
});
