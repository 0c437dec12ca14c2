// What people do with the selected objects of a sheet, as the worker carries it out.

import type { RelativeRect } from '#drawing/model/paint.ts';
import type { Connections, LedLine, StackMove } from '#pages/shared/objects/object-editor.ts';
import type { AttachingObject } from '#pages/shared/objects/place/shape-pulling.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { boxInWindow, placeOnSheet } from '#pages/sheet/worker/window/positions.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { TextStretch } from '#shapes/text/type-text.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import {
  controlOfObject,
  isEmbeddedObject,
  objectOfControl,
  objectOfEmbedded,
} from '#xlsx/drawings/controls/control-objects.ts';
import { embeddedPart } from '#xlsx/drawings/controls/embedded-objects.ts';
import { cellOfNoteObject } from '#xlsx/drawings/note-objects.ts';
import type { ObjectLink, SheetObject } from '#xlsx/drawings/object-list.ts';
import { objectPictureUri } from '#xlsx/drawings/object-picture.ts';
import type { LinkTarget } from '#xlsx/edit/cells/hyperlinks.ts';
import { arrivedObjects } from '#xlsx/edit/charts/arrived-charts.ts';
import { withCurrentCharts } from '#xlsx/edit/charts/current-charts.ts';
import { knownIn } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import {
  deleteControls,
  hideControls,
  placeControls,
  renameControl,
} from '#xlsx/edit/controls/change-controls.ts';
import { copiedControls, pasteControls } from '#xlsx/edit/controls/copy-controls.ts';
import { copiedEmbedded, pasteEmbedded } from '#xlsx/edit/controls/copy-embedded.ts';
import { orderControls } from '#xlsx/edit/controls/order-controls.ts';
import { deleteNotes, placeNote } from '#xlsx/edit/notes/write-notes.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { sheetConnections } from '#xlsx/edit/objects/connectors/connections.ts';
import { attachConnector, followObjects } from '#xlsx/edit/objects/connectors/follow-objects.ts';
import { keepSites } from '#xlsx/edit/objects/connectors/keep-sites.ts';
import {
  type CopiedObjects,
  copiedObjects,
  type HomeOfObjects,
  packObjects,
  pasteObjects,
  unpackObjects,
} from '#xlsx/edit/objects/copy-objects.ts';
import { setDefaultLook } from '#xlsx/edit/objects/default-look.ts';
import { formatObjects } from '#xlsx/edit/objects/format-objects.ts';
import { deleteMembers, placeMembers, withLooseMembers } from '#xlsx/edit/objects/group-members.ts';
import { groupObjects, ungroupObjects } from '#xlsx/edit/objects/group-objects.ts';
import { insertObject, type NewObject } from '#xlsx/edit/objects/new-object.ts';
import { deleteObjects, moveObjects, orderNames, orderObjects } from '#xlsx/edit/objects/object-commands.ts';
import { type ObjectDuties, setDuties } from '#xlsx/edit/objects/object-duties.ts';
import { linkObjects } from '#xlsx/edit/objects/object-links.ts';
import {
  formatLetters,
  type LettersChange,
  linkShapeText,
  pasteIntoShape,
  typeIntoShape,
} from '#xlsx/edit/objects/text/text-commands.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { withMembers } from './object-selection.ts';

export const objectsOf = (session: SheetSession): readonly SheetObject[] =>
  session.objects.list(session.book, session.sheet, session.geometry(session.sheet));

export const selectedObjects = (session: SheetSession): readonly SheetObject[] =>
  session.objects.selected(session.book, session.sheet, session.geometry(session.sheet));

/** What an object covers, from its frame before it is turned; and back. */
export const turnedBox = (box: Box, rotation: number): Box => {
  if (!isQuarterTurn(rotation)) return box;
  const { x, y, width, height } = box;
  return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width };
};

/** A box of the sheet in points where the window shows it. */
export function boxOfObject(window: GridWindow, { x, y, width, height }: Box): Box {
  const unit = window.look.scale * pixelsPerPoint;
  return boxInWindow(window, { x: x * unit, y: y * unit, width: width * unit, height: height * unit });
}

/** Without any, the cells have the keys again. */
export function selectObjects(session: SheetSession, ids: readonly string[]): void {
  session.objects.select(session.sheet, ids);
  session.options.changed();
}

/** Selects what was just put in, to be formatted next. */
export function selectNew(session: SheetSession, ids: readonly string[]): void {
  session.objects.select(session.sheet, ids);
  session.objects.isNew = true;
  session.options.changed();
}

/** Notes and controls have parts of their own; all others stand in the sheet's drawing. */
export const isDrawn = (id: string) => !cellOfNoteObject(id) && !controlOfObject(id);

/** Nothing stands above or before the first cell. */
const onSheet = ({ x, y, width, height }: Box): Box => ({
  x: Math.max(x, 0),
  y: Math.max(y, 0),
  width,
  height,
});

/** Notes count in pixels of a screen at 100 %. */
const inPixels = ({ x, y, width, height }: Box): Box => ({
  x: x * pixelsPerPoint,
  y: y * pixelsPerPoint,
  width: width * pixelsPerPoint,
  height: height * pixelsPerPoint,
});

/** Gives objects new frames, in points, as one step of that name. */
export function placeObjects(
  session: SheetSession,
  name: string,
  frames: readonly (readonly [id: string, frame: ObjectFrame])[],
): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const objects = new Map(withMembers(objectsOf(session)).map(object => [object.id, object]));
  const members = new Map(frames.filter(([id]) => objects.get(id)?.group));
  editor.transact(name, () => {
    placeMembers(editor, sheet, members, geometry);
    placeControls(
      editor,
      sheet,
      new Map(
        frames.flatMap(([id, frame]) => {
          const control = controlOfObject(id);
          return control ? [[control, onSheet(frame)] as const] : [];
        }),
      ),
    );
    for (const [id, { rotation, flippedX = false, flippedY = false, ...frame }] of frames) {
      const cell = cellOfNoteObject(id);
      if (cell) placeNote(editor, sheet.id, cell, inPixels(frame));
      const object = isDrawn(id) && !members.has(id) ? objects.get(id) : undefined;
      if (!object) continue;
      const isTurned = Math.abs(rotation - object.rotation) > 0.01;
      if (isTurned) formatObjects(editor, sheet, [id], { rotation }, geometry);
      const before = turnedBox(turnedBox(object.box, object.rotation), rotation);
      const box = turnedBox(onSheet(frame), rotation);
      moveObjects(editor, sheet, [{ id, before, box, flipsH: flippedX, flipsV: flippedY }], geometry);
    }
    followObjects(
      editor,
      sheet,
      frames.map(([id]) => id),
      geometry,
    );
  });
}

/** What moves the places to which lines are attached. */
const formKeys = [
  ...(['widthPt', 'heightPt', 'rotation', 'flipH', 'flipV'] as const),
  ...(['autoShapeType', 'shapeAdjustments', 'geometryPaths'] as const),
];

export function changeObjects(
  session: SheetSession,
  name: string,
  ids: readonly string[],
  change: FormatChange,
): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const drawn = ids.filter(isDrawn);
  editor.transact(name, () => {
    const format = () => formatObjects(editor, session.chart ?? sheet, drawn, change, geometry);
    const isReformed = change.autoShapeType !== undefined || change.geometryPaths !== undefined;
    if (session.chart || !isReformed) format();
    else keepSites(editor, sheet, drawn, geometry, format);
    if (!session.chart && formKeys.some(key => change[key] !== undefined))
      followObjects(editor, sheet, drawn, geometry);
    changeControls(
      session,
      ids.flatMap(id => controlOfObject(id) ?? []),
      change,
    );
  });
}

/** Controls have a name, and can be hidden; how they look is their own. */
function changeControls(
  { editor, sheet }: SheetSession,
  ids: readonly string[],
  { name, hidden }: FormatChange,
): void {
  if (hidden !== undefined && hidden !== null) hideControls(editor, sheet, ids, hidden);
  if (name) for (const id of ids) renameControl(editor, sheet, id, name);
}

/** Notes are moved and deleted like other objects, and all else is done with their cells. */
const drawnObjects = (session: SheetSession) => selectedObjects(session).filter(({ id }) => isDrawn(id));

const selectedControls = (session: SheetSession): readonly string[] =>
  selectedObjects(session).flatMap(({ id }) => controlOfObject(id) ?? []);

const idsOf = (session: SheetSession) => drawnObjects(session).map(each => each.id);

export function orderSelected(session: SheetSession, move: StackMove): void {
  const { editor, sheet } = session;
  const [drawn, controls] = [idsOf(session), selectedControls(session)];
  editor.transact(orderNames[move], () => {
    if (drawn.length > 0) orderObjects(editor, sheet, drawn, move);
    orderControls(editor, sheet, controls, move);
  });
}

/** A copy stands a little beside its original, in points. */
const aside = { x: 12, y: 12 };

type Distance = { readonly x: number; readonly y: number };

/** Puts copies in front and selects them, that far from what they come from. */
function putCopies(session: SheetSession, name: string, copied: CopiedObjects, distance: Distance): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const ids = editor.transact(name, () => [
    ...pasteObjects(editor, sheet, name, copied, distance, geometry),
    ...pasteControls(editor, sheet, name, copied.controls ?? [], distance).map(objectOfControl),
    ...pasteEmbedded(editor, sheet, name, copied.embedded ?? [], distance).map(objectOfEmbedded),
  ]);
  selectObjects(session, ids);
}

/** The workbook, in which selected members of groups stand by themselves. */
export function bookToCopy(session: SheetSession): Workbook {
  const members = selectedObjects(session).filter(({ group }) => group);
  return withLooseMembers(
    session.book,
    session.sheet,
    members,
    printedGeometry(session.geometry(session.sheet)),
  );
}

const boxesOfEmbedded = (session: SheetSession): ReadonlyMap<string, Box> =>
  new Map(
    selectedObjects(session)
      .filter(({ id }) => isEmbeddedObject(id))
      .map(({ id, box }) => [controlOfObject(id)!, box]),
  );

const copiedNow = (session: SheetSession, from = bookToCopy(session)): CopiedObjects => {
  const { editor, sheet } = session;
  const controls = copiedControls(editor, sheet, selectedControls(session));
  const embedded = copiedEmbedded(editor, sheet, boxesOfEmbedded(session));
  const source = { book: from, sheet: editor.sheet.bind(editor) };
  return { ...copiedObjects(source, sheet, drawnObjects(session)), controls, embedded };
};

export const pictureToCrop = ({ book, sheet }: SheetSession, id: string): string | undefined =>
  objectPictureUri(book, sheet, id);

/** The frame shows another part of its picture; `crop` is what the sides lose of that. */
export function cropPicture(session: SheetSession, id: string, frame: ObjectFrame, crop: RelativeRect): void {
  const { editor } = session;
  editor.transact(tr('Crop Picture'), () => {
    // Placing lists the objects, and a list that is made halfway would be taken for the one afterwards.
    placeObjects(session, tr('Crop Picture'), [[id, frame]]);
    changeObjects(session, tr('Crop Picture'), [id], { imageCrop: crop });
  });
}

/** Another picture in the place of the one that the object shows; it keeps its look. */
export function replacePicture(
  session: SheetSession,
  id: string,
  frame: ObjectFrame,
  change: Pick<FormatChange, 'image' | 'pictureRoom'>,
): void {
  const name = tr('Change Picture');
  session.editor.transact(name, () => {
    placeObjects(session, name, [[id, frame]]);
    changeObjects(session, name, [id], change);
  });
}

/** The shape has another outline, for which paths count in a box of 1 by 1. */
export function reshapeObject(
  session: SheetSession,
  name: string,
  id: string,
  frame: ObjectFrame,
  geometryPaths: readonly string[],
): void {
  session.editor.transact(name, () => {
    // In this order for the same reason as above.
    placeObjects(session, name, [[id, frame]]);
    changeObjects(session, name, [id], { geometryPaths });
  });
}

/** A line runs between other ends. */
export function leadLine(session: SheetSession, name: string, id: string, to: LedLine): void {
  const { editor, sheet } = session;
  const { frame, form, start, end } = to;
  editor.transact(name, () => {
    // In this order for the same reason as above.
    placeObjects(session, name, [[id, frame]]);
    if (Object.keys(form).length > 0) changeObjects(session, name, [id], form);
    const geometry = printedGeometry(session.geometry(sheet));
    const ends = { ...(start && { start }), ...(end && { end }) };
    if (start || end) attachConnector(editor, sheet, id, ends, geometry);
  });
}

/** Where the ends of a line can be attached, and where they are. */
export function lineConnections(session: SheetSession, id: string): Connections {
  const geometry = printedGeometry(session.geometry(session.sheet));
  const { objects, lines } = sheetConnections(session.book, session.sheet, geometry);
  const line = lines.find(each => each.line.id === id);
  // A plain line can't be attached to anything.
  if (!line) return { objects: [] };
  const { start, end } = line;
  return { objects, ...(start && { start }), ...(end && { end }) };
}

/** Where lines can be attached, in device pixels of the window. */
export function shownSites(session: SheetSession): readonly AttachingObject[] {
  const geometry = printedGeometry(session.geometry(session.sheet));
  const window = session.window();
  const unit = window.look.scale * pixelsPerPoint;
  return sheetConnections(session.book, session.sheet, geometry).objects.map(({ frame, sites }) => {
    const box = boxOfObject(window, frame);
    const placed = sites.flatMap(at =>
      at ? [{ x: box.x + (at.x - frame.x) * unit, y: box.y + (at.y - frame.y) * unit }] : [],
    );
    return { box, sites: placed };
  });
}

/** How far a point lies from the middle of a turned object, along its own sides. */
export function besideMiddle({ x, y, width, height }: Box, rotation: number, at: Distance): Distance {
  // Boxes of objects on their side are turned already.
  const degrees = rotation - Math.round(rotation / 90) * 90;
  const [sin, cos] = [Math.sin((-degrees * Math.PI) / 180), Math.cos((-degrees * Math.PI) / 180)];
  const [dx, dy] = [at.x - x - width / 2, at.y - y - height / 2];
  return { x: Math.abs(dx * cos - dy * sin), y: Math.abs(dx * sin + dy * cos) };
}

/** The link that the dialog begins with: that of the first selected object. */
export function objectLinkToAsk(session: SheetSession): LinkTarget & { readonly isNew: boolean } {
  const link = linkOfSelected(session);
  return { ...link, isNew: link === undefined };
}

export const linkOfSelected = (session: SheetSession): ObjectLink | undefined =>
  drawnObjects(session).find(each => each.link)?.link;

/** Nothing takes the links of the selected objects away. */
export const linkSelected = (session: SheetSession, target?: LinkTarget): void =>
  linkObjects(session.editor, session.sheet, idsOf(session), target);

/** Whether the sheet's protection holds the selected objects, and whether they are printed. */
export const setObjectDuties = (session: SheetSession, duties: ObjectDuties): void =>
  setDuties(
    session.editor,
    session.sheet,
    idsOf(session),
    duties,
    printedGeometry(session.geometry(session.sheet)),
  );

/** New objects of its kind look like this one from now on. */
export const setDefaultObject = ({ editor, sheet }: SheetSession, id: string, name: string): void =>
  setDefaultLook(editor, sheet, id, name);

/** The letters of all selected objects, or those that are selected in the text of one. */
export function formatText(session: SheetSession, name: string, change: LettersChange): void {
  const { editor, sheet, objects } = session;
  const { writing } = objects;
  // A caret is in a paragraph, and means all letters.
  const within = writing && (change.align || writing.to > writing.from) ? writing : undefined;
  formatLetters(editor, sheet, name, idsOf(session), { ...change, within });
}

/** Somebody writes in the selected shape, and has selected this of its text; nothing ends that. */
export function selectText(session: SheetSession, stretch?: TextStretch): void {
  session.objects.writing = stretch;
  session.options.changed();
}

/** A text of its own for a shape. */
export const typeText = ({ editor, sheet }: SheetSession, id: string, text: string): void =>
  typeIntoShape(editor, sheet, id, text);

/** The markup is that of an equation from anywhere. */
export const pasteEquation = (
  { editor, sheet }: SheetSession,
  id: string,
  within: TextStretch,
  markup: string,
): void => pasteIntoShape(editor, sheet, id, within, markup);

/** The shape shows the text of the cell that the reference names; "" ends that. */
export const linkText = ({ editor, sheet }: SheetSession, id: string, reference: string): void =>
  linkShapeText(editor, sheet, id, reference);

type UnplacedObject = DistributedOmit<NewObject, 'box'>;

/** In points. */
interface ObjectSize {
  readonly width: number;
  readonly height: number;
}

/** Puts a new object at the active cell and selects it. */
export const insertNew = (
  session: SheetSession,
  name: string,
  object: UnplacedObject,
  size: ObjectSize,
): void => insertSeveral(session, name, [{ object, size }]);

/**
 * The same with several as one step: each lies a little beside the one before it. The first one's middle is at a point of
 * the grid, in device pixels, where one is given.
 */
export function insertSeveral(
  session: SheetSession,
  name: string,
  objects: readonly { readonly object: UnplacedObject; readonly size: ObjectSize }[],
  middle?: Point,
): void {
  const { editor, sheet, selection } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  const cell = {
    x: geometry.columns.start(selection.active.column),
    y: geometry.rows.start(selection.active.row),
  };
  const { x, y } = middle && objects[0] ? cornerAround(session.window(), middle, objects[0].size) : cell;
  editor.transact(name, () => {
    const made = objects.map(({ object, size }, at) => {
      const box = { x: x + at * aside.x, y: y + at * aside.y, ...size };
      return insertObject(editor, sheet, name, { ...object, box } as NewObject, geometry);
    });
    selectNew(session, made);
  });
}

function cornerAround(window: GridWindow, middle: Point, { width, height }: ObjectSize): Point {
  const unit = window.look.scale * pixelsPerPoint;
  const { x, y } = placeOnSheet(window, { ...middle, width: 0, height: 0 });
  return { x: Math.max(0, x / unit - width / 2), y: Math.max(0, y / unit - height / 2) };
}

export type DistributedOmit<Union, Key extends PropertyKey> = Union extends unknown
  ? Omit<Union, Key>
  : never;

export const homeOfObjects = ({ openedPlaces, names, book }: SheetSession): HomeOfObjects => ({
  id: openedPlaces,
  filePath: names.path,
  sheets: book.sheets.map(({ name }) => name),
});

function takenIn(session: SheetSession, copied: CopiedObjects): CopiedObjects {
  const { home } = copied;
  const { id, filePath } = homeOfObjects(session);
  const isOwn = !home || home.id === id || (filePath !== '' && home.filePath === filePath);
  return isOwn ? copied : arrivedObjects(copied, knownIn(session.book, home.sheets));
}

/** The selected objects for the clipboard. */
export function copyObjects(session: SheetSession): { readonly bytes: Uint8Array } {
  const from = withCurrentCharts(bookToCopy(session), session.sheet);
  return { bytes: packObjects({ ...copiedNow(session, from), home: homeOfObjects(session) }) };
}

/** Beside what is selected, else at the active cell. */
export function pasteCopied(session: SheetSession, bytes: Uint8Array): void {
  const copied = takenIn(session, unpackObjects(bytes));
  const others = [...(copied.controls ?? []), ...(copied.embedded ?? [])];
  const corners = [...copied.boxes.values(), ...others.map(({ box }) => box)];
  const isBeside = selectedObjects(session).length > 0;
  const { row, column } = session.selection.active;
  const { columns, rows } = printedGeometry(session.geometry(session.sheet));
  const toCell = {
    x: columns.start(column) - Math.min(...corners.map(({ x }) => x)),
    y: rows.start(row) - Math.min(...corners.map(({ y }) => y)),
  };
  putCopies(session, tr('Paste'), copied, isBeside ? aside : toCell);
}

export function duplicateObjects(session: SheetSession, by: Distance): void {
  putCopies(session, tr('Duplicate'), copiedNow(session), by);
}

export function groupSelected(session: SheetSession): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  selectObjects(session, [groupObjects(editor, sheet, idsOf(session), geometry)]);
}

export function ungroupSelected(session: SheetSession): void {
  const { editor, sheet } = session;
  const geometry = printedGeometry(session.geometry(sheet));
  selectObjects(session, ungroupObjects(editor, sheet, idsOf(session), geometry));
}

/** Objects whose files lie elsewhere stay when others are cut: the clipboard can't take them. */
export function removeObjects(session: SheetSession, reason?: 'cut'): void {
  const { editor, sheet } = session;
  const notes = selectedObjects(session).flatMap(({ id }) => cellOfNoteObject(id) ?? []);
  const cells = notes.map(({ row, column }) => ({ top: row, bottom: row, left: column, right: column }));
  const objects = drawnObjects(session);
  const [members, drawn] = [objects.filter(each => each.group), objects.filter(each => !each.group)].map(
    each => each.map(({ id }) => id),
  ) as [string[], string[]];
  const controls = selectedObjects(session)
    .filter(({ id }) => reason !== 'cut' || !isEmbeddedObject(id) || embeddedPart(session.book, sheet, id))
    .flatMap(({ id }) => controlOfObject(id) ?? []);
  const name = notes.length > 0 && objects.length + controls.length === 0 ? tr('Delete Note') : tr('Delete');
  editor.transact(name, () => {
    deleteNotes(editor, sheet.id, cells, 'notes');
    deleteMembers(editor, sheet, members, printedGeometry(session.geometry(sheet)));
    deleteObjects(editor, sheet, drawn);
    deleteControls(editor, sheet, controls);
  });
  selectObjects(session, []);
}
