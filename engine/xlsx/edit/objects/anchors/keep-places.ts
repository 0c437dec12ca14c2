// Objects that shall not move or not be sized with cells stay as they were shown when rows and columns change: their
// anchors name cells, so that they are written anew.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { emuPerPoint } from '#types/units.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { fitDiagram } from '#xlsx/edit/objects/diagrams/fit-diagram.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import { type SheetGeometry, sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { writeMarker } from './anchor-marker.ts';

export const emuPerPixel = 9525;

const sizes = [
  'rowHeights',
  'hiddenRows',
  'defaultRowHeight',
  'rowsHiddenByDefault',
  'columnWidths',
  'hiddenColumns',
  'defaultColumnWidth',
  'baseColumnWidth',
  'shifts',
] as const;

/** Whether objects may lie on more or less than before. */
export const isResized = (then: Sheet, now: Sheet): boolean =>
  then !== now && sizes.some(name => now[name] !== then[name]);

/** Call it at the end of a step. `digit` is the width of the Normal font's digits in pixels. */
export function keepObjectPlaces(step: WorkbookStep, before: Workbook, digit = usualDigit): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(each => each.id === sheet.id);
    if (!then || !isResized(then, sheet)) continue;
    const part = before.package.has(sheet.part) && before.package.related(sheet.part, 'drawing');
    // The last object may have gone in the same step, and the drawing with it.
    const isThere = part && before.package.has(part) && step.book.package.has(part);
    if (isThere) keepInDrawing(step, part, before, then, sheet, digit);
  }
}

function keepInDrawing(
  step: WorkbookStep,
  part: string,
  before: Workbook,
  then: Sheet,
  now: Sheet,
  digit: number,
): void {
  const stored = new Map(
    elements(first(new StagedParts(before.package).read(part))!).map(each => [numberOf(each), each]),
  );
  const [old, current] = [sheetGeometry(then, digit), sheetGeometry(now, digit)];
  changeParts(step, parts => {
    for (const anchor of elements(first(parts.write(part))!)) {
      const then = stored.get(numberOf(anchor));
      // An object that came in the same step is meant to lie where it does.
      if (!then) continue;
      keepAnchor(anchor, then, old, current);
      stayInLines(anchor, old, current);
      const [was, is] = [sizeOf(then, old), sizeOf(anchor, current)];
      if (was && is) fitDiagram({ parts, part, anchor }, was, is);
    }
  });
}

/** By which the drawing knows an object. */
const numberOf = (anchor: LosslessNode): string | undefined => {
  const [identity] = walk(anchor, 'cNvPr');
  return identity && attribute(identity, 'id');
};

const axes = [
  ['columns', 'col'],
  ['rows', 'row'],
] as const;

/** What an anchor covers between its cells, in points; nothing for one that states its size. */
export function sizeOf(anchor: LosslessNode, { columns, rows }: SheetGeometry) {
  const [from, to] = [first(anchor, 'from'), first(anchor, 'to')];
  if (!from || !to) return undefined;
  return {
    width: (placeOf(to, 'col', columns) - placeOf(from, 'col', columns)) / emuPerPoint,
    height: (placeOf(to, 'row', rows) - placeOf(from, 'row', rows)) / emuPerPoint,
  };
}

/** Writes the anchor for the box that the stored one had. */
function keepAnchor(
  anchor: LosslessNode,
  stored: LosslessNode,
  old: SheetGeometry,
  current: SheetGeometry,
): void {
  const mode = attribute(anchor, 'editAs');
  const [from, to] = [first(anchor, 'from'), first(anchor, 'to')];
  const [storedFrom, storedTo] = [first(stored, 'from'), first(stored, 'to')];
  if (!from || !to || !storedFrom || !storedTo || (mode !== 'absolute' && mode !== 'oneCell')) return;
  for (const [axis, line] of axes) {
    const start = placeOf(storedFrom, line, old[axis]);
    const size = placeOf(storedTo, line, old[axis]) - start;
    const begin = mode === 'absolute' ? start : placeOf(from, line, current[axis]);
    if (mode === 'absolute') setPlace(from, line, current[axis], begin);
    setPlace(to, line, current[axis], begin + size);
  }
}

/** Where a line became lower or narrower, nothing stands further into it than it reaches. */
function stayInLines(anchor: LosslessNode, old: SheetGeometry, current: SheetGeometry): void {
  for (const marker of ['from', 'to'].flatMap(name => first(anchor, name) ?? [])) {
    for (const [axis, line] of axes) {
      const index = numberIn(marker, line) + 1;
      const size = current[axis].size(index);
      const isSmaller = size > 0 && size < old[axis].size(index);
      if (isSmaller && numberIn(marker, `${line}Off`) > size * emuPerPixel)
        writeMarker(marker, line, index, Math.round(size * emuPerPixel));
    }
  }
}

/** The line or offset that a marker states. */
export const numberIn = (marker: LosslessNode, name: string) => {
  const element = first(marker, name);
  return Number(element && textContent(element));
};

/** How far a marker lies from the sheet's corner. */
export function placeOf(marker: LosslessNode, line: 'col' | 'row', offsets: LineOffsets): number {
  const index = numberIn(marker, line) + 1;
  const offset = numberIn(marker, `${line}Off`);
  return offsets.start(index) * emuPerPixel + (offsets.size(index) > 0 ? offset : 0);
}

/** A marker that stands there already stays as it is written. */
export function setPlace(
  marker: LosslessNode,
  line: 'col' | 'row',
  offsets: LineOffsets,
  place: number,
): void {
  const isShown = offsets.size(numberIn(marker, line) + 1) > 0;
  if (isShown && placeOf(marker, line, offsets) === place) return;
  const index = offsets.at(place / emuPerPixel);
  writeMarker(marker, line, index, Math.round(place - offsets.start(index) * emuPerPixel));
}
