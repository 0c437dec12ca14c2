// Moves, resizes, turns and mirrors a shape.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { removeChildren, setChild } from '#drawing/write/children.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import type { SizeAndTurn } from '#shapes/format/object-format.ts';
import { emuPerPoint } from '#types/units.ts';
import type { ShapePlace } from './edit-shape.ts';
import { boxOf, intoGroups, orientationOf, outOfGroups, type PlacedBox } from './group-transform.ts';

/** A shape's new place on the slide; what is missing stays. Angles are degrees, clockwise. */
export interface GeometryChange {
  readonly left?: number;
  readonly top?: number;
  readonly width?: number;
  readonly height?: number;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

export const geometryKeys = ['left', 'top', 'width', 'height', 'rotation', 'flipH', 'flipV'] as const;

/** A change with the sizes that it states in points counted as the operation counts lengths. */
export function withUnitSizes<Change extends GeometryChange & SizeAndTurn>(
  change: Change,
  unit: LengthUnit | undefined,
): Change {
  const { widthPt, heightPt } = change;
  if (widthPt === undefined && heightPt === undefined) return change;
  const unitsPerPoint = emuPerPoint / toEmu(1, unit);
  return {
    ...change,
    ...(widthPt !== undefined && { width: widthPt * unitsPerPoint }),
    ...(heightPt !== undefined && { height: heightPt * unitsPerPoint }),
  };
}

/** Half a pixel on a screen at four times its size: a place that comes back from there is still the same place. */
const tolerance = 1;

/** The element that holds a shape's place; a group's and a frame's stand elsewhere than others. */
export function transformOf(shape: LosslessNode): LosslessNode | undefined {
  const name = localName(shape);
  if (name === 'graphicFrame') return first(shape, 'xfrm');
  return first(first(shape, name === 'grpSp' ? 'grpSpPr' : 'spPr'), 'xfrm');
}

/**
 * Gives a shape another place on the slide, also inside groups. `inherited` is the box of one that has taken its
 * place from the layout so far. Fails when it has no place and the change doesn't give it a whole one.
 */
export function writeGeometry(
  shape: LosslessNode,
  change: GeometryChange,
  unit: LengthUnit | undefined,
  { groups }: ShapePlace,
  inherited?: PlacedBox,
): void {
  if (geometryKeys.every(key => change[key] === undefined)) return;
  const transform = transformOf(shape);
  const stored = boxOf(transform);
  const local = stored && { ...stored, ...orientationOf(transform) };
  const before = local ? outOfGroups(local, groups) : inherited;
  const emu = (value: number | undefined, old: number | undefined, name: string) => {
    const next = value === undefined ? old : toEmu(value, unit);
    if (next === undefined) throw new Error(`A shape without a place of its own needs its ${name}`);
    return old !== undefined && Math.abs(next - old) <= tolerance ? old : next;
  };
  const next: PlacedBox = {
    x: emu(change.left, before?.x, 'left'),
    y: emu(change.top, before?.y, 'top'),
    cx: Math.max(0, emu(change.width, before?.cx, 'width')),
    cy: Math.max(0, emu(change.height, before?.cy, 'height')),
    rotation: change.rotation ?? before?.rotation ?? 0,
    flipH: change.flipH ?? before?.flipH ?? false,
    flipV: change.flipV ?? before?.flipV ?? false,
  };
  if (before !== undefined && local !== undefined && isSame(before, next)) return;
  writeBox(shape, intoGroups(next, groups));
}

function isSame(one: PlacedBox, other: PlacedBox): boolean {
  return (Object.keys(one) as (keyof PlacedBox)[]).every(key => one[key] === other[key]);
}

/** Writes a box in the coordinates that the shape's `xfrm` counts in. */
export function writeBox(shape: LosslessNode, box: PlacedBox): void {
  const name = localName(shape);
  const isFrame = name === 'graphicFrame';
  const holder = isFrame ? shape : first(shape, name === 'grpSp' ? 'grpSpPr' : 'spPr');
  if (holder === undefined) throw new Error('The shape has no properties to hold its place');
  let transform = transformOf(shape);
  if (transform === undefined) setChild(holder, (transform = create(isFrame ? 'p:xfrm' : 'a:xfrm')));
  const values = Object.entries(box).filter(([, value]) => typeof value === 'number');
  if (values.some(([, value]) => !Number.isFinite(value))) throw new Error('A place must be finite');
  const [x, y, cx, cy] = [box.x, box.y, box.cx, box.cy].map(Math.round);
  const keepsInner = name === 'grpSp' && first(transform, 'chExt') === undefined;
  setNumbers(transform, 'a:off', { x: x!, y: y! });
  setNumbers(transform, 'a:ext', { cx: cx!, cy: cy! });
  if (keepsInner) {
    setNumbers(transform, 'a:chOff', { x: x!, y: y! });
    setNumbers(transform, 'a:chExt', { cx: cx!, cy: cy! });
  }
  const turn = Math.round(box.rotation * 60_000) % 21_600_000;
  setFlag(transform, 'rot', turn === 0 ? undefined : String(turn));
  setFlag(transform, 'flipH', box.flipH ? '1' : undefined);
  setFlag(transform, 'flipV', box.flipV ? '1' : undefined);
}

function setNumbers(transform: LosslessNode, name: string, values: Readonly<Record<string, number>>): void {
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

/** Has a placeholder stand where its layout puts it. */
export function inheritGeometry(shape: LosslessNode): void {
  const properties = first(shape, 'spPr');
  if (properties !== undefined) removeChildren(properties, 'xfrm');
}
