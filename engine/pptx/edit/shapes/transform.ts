// Moves, resizes, turns and mirrors a shape.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import type { SizeAndTurn } from '#shapes/format/object-format.ts';
import {
  boxOf,
  intoGroups,
  orientationOf,
  outOfGroups,
  type PlacedBox,
} from '#shapes/place/group-transform.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';
import type { ShapePlace } from './edit-shape.ts';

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
  const own = orientationOf(transform);
  const local = stored && { ...stored, ...own };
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
    rotation: change.rotation ?? before?.rotation ?? own.rotation,
    flipH: change.flipH ?? before?.flipH ?? own.flipH,
    flipV: change.flipV ?? before?.flipV ?? own.flipV,
  };
  if (before !== undefined && local !== undefined && isSame(before, next)) return;
  writeBox(shape, intoGroups(next, groups));
}

function isSame(one: PlacedBox, other: PlacedBox): boolean {
  return (Object.keys(one) as (keyof PlacedBox)[]).every(key => one[key] === other[key]);
}

/** Has a placeholder stand where its layout puts it, turned and mirrored as it is. */
export function inheritGeometry(shape: LosslessNode): void {
  const transform = transformOf(shape);
  if (!transform) return;
  const isTurned = ['rot', 'flipH', 'flipV'].some(name => attribute(transform, name) !== undefined);
  if (isTurned) removeChildren(transform, 'off', 'ext');
  else removeChildren(first(shape, 'spPr')!, 'xfrm');
}
