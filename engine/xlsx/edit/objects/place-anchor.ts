// Writes where an object stands into its anchor and its own transform. What didn't move keeps its stored markers.
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import {
  localName,
  type RawElement,
  rawChild,
  rawElement,
  rawText,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { rawContent } from './drawing-edit.ts';

/** Two places in points are the same. */
const same = (one: number, other: number) => Math.abs(one - other) < 0.01;

/** Whether an object that is turned so far covers a box with its width and height exchanged. */
export function isQuarterTurn(degrees: number): boolean {
  const turn = ((degrees % 360) + 360) % 360;
  return (turn >= 45 && turn < 135) || (turn >= 225 && turn < 315);
}

/** `before` and `wanted` are in points, as is `geometry`. Nothing stands beside the sheet. */
export function placeAnchor(anchor: RawElement, before: Box, wanted: Box, geometry: SheetGeometry): void {
  const box = { ...wanted, x: Math.max(wanted.x, 0), y: Math.max(wanted.y, 0) };
  const [from, to, pos, ext] = ['from', 'to', 'pos', 'ext'].map(name => rawChild(anchor, name));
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
function placeContent(anchor: RawElement, box: Box): void {
  const content = rawContent(anchor);
  if (!content || localName(content.name) === 'graphicFrame') return;
  const properties = rawChild(content, 'spPr') ?? rawChild(content, 'grpSpPr');
  const transform = rawChild(properties, 'xfrm') ?? newTransform(properties);
  if (!transform) return;
  const isSideways = isQuarterTurn(Number(transform.attrs.get('rot') ?? 0) / 60_000);
  const [width, height] = isSideways ? [box.height, box.width] : [box.width, box.height];
  const offset = ensured(transform, 'off', 0);
  const extent = ensured(transform, 'ext', 1);
  writeNumbers(offset, { x: box.x + (box.width - width) / 2, y: box.y + (box.height - height) / 2 });
  writeNumbers(extent, { cx: width, cy: height });
}

function newTransform(properties: RawElement | undefined): RawElement | undefined {
  if (!properties || localName(properties.name) !== 'spPr') return undefined;
  const made = rawElement('a:xfrm');
  properties.children.unshift(made);
  return made;
}

function ensured(transform: RawElement, name: string, at: number): RawElement {
  const present = rawChild(transform, name);
  if (present) return present;
  const made = rawElement(`a:${name}`);
  transform.children.splice(at, 0, made);
  return made;
}

function writeNumbers({ attrs }: RawElement, points: Readonly<Record<string, number>>): void {
  for (const [name, value] of Object.entries(points))
    attrs.set(name, String(Math.round(value * emuPerPoint)));
}

/** The visible line that holds the place, and how far into it that is. */
function writePlace(marker: RawElement, line: 'col' | 'row', lines: LineOffsets, place: number): void {
  const index = Math.min(lines.nextVisible(lines.at(Math.max(place, 0))), lines.last);
  writeMarker(marker, line, index, Math.max(Math.round((place - lines.start(index)) * emuPerPoint), 0));
}

/** `index` counts lines from 1, `offset` is in EMU. */
export function writeMarker(marker: RawElement, line: 'col' | 'row', index: number, offset: number): void {
  for (const [name, value] of [
    [line, index - 1],
    [`${line}Off`, offset],
  ] as const) {
    const present = rawChild(marker, name);
    if (present && rawText(present) !== String(value)) setChildren(present, [String(value)]);
  }
}
