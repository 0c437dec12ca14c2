// Pictures, charts and shapes that lie on cells come along where these are copied or moved.

import type { Paced } from '#core/bytes/paced.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { objectList, type SheetObject } from '#xlsx/drawings/object-list.ts';
import { arrivedObjects } from '#xlsx/edit/charts/arrived-charts.ts';
import { type CarriedCells, knownIn } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied, type MakeRoom } from '#xlsx/edit/clipboard/insert-cells.ts';
import { pastingCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { copiedControl, pasteControls } from '#xlsx/edit/controls/copy-controls.ts';
import {
  type CopiedObjects,
  copiedObjects,
  pasteObjects,
  unpackObjects,
} from '#xlsx/edit/objects/copy-objects.ts';
import { deleteObjects, moveObjects } from '#xlsx/edit/objects/object-commands.ts';
import type { Position } from '#xlsx/model/address.ts';
import { lastColumn, lastRow, movedTo, type Range } from '#xlsx/model/address.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { arrivedControls, controlsOn, moveControls } from './controls-on-cells.ts';

export interface ObjectsOnCells {
  readonly objects: CopiedObjects;
  /** Where the copied cells began, in points. */
  readonly corner: { readonly x: number; readonly y: number };
  /** The sheet that they leave. */
  readonly leaves?: {
    readonly sheet: number;
    readonly list: readonly SheetObject[];
    readonly controls: readonly FormControl[];
  };
  /** The cells in the other workbook that they come from, and the names of all sheets there. */
  readonly from?: { readonly sheet: string; readonly range: Range; readonly sheets: readonly string[] };
}

/** Those that came with cells of another workbook. */
export function objectsCarried({
  lying,
  from,
  range,
  sheets,
}: Pick<CarriedCells, 'lying' | 'from' | 'range' | 'sheets'>): ObjectsOnCells | undefined {
  if (!lying) return undefined;
  const objects = unpackObjects(lying.bytes);
  return { objects, corner: lying.corner, ...(from && { from: { sheet: from.sheet, range, sheets } }) };
}

/** Those that follow their cells and lie on the copied ones alone. Cells that were put together leave them. */
export function objectsOnCells(session: SheetSession, cells: CopiedCells): ObjectsOnCells | undefined {
  if (cells.gathered || cells.carried) return undefined;
  const { range, cut } = cells;
  // Who moves cells moves what lies on them by now.
  const { book } = cut ? session.editor : cells;
  const sheet = cut ? session.editor.sheet(cells.sheet) : sourceSheet(cells);
  const geometry = session.geometry(sheet);
  const { columns, rows } = printedGeometry(geometry);
  const corner = { x: columns.start(range.left), y: rows.start(range.top) };
  const right = range.right === lastColumn ? Number.POSITIVE_INFINITY : columns.start(range.right + 1);
  const bottom = range.bottom === lastRow ? Number.POSITIVE_INFINITY : rows.start(range.bottom + 1);
  const lies = ({ follows, box: { x, y, width, height } }: Pick<SheetObject, 'follows' | 'box'>) =>
    follows !== 'nothing' && x >= corner.x && y >= corner.y && x + width <= right && y + height <= bottom;
  const lying = objectList(book, sheet, { geometry, pointsPerUnit: pointsPerPixel }).filter(lies);
  const controls = controlsOn(session, book, sheet, lies);
  if (lying.length + controls.length === 0) return undefined;
  return {
    objects: {
      ...copiedObjects({ book, sheet: () => sheet }, sheet, lying),
      controls: controls.map(copiedControl),
    },
    corner,
    ...(cut && { leaves: { sheet: sheet.id, list: lying, controls } }),
  };
}

const nowhere = { x: Number.NaN, y: Number.NaN, width: Number.NaN, height: Number.NaN };

/** Pastes cells with what lies on them. Run it within a step. */
export function* pastingWithObjects(
  session: SheetSession,
  id: number,
  selected: Range,
  cells: CopiedCells,
  lying = objectsOnCells(session, cells),
): Paced<Range> {
  const written = yield* pastingCells(session.editor, id, selected, cells);
  if (lying) putOnCells(session, id, lying, written);
  return written;
}

/** Puts copied or cut cells with what lies on them between others. Run it within a step. */
export function* insertingWithObjects(
  session: SheetSession,
  id: number,
  place: Position,
  cells: CopiedCells,
  move: MakeRoom,
  lying = objectsOnCells(session, cells),
): Paced<Range> {
  const written = yield* insertingCopied(session.editor, id, place, cells, move);
  if (lying) putOnCells(session, id, lying, written);
  return written;
}

function putOnCells(
  session: SheetSession,
  id: number,
  { objects, corner, leaves, from }: ObjectsOnCells,
  { left, top }: Range,
): void {
  const { editor } = session;
  const places = printedGeometry(session.geometry(editor.sheet(id)));
  const by = { x: places.columns.start(left) - corner.x, y: places.rows.start(top) - corner.y };
  if (leaves) moveControls(editor, leaves.sheet, id, leaves.controls, by);
  if (leaves?.sheet === id) {
    const moved = leaves.list.map(({ id: object, box }) => ({
      id: object,
      // The lines below it may have come or gone since.
      before: nowhere,
      box: { ...box, x: box.x + by.x, y: box.y + by.y },
    }));
    moveObjects(editor, id, moved, places);
    return;
  }
  // What charts read of the moved cells, they read in the new place by now.
  const asNow = leaves ? copiedObjects(editor, leaves.sheet, leaves.list) : objects;
  const came = from && {
    source: from.sheet,
    range: from.range,
    home: editor.sheet(id).name,
    target: movedTo(from.range, { row: top, column: left }),
  };
  const arrived = came ? arrivedObjects(asNow, knownIn(editor.book, from.sheets), came) : asNow;
  pasteObjects(editor, id, tr('Paste'), arrived, by, places);
  const { controls = [] } = asNow;
  // Cells that were cut in another workbook are lost there: a protected sheet has to refuse what lies on them.
  if (came || !editor.sheet(id).protection)
    pasteControls(editor, id, tr('Paste'), came ? arrivedControls(controls, came) : controls, by);
  if (leaves)
    deleteObjects(
      editor,
      leaves.sheet,
      leaves.list.map(each => each.id),
    );
}
