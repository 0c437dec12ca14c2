// Pictures, shapes and charts under the pointer: pressed, they are selected, and the page lets them be pulled.

import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { pathDistance } from '#drawing/outlines/inside.ts';
import { formOf } from '#pages/shared/objects/place/object-outline.ts';
import {
  besideMiddle,
  boxOfObject,
  objectsOf,
  selectedObjects,
  turnedBox,
} from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { ObjectLink, SheetObject } from '#xlsx/drawings/object-list.ts';
import type { PointerAnswer, PointerAt, Tool } from './tool.ts';

export const sheetObjects: Tool = ({ session, at, window, hit }) => {
  if (at.picks || (hit.zone !== 'cells' && hit.zone !== 'paper')) return undefined;
  const object = objectsOf(session).findLast(each => !each.format.hidden && isOver(window, each, at));
  if (!object) return undefined;
  const link = object.members?.findLast(each => each.link && isOver(window, each, at))?.link ?? object.link;
  const member = object.members?.findLast(each => !each.format.hidden && isOver(window, each, at));
  const tip = link && (link.tip ?? ('address' in link ? link.address : link.location));
  const isSelected = selectedObjects(session).some(({ id }) => id === object.id || id === member?.id);
  return {
    hover: { cursor: link && !isSelected && follows(at) ? 'pointer' : 'move', ...(tip && { tip }) },
    press: () => press(session, object, member, link, at),
  };
};

/** With keys, a press adds to what is selected, and with the right button it opens a menu. */
const follows = ({ shift, control, menu }: PointerAt) => !shift && !control && !menu;

/**
 * A click follows the object's link; with Ctrl it selects it, as the right button does, and then it can be pulled. In a group that is selected, a
 * click selects what lies there, and from then on the members are pressed by themselves.
 */
function press(
  session: SheetSession,
  object: SheetObject,
  member: SheetObject | undefined,
  link: ObjectLink | undefined,
  at: PointerAt,
): PointerAnswer {
  const linked = link && follows(at) && { link: 'address' in link ? link.address : `#${link.location}` };
  const selected = selectedObjects(session);
  const isWithin = selected.some(({ group }) => group === object.id);
  const { id } = isWithin ? (member ?? object) : object;
  // A group isn't selected together with its members.
  const others = selected.filter(each => isWithin === (each.group === object.id)).map(each => each.id);
  const adds = (at.shift || at.control) && !at.menu;
  const isSelected = selected.some(each => each.id === id);
  if (linked && !isSelected) return { cursor: 'pointer', ...linked };
  if (!isSelected) session.objects.select(session.sheet, adds ? [...others, id] : [id]);
  session.options.changed();
  if (!isSelected || at.menu) return { cursor: 'move', object: id };
  // With Shift or Ctrl the pointer may go on, and pulls all of them.
  if (adds) return { cursor: 'move', object: id, afterClick: others.filter(each => each !== id) };
  const isAlone = selected.length === 1;
  return { cursor: 'move', object: id, afterClick: [isAlone && member ? member.id : id], ...linked };
}

/** Over the object as it is turned; of lines and of what is hollow, only the outline counts, and of groups what they hold. */
function isOver(window: GridWindow, object: SheetObject, at: PointerAt): boolean {
  if (object.members?.length) return object.members.some(each => isOver(window, each, at));
  const { box, rotation, kind, isHollow, format } = object;
  const shown = boxOfObject(window, box);
  const { x, y } = besideMiddle(shown, rotation, at);
  const near = 5 * window.place.scale;
  if (x > shown.width / 2 + near || y > shown.height / 2 + near) return false;
  const outline =
    isHollow || kind === 'connector' || connectorTypeOf(format.autoShapeType)
      ? formOf({ frame: { ...turnedBox(shown, rotation), rotation }, format })
      : [];
  if (outline.length > 0) return pathDistance(at, outline) < near;
  return x <= shown.width / 2 + near / 2 && y <= shown.height / 2 + near / 2;
}
