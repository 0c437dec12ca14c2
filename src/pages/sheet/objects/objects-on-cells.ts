// Pictures, charts and shapes that lie on copied cells come along with them.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { type CopiedObjects, copiedObjects, pasteObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

export interface ObjectsOnCells {
  readonly objects: CopiedObjects;
  /** Where the copied cells began, in points. */
  readonly corner: { readonly x: number; readonly y: number };
}

/** Those that follow their cells and lie on the copied ones alone. What is cut, or was put together, leaves them. */
export function objectsOnCells(session: SheetSession, cells: CopiedCells): ObjectsOnCells | undefined {
  if (cells.cut || cells.gathered || cells.carried) return undefined;
  const { book, range } = cells;
  const sheet = sourceSheet(cells);
  const geometry = session.geometry(sheet);
  const { columns, rows } = printedGeometry(geometry);
  const corner = { x: columns.start(range.left), y: rows.start(range.top) };
  const right = range.right === lastColumn ? Number.POSITIVE_INFINITY : columns.start(range.right + 1);
  const bottom = range.bottom === lastRow ? Number.POSITIVE_INFINITY : rows.start(range.bottom + 1);
  const lying = objectList(book, sheet, { geometry, pointsPerUnit: pointsPerPixel }).filter(
    ({ follows, box: { x, y, width, height } }) =>
      follows !== 'nothing' && x >= corner.x && y >= corner.y && x + width <= right && y + height <= bottom,
  );
  if (lying.length === 0) return undefined;
  return { objects: copiedObjects({ book, sheet: () => sheet }, sheet, lying), corner };
}

/** Puts them on the cells that were just pasted, within that step. */
export function pasteOnCells(
  session: SheetSession,
  id: number,
  { objects, corner }: ObjectsOnCells,
  { left, top }: Range,
): void {
  const { editor } = session;
  const places = printedGeometry(session.geometry(editor.sheet(id)));
  const by = { x: places.columns.start(left) - corner.x, y: places.rows.start(top) - corner.y };
  pasteObjects(editor, id, tr('Paste'), objects, by, places);
}
