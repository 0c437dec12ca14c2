// The coordinates inside groups: which box on the slide is which box among a group's members.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** A group's place and size where it stands, and the coordinates that its members count in. All lengths are EMU. */
export interface GroupTransform {
  readonly offX: number;
  readonly offY: number;
  readonly extCx: number;
  readonly extCy: number;
  readonly chOffX: number;
  readonly chOffY: number;
  readonly chExtCx: number;
  readonly chExtCy: number;
  /** Degrees, clockwise. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

/** A place and size in EMU before any turn. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly cx: number;
  readonly cy: number;
}

export interface Orientation {
  /** Degrees from 0 up to 360. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

/** A box with the way that it is turned. */
export type PlacedBox = Box & Orientation;

const integer = (node: LosslessNode | undefined, name: string) => {
  const text = attribute(node, name)?.trim() ?? '';
  return /^[+-]?\d+$/.test(text) ? Number(text) : Number.NaN;
};

/** Whether an attribute is switched on. */
export function isOn(node: LosslessNode | undefined, name: string): boolean {
  return ['1', 'true'].includes(attribute(node, name)?.trim() ?? '');
}

/** The way that an `xfrm` turns its shape. */
export function orientationOf(transform: LosslessNode | undefined): Orientation {
  const rotation = (integer(transform, 'rot') || 0) / 60_000;
  return {
    rotation: normalAngle(rotation),
    flipH: isOn(transform, 'flipH'),
    flipV: isOn(transform, 'flipV'),
  };
}

/** The box that an `xfrm` states; nothing when one of its four numbers is missing. */
export function boxOf(transform: LosslessNode | undefined): Box | undefined {
  const [off, ext] = [first(transform, 'off'), first(transform, 'ext')];
  const box = { x: integer(off, 'x'), y: integer(off, 'y'), cx: integer(ext, 'cx'), cy: integer(ext, 'cy') };
  return Object.values(box).some(Number.isNaN) ? undefined : box;
}

/** The coordinates of a group's members; nothing when its `xfrm` doesn't state them whole. */
export function groupTransformOf(group: LosslessNode): GroupTransform | undefined {
  const transform = first(first(group, 'grpSpPr'), 'xfrm');
  const box = boxOf(transform);
  const [off, ext] = [first(transform, 'chOff'), first(transform, 'chExt')];
  const inner = {
    chOffX: integer(off, 'x'),
    chOffY: integer(off, 'y'),
    chExtCx: integer(ext, 'cx'),
    chExtCy: integer(ext, 'cy'),
  };
  if (box === undefined || Object.values(inner).some(Number.isNaN)) return undefined;
  return {
    offX: box.x,
    offY: box.y,
    extCx: box.cx,
    extCy: box.cy,
    ...inner,
    ...orientationOf(transform),
  };
}

/** The same angle from 0 up to 360. */
export function normalAngle(degrees: number): number {
  return ((degrees % 360) + 360) % 360;
}

/** Whether a turn lays a box on its side, so that it is stretched along the other axis. */
function isOnSide(degrees: number): boolean {
  return Math.round(degrees / 90) % 2 !== 0;
}

/** The box on the slide of a shape inside groups, which come outermost first. */
export function outOfGroups(box: PlacedBox, groups: readonly GroupTransform[]): PlacedBox {
  return groups.reduceRight(outOfGroup, box);
}

/** The opposite of `outOfGroups`: the box that a member must have to stand at a place of the slide. */
export function intoGroups(box: PlacedBox, groups: readonly GroupTransform[]): PlacedBox {
  return groups.reduce(intoGroup, box);
}

function outOfGroup(box: PlacedBox, group: GroupTransform): PlacedBox {
  const scale = scaleOf(group);
  if (scale === undefined) return box;
  const [centerX, centerY] = [group.offX + group.extCx / 2, group.offY + group.extCy / 2];
  const across = (box.x + box.cx / 2 - group.chOffX) * scale.x - group.extCx / 2;
  const down = (box.y + box.cy / 2 - group.chOffY) * scale.y - group.extCy / 2;
  const [x, y] = turned(group.flipH ? -across : across, group.flipV ? -down : down, group.rotation);
  const side = isOnSide(box.rotation);
  const cx = box.cx * (side ? scale.y : scale.x);
  const cy = box.cy * (side ? scale.x : scale.y);
  const isMirrored = group.flipH !== group.flipV;
  return {
    x: centerX + x - cx / 2,
    y: centerY + y - cy / 2,
    cx,
    cy,
    rotation: normalAngle((isMirrored ? -box.rotation : box.rotation) + group.rotation),
    flipH: box.flipH !== group.flipH,
    flipV: box.flipV !== group.flipV,
  };
}

function intoGroup(box: PlacedBox, group: GroupTransform): PlacedBox {
  const scale = scaleOf(group);
  if (scale === undefined) return box;
  const [centerX, centerY] = [group.offX + group.extCx / 2, group.offY + group.extCy / 2];
  const [across, down] = turned(box.x + box.cx / 2 - centerX, box.y + box.cy / 2 - centerY, -group.rotation);
  const isMirrored = group.flipH !== group.flipV;
  const left = normalAngle(box.rotation - group.rotation);
  const rotation = normalAngle(isMirrored ? -left : left);
  const side = isOnSide(rotation);
  const cx = box.cx / (side ? scale.y : scale.x);
  const cy = box.cy / (side ? scale.x : scale.y);
  return {
    x: ((group.flipH ? -across : across) + group.extCx / 2) / scale.x + group.chOffX - cx / 2,
    y: ((group.flipV ? -down : down) + group.extCy / 2) / scale.y + group.chOffY - cy / 2,
    cx,
    cy,
    rotation,
    flipH: box.flipH !== group.flipH,
    flipV: box.flipV !== group.flipV,
  };
}

/** A group without any size leaves its members where they say. */
function scaleOf(group: GroupTransform): { readonly x: number; readonly y: number } | undefined {
  if (group.chExtCx <= 0 || group.chExtCy <= 0 || group.extCx <= 0 || group.extCy <= 0) return undefined;
  return { x: group.extCx / group.chExtCx, y: group.extCy / group.chExtCy };
}

function turned(x: number, y: number, degrees: number): readonly [number, number] {
  if (degrees === 0) return [x, y];
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
}
