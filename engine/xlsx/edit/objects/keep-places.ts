// Objects that shall not move or not be sized with cells stay as they were shown when rows and columns change: their
// anchors name cells, so that they are written anew.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import { type SheetGeometry, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { elementChildren, type RawElement, rawChild, rawText } from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { writeMarker } from './place-anchor.ts';

const emuPerPixel = 9525;
/** The digits of the usual Normal font are so many pixels wide. */
const usualDigit = 7;

const sizes = [
  'rowHeights',
  'hiddenRows',
  'defaultRowHeight',
  'rowsHiddenByDefault',
  'columnWidths',
  'hiddenColumns',
  'shifts',
] as const;

/** Call it at the end of a step. `digit` is the width of the Normal font's digits in pixels. */
export function keepObjectPlaces(step: WorkbookStep, before: Workbook, digit = usualDigit): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(each => each.id === sheet.id);
    if (!then || sheet === then || sizes.every(name => sheet[name] === then[name])) continue;
    const part = before.package.has(sheet.part) && before.package.related(sheet.part, 'drawing');
    if (part && before.package.has(part)) keepInDrawing(step, part, before, then, sheet, digit);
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
  const kept = new Set(['absolute', 'oneCell']);
  const stored = elementChildren(parseRawXml(before.package.partPeek(part)).root);
  if (!stored.some(anchor => kept.has(anchor.attrs.get('editAs') ?? ''))) return;
  const [old, current] = [sheetGeometry(then, digit), sheetGeometry(now, digit)];
  editPart(step, part, root => {
    const anchors = elementChildren(root);
    // Somebody added or removed objects in the same step: then their places are meant as they are.
    if (anchors.length !== stored.length) return false;
    return anchors.filter((anchor, index) => keepAnchor(anchor, stored[index], old, current)).length > 0;
  });
}

/** Writes the anchor for the box that the stored one had; whether anything changed. */
function keepAnchor(
  anchor: RawElement,
  stored: RawElement,
  old: SheetGeometry,
  current: SheetGeometry,
): boolean {
  const mode = anchor.attrs.get('editAs');
  const [from, to] = [rawChild(anchor, 'from'), rawChild(anchor, 'to')];
  const [storedFrom, storedTo] = [rawChild(stored, 'from'), rawChild(stored, 'to')];
  if (!from || !to || !storedFrom || !storedTo || (mode !== 'absolute' && mode !== 'oneCell')) return false;
  let changed = false;
  for (const [axis, line] of [
    ['columns', 'col'],
    ['rows', 'row'],
  ] as const) {
    const start = placeOf(storedFrom, line, old[axis]);
    const size = placeOf(storedTo, line, old[axis]) - start;
    const begin = mode === 'absolute' ? start : placeOf(from, line, current[axis]);
    if (mode === 'absolute' && setPlace(from, line, current[axis], begin)) changed = true;
    if (setPlace(to, line, current[axis], begin + size)) changed = true;
  }
  return changed;
}

/** How far a marker lies from the sheet's corner. */
function placeOf(marker: RawElement, line: 'col' | 'row', offsets: LineOffsets): number {
  const index = Number(rawText(rawChild(marker, line))) + 1;
  const offset = Number(rawText(rawChild(marker, `${line}Off`)));
  return offsets.start(index) * emuPerPixel + (offsets.size(index) > 0 ? offset : 0);
}

/** Whether the marker had to change for it. */
function setPlace(marker: RawElement, line: 'col' | 'row', offsets: LineOffsets, place: number): boolean {
  const isShown = offsets.size(Number(rawText(rawChild(marker, line))) + 1) > 0;
  if (isShown && placeOf(marker, line, offsets) === place) return false;
  const index = offsets.at(place / emuPerPixel);
  writeMarker(marker, line, index, Math.round(place - offsets.start(index) * emuPerPixel));
  return true;
}
