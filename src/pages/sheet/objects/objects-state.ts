// The objects of the sheet in front as the page's tools know them, and where the window shows them.
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import { remembered } from '#core/lists/remembered.ts';
import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { turned } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { cellOfNoteObject } from '#xlsx/drawings/note-objects.ts';
import { type ObjectLetters, objectLetters } from '#xlsx/drawings/object-letters.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import type { ObjectDuties } from '#xlsx/edit/objects/object-duties.ts';
import { type ShapeText, shapeText } from '#xlsx/edit/objects/text/text-commands.ts';
import type { SelectedDiagram } from './diagram-actions.ts';
import {
  boxOfObject,
  isDrawn,
  linkOfSelected,
  objectsOf,
  selectedObjects,
  turnedBox,
} from './object-actions.ts';
import { withMembers } from './object-selection.ts';

export interface ObjectsState {
  /** Back to front. How one looks is told of the selected ones alone. */
  readonly all: readonly DrawnObject[];
  /** Keys are for them. */
  readonly selected: readonly DrawnObject[];
  /** They were just put in. */
  readonly isNew?: boolean;
  /** Where the sheet's corner lies in the scrolled window, in device pixels, and how many of these a point takes. */
  readonly corner: Point;
  readonly unit: number;
  /** Columns run from right to left. */
  readonly mirrored: boolean;
  /** The text of a single selected shape, and where the window shows that. */
  readonly text?: ShapeText & { readonly id: string; readonly box: Box };
  /** Of the selected objects that stand in the sheet's drawing, as far as they are alike. */
  readonly duties?: ObjectDuties;
  /** One of the selected objects leads somewhere. */
  readonly linked?: boolean;
  /** How the text of the selected objects looks, where they can hold any. */
  readonly letters?: ObjectLetters;
  /** What is told of the selected chart, where there is only that. */
  readonly chart?: ChartFacts;
  readonly diagram?: SelectedDiagram;
  /** The cells in view, as frames of objects count. */
  readonly view: Box;
}

export function objectsState(session: SheetSession, window: GridWindow): ObjectsState {
  const selected = selectedObjects(session);
  const [only, ...others] = selected;
  const corner = cornerOf(window, only);
  const written = others.length === 0 ? only : undefined;
  const text = written && shapeText(session.book, session.sheet, written.id);
  const ids = new Set(selected.map(({ id }) => id));
  const letters = only && objectLetters(session.book, session.sheet, ids, session.objects.writing);
  return {
    all: allOf(objectsOf(session)),
    selected: selected.map(object => toldOf(object, object.format)),
    isNew: session.objects.isNew,
    corner,
    linked: linkOfSelected(session) !== undefined,
    unit: window.look.scale * pixelsPerPoint,
    mirrored: window.mirrored,
    view: viewOf(window, corner),
    ...dutiesOf(selected),
    ...(letters && { letters }),
    ...(text && { text: { ...text, id: written.id, box: boxOfObject(window, textRoom(written)) } }),
  };
}

/** Where a shape has its text before that is turned around its own middle: forms may keep it away from their corners. */
function textRoom({ box, rotation, format }: SheetObject): Box {
  const frame = turnedBox(box, rotation);
  const { autoShapeType: preset, shapeAdjustments } = format;
  const form = preset ? presetShape(preset) : undefined;
  if (!form) return frame;
  const room = new SizedShape(form, frame.width, frame.height, shapeAdjustments).textBox();
  const [width, height] = [room.right - room.left, room.bottom - room.top];
  const away = turned(
    { x: (room.left + room.right - frame.width) / 2, y: (room.top + room.bottom - frame.height) / 2 },
    rotation,
  );
  const middle = { x: frame.x + frame.width / 2 + away.x, y: frame.y + frame.height / 2 + away.y };
  return { x: middle.x - width / 2, y: middle.y - height / 2, width, height };
}

function dutiesOf(selected: readonly SheetObject[]): Pick<ObjectsState, 'duties'> {
  const drawn = selected.filter(({ id, group }) => isDrawn(id) && !group);
  const [first] = drawn;
  if (!first) return {};
  const alike = (duty: 'locked' | 'printed' | 'follows') => drawn.every(each => each[duty] === first[duty]);
  return {
    duties: {
      ...(alike('locked') && { locked: first.locked }),
      ...(alike('printed') && { printed: first.printed }),
      ...(alike('follows') && { follows: first.follows }),
    },
  };
}

/** Made once for a list, which stays the same until an object changes. */
const allOf = remembered((objects: readonly SheetObject[]): readonly DrawnObject[] =>
  withMembers(objects).map(object => toldOf(object, {})),
);

/** A frozen or split sheet has several: this is that of the part with the object. */
function cornerOf(window: GridWindow, object: SheetObject | undefined): Point {
  const { scroll, look, mirrored } = window;
  const box = object?.box ?? { x: 0, y: 0, width: 0, height: 0 };
  const shown = boxOfObject(window, box);
  const unit = look.scale * pixelsPerPoint;
  const across = (mirrored ? box.x + box.width : -box.x) * unit;
  return { x: shown.x + scroll.x + across, y: shown.y + scroll.y - box.y * unit };
}

function viewOf({ headings, scroll, look, mirrored, place }: GridWindow, corner: Point): Box {
  const [width, height] = [place.width - headings.width, place.height - headings.height];
  const x = mirrored ? corner.x - scroll.x - width : scroll.x + headings.width - corner.x;
  const y = scroll.y + headings.height - corner.y;
  const unit = look.scale * pixelsPerPoint;
  return { x: x / unit, y: y / unit, width: width / unit, height: height / unit };
}

const kinds = { connector: 'line', picture: 'picture', group: 'group', frame: 'frame' } as const;

/** Lines may also be stored as shapes. */
const kindOf = ({ kind, format }: SheetObject): DrawnObject['kind'] => {
  if (kind !== 'shape' && kind !== 'textBox') return kinds[kind];
  return connectorTypeOf(format.autoShapeType) ? 'line' : kind;
};

function toldOf(object: SheetObject, format: DrawnObject['format']): DrawnObject {
  const { id, name, kind, box, rotation, group, format: own } = object;
  return {
    id,
    name,
    kind: kindOf(object),
    frame: { ...turnedBox(box, rotation), rotation },
    ...(group && { group }),
    locks: { turn: kind === 'frame' || cellOfNoteObject(id) !== undefined },
    format: own.hidden ? { ...format, hidden: true } : format,
  };
}
