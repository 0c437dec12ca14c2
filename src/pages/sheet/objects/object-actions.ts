// What people do with the selected objects of a sheet. Frames are device pixels of the scrolled sheet: what stands in the
// window's corner lies at the distance that it is scrolled.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { boxInWindow, placeOnSheet } from '#pages/sheet/worker/window/positions.ts';
import type { Box } from '#types/scene.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import {
  deleteObjects,
  flipObjects,
  type MovedObject,
  moveObjects,
  orderObjects,
  turnObjects,
} from '#xlsx/edit/objects/object-commands.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/place-anchor.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

const pixelsPerPoint = 96 / 72;

export interface SelectedObject {
  readonly id: string;
  readonly name: string;
  /** Before it is turned. */
  readonly frame: Box & { readonly rotation: number };
  readonly keepsRatio: boolean;
  readonly turns: boolean;
}

export interface PulledFrame extends Box {
  readonly rotation: number;
  readonly flippedX?: boolean;
  readonly flippedY?: boolean;
}

export const objectsOf = (session: SheetSession): readonly SheetObject[] =>
  session.objects.list(session.book, session.sheet, session.geometry(session.sheet));

export const selectedObjects = (session: SheetSession): readonly SheetObject[] =>
  session.objects.selected(session.book, session.sheet, session.geometry(session.sheet));

const turnedBox = (box: Box, rotation: number): Box => {
  if (!isQuarterTurn(rotation)) return box;
  const { x, y, width, height } = box;
  return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width };
};

/** A box of the sheet in points where the window shows it. */
export function boxOfObject(window: GridWindow, { x, y, width, height }: Box): Box {
  const unit = window.look.scale * pixelsPerPoint;
  return boxInWindow(window, { x: x * unit, y: y * unit, width: width * unit, height: height * unit });
}

/** As the page shows them. */
export function shownObjects(session: SheetSession, window: GridWindow): readonly SelectedObject[] {
  const { scroll } = window;
  return selectedObjects(session).map(({ id, name, box, rotation, keepsRatio, kind }) => {
    const shown = turnedBox(boxOfObject(window, box), rotation);
    const frame = { ...shown, x: shown.x + scroll.x, y: shown.y + scroll.y, rotation };
    return { id, name, frame, keepsRatio, turns: kind !== 'frame' };
  });
}

/** The frame of an object was pulled or turned; all selected ones move with it. */
export function pullObject(session: SheetSession, id: string, frame: PulledFrame): void {
  const objects = selectedObjects(session);
  const pulled = objects.find(each => each.id === id);
  if (!pulled) return;
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const degrees = frame.rotation - pulled.rotation;
  if (Math.abs(degrees) > 0.01) {
    turnObjects(editor, sheet, objects, degrees, geometry);
    return;
  }
  const window = session.window();
  const unit = window.look.scale * pixelsPerPoint;
  const place = placeOnSheet(window, {
    ...frame,
    x: frame.x - window.scroll.x,
    y: frame.y - window.scroll.y,
  });
  const upright = {
    x: place.x / unit,
    y: place.y / unit,
    width: frame.width / unit,
    height: frame.height / unit,
  };
  const box = turnedBox(upright, pulled.rotation);
  const by = { x: box.x - pulled.box.x, y: box.y - pulled.box.y };
  const moved = objects.map(
    (each): MovedObject => ({
      id: each.id,
      before: each.box,
      box: each === pulled ? box : { ...each.box, x: each.box.x + by.x, y: each.box.y + by.y },
      ...(each === pulled && { flipsH: frame.flippedX ?? false, flipsV: frame.flippedY ?? false }),
    }),
  );
  moveObjects(editor, sheet, moved, geometry);
}

/** By pixels of a screen at 100 %. */
export function nudgeObjects(session: SheetSession, x: number, y: number): void {
  const { editor, sheet } = session;
  const across = sheet.view.rightToLeft ? -x : x;
  const moved = selectedObjects(session).map(({ id, box }) => ({
    id,
    before: box,
    box: {
      ...box,
      x: Math.max(box.x + across / pixelsPerPoint, 0),
      y: Math.max(box.y + y / pixelsPerPoint, 0),
    },
  }));
  moveObjects(editor, sheet, moved, printedGeometry(session.geometry(sheet)));
}

const idsOf = (session: SheetSession) => selectedObjects(session).map(each => each.id);

export function removeObjects(session: SheetSession): void {
  deleteObjects(session.editor, session.sheet, idsOf(session));
  session.objects.clear();
  session.options.changed();
}

export const turnSelected = (session: SheetSession, degrees: number): void =>
  turnObjects(
    session.editor,
    session.sheet,
    selectedObjects(session),
    degrees,
    printedGeometry(session.geometry(session.sheet)),
  );
export const flipSelected = (session: SheetSession, axis: 'horizontal' | 'vertical'): void =>
  flipObjects(session.editor, session.sheet, idsOf(session), axis);
export const orderSelected = (session: SheetSession, to: 'front' | 'back'): void =>
  orderObjects(session.editor, session.sheet, idsOf(session), to);

/** The next object, or the one before; without a selection the first or last. */
export function selectObjectBeside(session: SheetSession, step: 1 | -1): void {
  const all = objectsOf(session);
  if (all.length === 0) return;
  const [now] = selectedObjects(session);
  const at = now ? all.findIndex(each => each.id === now.id) + step : step > 0 ? 0 : -1;
  session.objects.select(session.sheet, [all.at(at % all.length)!.id]);
  session.options.changed();
}

/** The cells have the keys again. */
export function leaveObjects(session: SheetSession): void {
  session.objects.clear();
  session.options.changed();
}
