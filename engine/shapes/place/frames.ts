// Frames of objects: the boxes around them, and where they come to stand when the frame around them changes.
import type { Box } from '#types/scene.ts';
import { type ObjectFrame, turned } from './object-frame.ts';

/** How everything within one frame comes to lie in another. */
export interface FrameMove {
  readonly from: ObjectFrame;
  /** Mirrored where it was pulled over its opposite side. */
  readonly to: ObjectFrame;
}

/** By the ids of the objects. */
export type Moves = ReadonlyMap<string, FrameMove>;

/** The upright box around a turned frame. */
export function boundsOf({ x, y, width, height, rotation }: ObjectFrame): Box {
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}

export function unionOf(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

/** The frame around several; a single one keeps its own turn. */
export function commonFrame(frames: readonly ObjectFrame[]): ObjectFrame | undefined {
  if (frames.length <= 1) return frames[0];
  return { ...unionOf(frames.map(boundsOf)), rotation: 0 };
}

/** The frame of a group that is turned so far, around what it holds; objects on their side take up their height across. */
export function frameAround(frames: readonly ObjectFrame[], rotation: number): ObjectFrame {
  const upright = frames.map(frame => {
    const { x, y } = turned(middleOf(frame), -rotation);
    const isOnSide = Math.round((frame.rotation - rotation) / 90) % 2 !== 0;
    const [width, height] = isOnSide ? [frame.height, frame.width] : [frame.width, frame.height];
    return { x: x - width / 2, y: y - height / 2, width, height };
  });
  const around = unionOf(upright);
  const { x, y } = turned(middleOf(around), rotation);
  return { ...around, x: x - around.width / 2, y: y - around.height / 2, rotation };
}

const middleOf = ({ x, y, width, height }: Box) => ({ x: x + width / 2, y: y + height / 2 });

/** Where an object stands that goes with the frame around it; mirrored where it is mirrored by that. */
export function carriedFrame(own: ObjectFrame, { from, to }: FrameMove): ObjectFrame {
  const scaleX = from.width ? to.width / from.width : 1;
  const scaleY = from.height ? to.height / from.height : 1;
  const [old, next, middle] = [middleOf(from), middleOf(to), middleOf(own)];
  const upright = turned({ x: middle.x - old.x, y: middle.y - old.y }, -from.rotation);
  const away = turned(
    {
      x: upright.x * scaleX * (to.flippedX ? -1 : 1),
      y: upright.y * scaleY * (to.flippedY ? -1 : 1),
    },
    to.rotation,
  );
  const isMirrored = Boolean(to.flippedX) !== Boolean(to.flippedY);
  const ownTurn = own.rotation - from.rotation;
  // An object on its side grows in the other direction.
  const isSideways = Math.abs((((ownTurn % 180) + 180) % 180) - 90) < 45;
  const width = own.width * (isSideways ? scaleY : scaleX);
  const height = own.height * (isSideways ? scaleX : scaleY);
  return {
    x: next.x + away.x - width / 2,
    y: next.y + away.y - height / 2,
    width,
    height,
    rotation: (to.rotation + (isMirrored ? -ownTurn : ownTurn) + 720) % 360,
    ...(to.flippedX && { flippedX: true }),
    ...(to.flippedY && { flippedY: true }),
  };
}

interface GroupedObject {
  readonly id: string;
  readonly kind: string;
  /** The group that it is a member of. */
  readonly group?: string;
}

/**
 * What shows something of its own: members in the place of their groups. A group whose members nobody lists, as on a sheet,
 * hands on to them what it gets.
 */
export function paintedObjects<Each extends GroupedObject>(
  all: readonly Each[],
  chosen: readonly Each[],
): readonly Each[] {
  return chosen.flatMap(object => {
    if (object.kind === 'frame') return [];
    const members = object.kind === 'group' ? all.filter(each => each.group === object.id) : [];
    return members.length > 0 ? paintedObjects(all, members) : [object];
  });
}
