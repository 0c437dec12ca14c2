// Floating drawings become one, and come apart again. What is seen stays where it is.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { cloneTree, create, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first, parentOf } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import {
  type Drawing,
  type DrawingPlace,
  isFloating,
  newerDrawing,
} from '#docx/edit/objects/find-drawing.ts';
import { emu, namespaces } from '#docx/edit/objects/namespaces.ts';
import { placeAlong } from '#docx/edit/objects/place/positions.ts';
import { takeDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { makeRoom, setLayer } from '#docx/edit/objects/place/stack.ts';
import { effectExtentOf, groupExtent } from '#docx/edit/objects/room/turn-reserve.ts';
import { sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { keepsProportions, ownIdentity } from '#shapes/format/object-parts.ts';
import { writeLocks, writeLocksIn } from '#shapes/format/write-identity.ts';
import { boxOf, orientationOf } from '#shapes/place/group-transform.ts';
import { leaveGroup } from '#shapes/place/grouping.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { boxAround } from './change-member.ts';

/** A drawing, and where the page shows the top left corner of its frame before it is turned, in points. */
export interface PlacedDrawing {
  readonly place: DrawingPlace;
  readonly x: number;
  readonly y: number;
}

interface Found extends PlacedDrawing {
  readonly drawing: Drawing;
}

const groupable = ['wsp', 'pic', 'wgp'];

function found(edit: WordEdit, placed: PlacedDrawing): Found {
  const { place } = placed;
  const drawing = newerDrawing(edit, place);
  const kind = drawing?.content && localName(drawing.content);
  if (drawing && !isFloating(drawing))
    throw new UserFacingError(
      tr('Objects in line with text can’t be part of a group. Let the text wrap around them first.'),
    );
  if (!drawing || drawing.member || !groupable.includes(kind ?? ''))
    throw new UserFacingError(tr('One of these objects can’t be part of a group.'));
  return { ...placed, drawing };
}

/**
 * The group takes the place of one of the drawings, with the way in which text runs around it. No tracked change may have
 * inserted or deleted that one: else whoever rejects or accepts the change would lose the others with it.
 */
export const groupDrawings =
  (placed: readonly PlacedDrawing[]): WordCommand =>
  edit => {
    if (placed.length < 2) return undefined;
    const drawings = placed
      .map(each => found(edit, each))
      .sort((one, other) => layerOf(one) - layerOf(other));
    const front = drawings.at(-1)!;
    const untracked = drawings.filter(({ drawing }) => !isTracked(drawing));
    const host = hostOf(untracked.length > 0 ? untracked : drawings);
    const members = drawings.map(memberFrom);
    const { x, y, cx, cy } = groupOf(members).box;
    // Members count from the group's corner.
    for (const member of members) shift(member, -x, -y);
    const { group } = groupOf(members);
    group.children.push(...members);

    const { position } = host.drawing;
    placeAlong(host.drawing, 'positionH', x / emuPerPoint - host.x, x / emuPerPoint);
    placeAlong(host.drawing, 'positionV', y / emuPerPoint - host.y, y / emuPerPoint);
    for (const name of ['relativeHeight', 'behindDoc']) {
      const value = attribute(front.drawing.position, name);
      if (value !== undefined) setAttribute(position, name, value);
    }
    const id = newDrawingId(edit);
    show(position, group, { cx, cy }, { id, name: tr('Group {number}', { number: id }) });
    const [holder, shown] = holderOf(edit.paragraph(host.place.paragraph), host.drawing);
    holder.children[holder.children.indexOf(shown)] = alternate(host.drawing.drawing, 'wpg');

    const others = drawings.filter(each => each !== host).map(({ place }) => place);
    // Places may count the drawings of their paragraph, so the last goes first.
    for (const place of others.sort(byNumber).toReversed()) takeDrawing(place)(edit);
    return undefined;
  };

/**
 * The first in the text around which text runs: whatever else of them moved text stood behind it, so that its own
 * paragraph stays. Where text runs around none, the foremost.
 */
const hostOf = (drawings: readonly Found[]): Found =>
  drawings
    .filter(({ drawing: { position } }) =>
      elements(position).some(each => /^wrap(?!None)/.test(localName(each))),
    )
    .sort((one, other) => one.place.paragraph - other.place.paragraph)[0] ?? drawings.at(-1)!;

const isTracked = ({ around }: Drawing) =>
  around.some(each => /^(?:ins|del|move(?:To|From))$/.test(localName(each)));

function groupOf(members: readonly LosslessNode[]) {
  const group = create('wpg:wgp', {}, [create('wpg:cNvGrpSpPr'), create('wpg:grpSpPr')]);
  const { x, y, width, height } = boxAround(members.map(node => ({ node })))!;
  writeBox(group, { x, y, cx: width, cy: height, ...orientationOf(undefined) });
  return { group, box: boxOf(transformOf(group))! };
}

const layerOf = ({ drawing: { position } }: Found) =>
  numberOf(position, 'relativeHeight') - (numberOf(position, 'behindDoc') === 1 ? 2 ** 32 : 0);

const countOf = ({ id }: DrawingPlace) => Number(/@(\d+)/.exec(id)?.[1] ?? 0);
const byNumber = (one: DrawingPlace, other: DrawingPlace) => countOf(one) - countOf(other);

/** The drawing's content as a group holds it: named there, and placed in EMU of the page. */
function memberFrom({ drawing, x, y }: Found): LosslessNode {
  const { content, position } = drawing;
  const copy = cloneTree(content!);
  const { width, height } = sizeOf(drawing);
  const [properties, identity] = [first(position, 'docPr'), ownIdentity(copy)];
  for (const name of ['id', 'name', 'descr', 'title']) {
    const value = attribute(properties, name);
    if (identity && value !== undefined) setAttribute(identity, name, value);
  }
  // Outside of groups the frame says it.
  if (keepsProportions(position)) writeLocks(copy, { noChangeAspect: true });
  const member = hasLocalName(copy, 'wgp') ? renamed(copy, 'grpSp') : copy;
  const frame = { x: emu(x), y: emu(y), cx: emu(width), cy: emu(height) };
  writeBox(member, { ...frame, ...orientationOf(transformOf(member)) });
  return member;
}

function shift(member: LosslessNode, x: number, y: number): void {
  const offset = first(transformOf(member), 'off');
  setNumbers(offset, { x: numberOf(offset, 'x') + x, y: numberOf(offset, 'y') + y });
}

const uris: Readonly<Record<string, string>> = {
  wgp: namespaces.wpg,
  wsp: namespaces.wps,
  pic: namespaces.pic,
};

/** Has a drawing's frame hold something else, of that size and name. */
function show(
  position: LosslessNode,
  content: LosslessNode,
  size: { readonly cx: number; readonly cy: number },
  named: Readonly<Record<string, string>>,
): void {
  setNumbers(first(position, 'extent'), { cx: size.cx, cy: size.cy });
  const isGroup = hasLocalName(content, 'wgp');
  const room = isGroup ? groupExtent(position, content) : effectExtentOf(first(content, 'spPr'));
  setNumbers(first(position, 'effectExtent'), room);
  // A contour and a share of the page were those of what stood here before.
  for (const each of elements(position)) {
    if (/^sizeRel/.test(localName(each))) remove(position, each);
    if (!first(each, 'wrapPolygon')) continue;
    const wrapText = attribute(each, 'wrapText') ?? 'bothSides';
    position.children[position.children.indexOf(each)] = create(sameNamespace(position, 'wrapSquare'), {
      wrapText,
    });
  }
  setChild(position, create(sameNamespace(position, 'docPr'), named));
  const data = first(first(position, 'graphic'), 'graphicData')!;
  const uri = uris[localName(content)];
  if (uri !== undefined) setAttribute(data, 'uri', uri);
  data.children = [content];
}

/** What is replaced to show another drawing, and the element that holds it: both versions of the drawing, if there are. */
function holderOf(
  paragraph: LosslessNode,
  { around, drawing }: Drawing,
): readonly [LosslessNode, LosslessNode] {
  const both = around.findLast(each => hasLocalName(each, 'AlternateContent')) ?? drawing;
  return [parentOf(paragraph, both)!, both];
}

/** Programs that don't know such drawings pass over them. */
function alternate(drawing: LosslessNode, requires: 'wps' | 'wpg'): LosslessNode {
  const choice = create('mc:Choice', { [`xmlns:${requires}`]: namespaces[requires], Requires: requires }, [
    drawing,
  ]);
  const made = create('mc:AlternateContent', {}, [choice]);
  declarePrefixes(made, namespaces, {});
  return made;
}

const drawn = ['wsp', 'pic', 'grpSp', 'graphicFrame'];

/** Every member of the group becomes a drawing beside the text. */
export const ungroupDrawing =
  (placed: PlacedDrawing): WordCommand =>
  edit => {
    const { drawing } = found(edit, placed);
    const group = drawing.content!;
    if (!hasLocalName(group, 'wgp')) return undefined;
    const [holder, shown] = holderOf(edit.paragraph(placed.place.paragraph), drawing);
    const origin = boxOf(transformOf(group)) ?? { x: 0, y: 0 };
    const members = elements(group).filter(each => drawn.includes(localName(each)));
    makeRoom(drawing, edit, members.length - 1);
    const layer = numberOf(drawing.position, 'relativeHeight');
    const freed = members.map((member, at) => {
      leaveGroup(member, group);
      return freedMember(member, { ...placed, drawing }, origin, newDrawingId(edit), layer + at);
    });
    holder.children.splice(holder.children.indexOf(shown), 1, ...freed);
    return undefined;
  };

function freedMember(
  member: LosslessNode,
  { drawing, x, y }: Found,
  origin: { readonly x: number; readonly y: number },
  id: string,
  layer: number,
): LosslessNode {
  const copy = cloneTree(drawing.drawing);
  const position = first(copy, 'anchor')!;
  const own: Drawing = { ...drawing, drawing: copy, position, vml: undefined };
  const box = boxOf(transformOf(member))!;
  const [dx, dy] = [(box.x - origin.x) / emuPerPoint, (box.y - origin.y) / emuPerPoint];
  placeAlong(own, 'positionH', dx, x + dx);
  placeAlong(own, 'positionV', dy, y + dy);
  setLayer(own, layer);
  const identity = ownIdentity(member);
  const texts = ['descr', 'title'].flatMap(name => {
    const text = attribute(identity, name);
    return text ? [[name, text] as const] : [];
  });
  const name = attribute(identity, 'name') || tr('Shape {number}', { number: id });
  const named = { id, name, ...Object.fromEntries(texts) };
  setNumbers(first(transformOf(member), 'off'), { x: 0, y: 0 });
  writeLocksIn(position, sameNamespace(position, 'cNvGraphicFramePr'), 'a:graphicFrameLocks', {
    noChangeAspect: keepsProportions(member),
  });
  const isGroup = hasLocalName(member, 'grpSp');
  show(position, isGroup ? renamed(member, 'wgp') : member, box, named);
  if (hasLocalName(member, 'graphicFrame')) setChild(position, first(member, 'graphic')!);
  if (hasLocalName(member, 'pic') || hasLocalName(member, 'graphicFrame')) {
    declarePrefixes(copy, namespaces, {});
    return copy;
  }
  return alternate(copy, isGroup ? 'wpg' : 'wps');
}
