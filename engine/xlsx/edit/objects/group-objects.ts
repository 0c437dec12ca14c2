// Objects of a worksheet become one, and come apart again. What is seen stays where it is.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { ownIdentity } from '#shapes/format/object-parts.ts';
import { boxOf, orientationOf } from '#shapes/place/group-transform.ts';
import { fitGroup, leaveGroup, membersOf } from '#shapes/place/grouping.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { isQuarterTurn, placeAnchor } from './anchors/place-anchor.ts';
import { anchorsOf, contentOf, DrawingError, editDrawing, removeChildren } from './drawing-edit.ts';
import { onItsSide } from './object-commands.ts';

/** What each object covers, in points, by its id. */
export function boxesOf(book: Workbook, sheet: Sheet, geometry: SheetGeometry): Map<string, Box> {
  // The geometry is in points already, so a factor of 1 leaves the boxes in points too.
  const objects = objectList(book, sheet, { geometry, pointsPerUnit: 1 });
  return new Map(objects.map(({ id, box }) => [id, box]));
}

/**
 * Gives an empty string where no id is stated, so that callers can use the answer as a map key
 * without checking it.
 */
export const idOf = (object: LosslessNode) => attribute(ownIdentity(object), 'id') ?? '';

/**
 * One above the highest id in the whole drawing, members of groups included. Ids that are missing
 * or no numbers count as 0: 2, 5 and "x" give 6, and a drawing without ids gives 1.
 */
const freeId = (root: LosslessNode) =>
  Math.max(0, ...walk(root, 'cNvPr').map(each => Number(attribute(each, 'id')) || 0)) + 1;

/** The group takes the place of the foremost object; its id is the answer. `geometry` is in points. */
export function groupObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  geometry: SheetGeometry,
): string {
  // Measured before the edit starts, so that placing one object can't change what another is taken
  // to cover.
  const boxes = boxesOf(editor.book, editor.sheet(ref), geometry);
  let made = '';
  editDrawing(editor, ref, tr('Group'), root => {
    const anchors = anchorsOf(root, new Set(ids));
    // Counts the anchors that were found, not the ids asked for; an id given twice counts once.
    if (anchors.length < 2) throw new DrawingError(tr('Select two objects or more to group them.'));
    const members = anchors.map(anchor => {
      const content = contentOf(anchor)!;
      // Content may stand deeper, as a slicer does inside mc:AlternateContent. The group is later
      // put in by its index among the anchor's own children, which such content doesn't have.
      if (!anchor.children.includes(content))
        throw new DrawingError(tr('One of these objects can’t be part of a group.'));
      setOwnBox(anchor, content, boxes.get(idOf(content)), geometry);
      return content;
    });
    // The last anchor counts as the foremost, so the order of the drawing has to be kept up to
    // here.
    const front = anchors.at(-1)!;
    // Surely there, since setOwnBox has thrown for any member without a box.
    const before = boxes.get(idOf(members.at(-1)!))!;
    const id = freeId(root);
    made = String(id);
    const group = newGroup(members[0]!, id, tr('Group {number}', { number: id - 1 }));
    // Reads the members' own transforms, so setOwnBox must have run for all of them; coveredBy
    // below needs the transform that the group gets here.
    fitGroup(group, members);
    // The group takes the exact slot of the foremost member, which must still be in the anchor for
    // its index to be found.
    front.children[front.children.indexOf(members.at(-1)!)] = group;
    group.children.push(...members);
    // The other anchors still list their former contents, which would stand in the drawing twice
    // if these anchors stayed.
    removeChildren(root, anchors.slice(0, -1));
    placeAnchor(front, before, coveredBy(group), geometry);
  });
  return made;
}

/** An anchored object's own place may be out of date, since only its anchor counts; that of a chart always is. */
function setOwnBox(
  anchor: LosslessNode,
  content: LosslessNode,
  box: Box | undefined,
  geometry: SheetGeometry,
): void {
  if (!box) throw new DrawingError(tr('One of these objects can’t be part of a group.'));
  placeAnchor(anchor, box, box, geometry);
  if (!hasLocalName(content, 'graphicFrame')) return;
  // From points to EMU, in which transforms are written: 72 points become 914400.
  const [x, y, cx, cy] = [box.x, box.y, box.width, box.height].map(each => each * emuPerPoint);
  writeBox(content, { x: x!, y: y!, cx: cx!, cy: cy!, ...orientationOf(undefined) });
}

function newGroup(like: LosslessNode, id: number, name: string): LosslessNode {
  const named = (local: string, attributes = {}, children: readonly LosslessNode[] = []) =>
    create(sameNamespace(like, local), attributes, children);
  const identity = named('nvGrpSpPr', {}, [named('cNvPr', { id, name }), named('cNvGrpSpPr')]);
  // The properties stay empty here; until fitGroup has filled them, coveredBy can't be asked about
  // the group.
  return named('grpSp', {}, [identity, named('grpSpPr')]);
}

/** What an object covers by its own transform, in points. */
export function coveredBy(object: LosslessNode): Box {
  const transform = transformOf(object);
  const { x, y, cx, cy } = boxOf(transform)!;
  const [left, top, width, height] = [x, y, cx, cy].map(each => each / emuPerPoint);
  const box = { x: left!, y: top!, width: width!, height: height! };
  // A transform states the box before turning. One of 100 by 40 at 0, 0 that is turned by 90
  // degrees covers 40 by 100 at 30, -30.
  return isQuarterTurn(orientationOf(transform).rotation) ? onItsSide(box) : box;
}

/** Gives the ids of what the groups held. */
export function ungroupObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  geometry: SheetGeometry,
): readonly string[] {
  const boxes = boxesOf(editor.book, editor.sheet(ref), geometry);
  const freed: string[] = [];
  editDrawing(editor, ref, tr('Ungroup'), root => {
    for (const anchor of anchorsOf(root, new Set(ids))) {
      const group = contentOf(anchor)!;
      const box = boxes.get(idOf(group));
      // Whatever is no group is passed over, so a mixed selection comes apart as far as it can.
      if (!hasLocalName(group, 'grpSp') || !box) continue;
      placeAnchor(anchor, box, box, geometry);
      const members = membersOf(group);
      // All members leave before any anchor is made, since anchorFor measures a member by its own
      // transform, which must no longer depend on the group.
      for (const member of members) leaveGroup(member, group);
      const anchors = members.map(member => anchorFor(member, anchor, group, box, geometry));
      // The new anchors stand where the old one stood, so the members stay between the same
      // neighbors in front and behind.
      root.children.splice(root.children.indexOf(anchor), 1, ...anchors);
      freed.push(...members.map(idOf));
    }
  });
  return freed;
}

/** An anchor like that of the group, around what was a member of it. */
export function anchorFor(
  member: LosslessNode,
  anchor: LosslessNode,
  group: LosslessNode,
  box: Box,
  geometry: SheetGeometry,
): LosslessNode {
  const at = anchor.children.indexOf(group);
  // Taken out before cloning, so that the group's whole tree isn't copied for each member. The
  // original anchor keeps its children.
  const empty = { ...anchor, children: anchor.children.filter(each => each !== group) };
  const own = cloneTree(empty);
  own.children.splice(at, 0, member);
  placeAnchor(own, box, coveredBy(member), geometry);
  return own;
}
