// Writes where an object stands into its anchor and its own transform. What didn't move keeps its stored markers.

import { setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { contentOf } from '#xlsx/edit/objects/drawing-edit.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { writeMarker } from './anchor-marker.ts';

/** Two places in points are the same. */
const same = (one: number, other: number) => Math.abs(one - other) < 0.01;

/** Whether an object that is turned so far covers a box with its width and height exchanged. */
export function isQuarterTurn(degrees: number): boolean {
  const turn = ((degrees % 360) + 360) % 360;
  return (turn >= 45 && turn < 135) || (turn >= 225 && turn < 315);
}

/** `before` and `wanted` are in points, as is `geometry`. Nothing stands beside the sheet. */
export function placeAnchor(anchor: LosslessNode, before: Box, wanted: Box, geometry: SheetGeometry): void {
  const box = { ...wanted, x: Math.max(wanted.x, 0), y: Math.max(wanted.y, 0) };
  const [from, to, pos, ext] = ['from', 'to', 'pos', 'ext'].map(name => first(anchor, name));
  if (from) {
    if (!same(before.x, box.x)) writePlace(from, 'col', geometry.columns, box.x);
    if (!same(before.y, box.y)) writePlace(from, 'row', geometry.rows, box.y);
  }
  if (to) {
    const [right, bottom] = [box.x + box.width, box.y + box.height];
    if (!same(before.x + before.width, right)) writePlace(to, 'col', geometry.columns, right);
    if (!same(before.y + before.height, bottom)) writePlace(to, 'row', geometry.rows, bottom);
  }
  if (pos) writeNumbers(pos, { x: box.x, y: box.y });
  if (ext) writeNumbers(ext, { cx: box.width, cy: box.height });
  placeContent(anchor, box);
}

/** The object's own transform is its frame before it is turned. */
function placeContent(anchor: LosslessNode, box: Box): void {
  const content = contentOf(anchor);
  if (!content || hasLocalName(content, 'graphicFrame')) return;
  const orientation = orientationOf(transformOf(content));
  const isSideways = isQuarterTurn(orientation.rotation);
  const [width, height] = isSideways ? [box.height, box.width] : [box.width, box.height];
  writeBox(content, {
    x: (box.x + (box.width - width) / 2) * emuPerPoint,
    y: (box.y + (box.height - height) / 2) * emuPerPoint,
    cx: width * emuPerPoint,
    cy: height * emuPerPoint,
    ...orientation,
  });
}

function writeNumbers(node: LosslessNode, points: Readonly<Record<string, number>>): void {
  for (const [name, value] of Object.entries(points))
    setAttribute(node, name, String(Math.round(value * emuPerPoint)));
}

/** The visible line that holds the place, and how far into it that is. */
function writePlace(marker: LosslessNode, line: 'col' | 'row', lines: LineOffsets, place: number): void {
  const index = Math.min(lines.nextVisible(lines.at(Math.max(place, 0))), lines.last);
  writeMarker(marker, line, index, Math.max(Math.round((place - lines.start(index)) * emuPerPoint), 0));
}
