// Reads and writes the element that places a drawn object, turns and mirrors it.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { normalAngle, type Orientation, type PlacedBox } from './group-transform.ts';

const groupNames: readonly string[] = ['grpSp', 'wgp'];

/** The element that holds a shape's place; a group's and a frame's stand elsewhere than others. */
export function transformOf(shape: LosslessNode): LosslessNode | undefined {
  const name = localName(shape);
  if (name === 'graphicFrame') return first(shape, 'xfrm');
  return first(first(shape, groupNames.includes(name) ? 'grpSpPr' : 'spPr'), 'xfrm');
}

/** Whether a shape has a place of its own: one that only turns it has its layout's. */
export const isPlaced = (shape: LosslessNode): boolean => first(transformOf(shape), 'off') !== undefined;

/** Writes a box in the coordinates that the shape's `xfrm` counts in. */
export function writeBox(shape: LosslessNode, box: PlacedBox): void {
  const name = localName(shape);
  const isFrame = name === 'graphicFrame';
  const isGroup = groupNames.includes(name);
  const holder = isFrame ? shape : first(shape, isGroup ? 'grpSpPr' : 'spPr');
  if (holder === undefined) throw new Error('The shape has no properties to hold its place');
  let transform = transformOf(shape);
  if (transform === undefined)
    setChild(holder, (transform = create(isFrame ? sameNamespace(shape, 'xfrm') : 'a:xfrm')));
  const values = Object.entries(box).filter(([, value]) => typeof value === 'number');
  if (values.some(([, value]) => !Number.isFinite(value))) throw new Error('A place must be finite');
  const [x, y, cx, cy] = [box.x, box.y, box.cx, box.cy].map(Math.round);
  const keepsInner = isGroup && first(transform, 'chExt') === undefined;
  setNumbers(transform, 'a:off', { x: x!, y: y! });
  setNumbers(transform, 'a:ext', { cx: cx!, cy: cy! });
  if (keepsInner) {
    setNumbers(transform, 'a:chOff', { x: x!, y: y! });
    setNumbers(transform, 'a:chExt', { cx: cx!, cy: cy! });
  }
  writeOrientation(transform, box);
}

/** Turns and mirrors what an `xfrm` places; what isn't named stays. */
export function writeOrientation(
  transform: LosslessNode,
  { rotation, flipH, flipV }: Partial<Orientation>,
): void {
  if (rotation !== undefined) {
    const turn = Math.round(normalAngle(rotation) * 60_000) % 21_600_000;
    setFlag(transform, 'rot', turn === 0 ? undefined : String(turn));
  }
  if (flipH !== undefined) setFlag(transform, 'flipH', flipH ? '1' : undefined);
  if (flipV !== undefined) setFlag(transform, 'flipV', flipV ? '1' : undefined);
}

/** Writes a pair of numbers of an `xfrm`, such as `a:off`. */
export function setNumbers(
  transform: LosslessNode,
  name: string,
  values: Readonly<Record<string, number>>,
): void {
  const found = first(transform, name.slice(2));
  if (found === undefined) {
    setChild(transform, create(name, values));
    return;
  }
  for (const [key, value] of Object.entries(values)) setAttribute(found, key, String(value));
}

function setFlag(node: LosslessNode, name: string, value: string | undefined): void {
  if (value === undefined) removeAttribute(node, name);
  else setAttribute(node, name, value);
}
