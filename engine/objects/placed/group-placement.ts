// Where a group's members stand: groups may be scaled, turned and mirrored, and lie in each other.
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

export interface DrawingTransform extends ShapeFrame {
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
  /** Of a group: the space in which its members are placed. */
  readonly childSpace?: Box;
}

function boxOf(transform: XmlNode, offset: string, extent: string): Box | undefined {
  const [off, ext] = [child(transform, offset), child(transform, extent)];
  const sides = [numberAttr(off, 'x'), numberAttr(off, 'y'), numberAttr(ext, 'cx'), numberAttr(ext, 'cy')];
  if (sides.some(side => side === undefined)) return undefined;
  const [x, y, width, height] = sides.map(side => side! / emuPerPoint) as [number, number, number, number];
  return { x, y, width, height };
}

/** An `xfrm` in points; nothing without a place and a size. */
export function readDrawingTransform(transform: XmlNode | undefined): DrawingTransform | undefined {
  const box = transform && boxOf(transform, 'off', 'ext');
  if (!transform || !box) return undefined;
  const childSpace = boxOf(transform, 'chOff', 'chExt');
  const rotation = Number(attrIfAny(transform, 'rot') ?? 0) / 60_000;
  return {
    ...box,
    rotation: Number.isFinite(rotation) ? rotation : 0,
    flipH: booleanAttr(transform, 'flipH') ?? false,
    flipV: booleanAttr(transform, 'flipV') ?? false,
    ...(childSpace && { childSpace }),
  };
}

/** From a group's own space to its box. A space without a size isn't scaled. */
function groupChildMap(frame: Box, space: Box = frame): (box: Box) => Box {
  const factor = (outer: number, inner: number) => (inner > 0 && Number.isFinite(inner) ? outer / inner : 1);
  const [across, down] = [factor(frame.width, space.width), factor(frame.height, space.height)];
  return box => ({
    x: frame.x + (box.x - space.x) * across,
    y: frame.y + (box.y - space.y) * down,
    width: box.width * across,
    height: box.height * down,
  });
}

const isWholeTurn = (degrees: number) => degrees % 360 === 0;

/** Whether a turn lays a box on its side, so that its width runs down the page. */
const liesOnSide = (degrees: number) => {
  const turn = ((degrees % 180) + 180) % 180;
  return turn >= 45 && turn < 135;
};

/**
 * A member under its groups, the outermost first, in the drawing's coordinates. `frame` stands in for the
 * outermost group's own box.
 */
export function composeGroupPlacement(
  groups: readonly DrawingTransform[],
  own: DrawingTransform,
  frame?: Box,
): DrawingTransform {
  let box: Box = own;
  let onSide = liesOnSide(own.rotation);
  for (let level = groups.length - 1; level >= 0; level--) {
    const group = groups[level]!;
    const place = level === 0 && frame ? frame : group;
    box = turnedWith(group, place, mapped(group, place, box, onSide));
    if (liesOnSide(group.rotation)) onSide = !onSide;
  }
  let [rotation, flipH, flipV] = [0, false, false];
  for (const each of [...groups, own]) {
    rotation += flipH !== flipV ? -each.rotation : each.rotation;
    flipH = flipH !== each.flipH;
    flipV = flipV !== each.flipV;
  }
  return {
    x: box.x,
    y: box.y,
    width: box.width,
    height: box.height,
    rotation: ((rotation % 360) + 360) % 360,
    flipH,
    flipV,
  };
}

/** A member that lies on its side is stretched down the page by what stretches its width. */
function mapped(group: DrawingTransform, place: Box, box: Box, onSide: boolean): Box {
  const map = groupChildMap(place, group.childSpace ?? group);
  const plain = map(box);
  if (!onSide) return plain;
  const { width: across, height: down } = map({ x: 0, y: 0, width: 1, height: 1 });
  const [width, height] = [box.width * down, box.height * across];
  return {
    x: plain.x + (plain.width - width) / 2,
    y: plain.y + (plain.height - height) / 2,
    width,
    height,
  };
}

function turnedWith(group: DrawingTransform, place: Box, box: Box): Box {
  if (isWholeTurn(group.rotation) && !group.flipH && !group.flipV) return box;
  const middle = [place.x + place.width / 2, place.y + place.height / 2] as const;
  const across = (box.x + box.width / 2 - middle[0]) * (group.flipH ? -1 : 1);
  const down = (box.y + box.height / 2 - middle[1]) * (group.flipV ? -1 : 1);
  const angle = (group.rotation * Math.PI) / 180;
  const x = middle[0] + across * Math.cos(angle) - down * Math.sin(angle);
  const y = middle[1] + across * Math.sin(angle) + down * Math.cos(angle);
  return { ...box, x: x - box.width / 2, y: y - box.height / 2 };
}
