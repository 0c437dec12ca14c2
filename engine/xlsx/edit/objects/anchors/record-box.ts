// Where an edit puts an object that it makes or moves: over cells that it names, or where there is room.
import { type Check, must } from '#core/checks/value-checks.ts';
import type { Box } from '#types/scene.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { placeOf, sheetAndCells } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { isSingleCell, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

const gap = 12;

/** A cell or an area, perhaps of another sheet. */
export const cellsToCover: Check = must(value => {
  try {
    return typeof value === 'string' && parseRange(sheetAndCells(value).cells) !== undefined;
  } catch {
    return false;
  }
}, 'must be a cell or an area, such as E2, E2:K18 or Dashboard!B2');

export function boxOf({ columns, rows }: SheetGeometry, { top, left, bottom, right }: Range): Box {
  const [x, y] = [columns.start(left), rows.start(top)];
  return { x, y, width: columns.start(right + 1) - x, height: rows.start(bottom + 1) - y };
}

/** From a cell on in that size, or all over an area. */
export function boxOver(
  editor: WorkbookEditor,
  sheet: Sheet,
  to: string,
  size: Pick<Box, 'width' | 'height'>,
): { readonly sheet: Sheet; readonly box: Box } {
  const place = placeOf(editor.book, { sheet: sheetAndCells(to).sheet ?? sheet.name, at: to });
  const [range] = place.ranges as [Range];
  const box = boxOf(geometryOf(editor, place.sheet), range);
  const isCell = isSingleCell(range);
  return { sheet: place.sheet, box: isCell ? { ...box, width: size.width, height: size.height } : box };
}

/** The box, or the next place below it that no other object covers. */
export function freeBox(editor: WorkbookEditor, sheet: Sheet, box: Box): Box {
  const geometry = geometryOf(editor, sheet);
  const others = objectList(editor.book, sheet, { geometry, pointsPerUnit: 1 }).map(each => each.box);
  const meets = (one: Box, other: Box) =>
    one.x < other.x + other.width &&
    other.x < one.x + one.width &&
    one.y < other.y + other.height &&
    other.y < one.y + one.height;
  let free = box;
  for (const other of others.toSorted((one, next) => one.y - next.y))
    if (meets(free, other)) free = { ...free, y: other.y + other.height + gap };
  return free;
}
