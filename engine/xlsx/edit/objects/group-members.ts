// Single members of a group on a worksheet: placed, deleted, and taken out as objects of their own to be copied. The group
// is as large as what it holds afterwards, and all else stays where it is seen.
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { groupTransformOf, intoGroups, orientationOf, outOfGroups } from '#shapes/place/group-transform.ts';
import { leaveGroup, membersOf, refitGroups } from '#shapes/place/grouping.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { placeAnchor } from './anchors/place-anchor.ts';
import { releaseEnds } from './connectors/renamed-ends.ts';
import { drawingPart, editDrawing, type FoundObject, objectsWithin } from './drawing-edit.ts';
import { anchorFor, boxesOf, coveredBy, idOf } from './group-objects.ts';
import { dropUnnamedLinks } from './object-commands.ts';

/** Frames are in points of the sheet, as is `geometry`. */
export function placeMembers(
  editor: WorkbookEditor,
  ref: SheetRef,
  frames: ReadonlyMap<string, ObjectFrame>,
  geometry: SheetGeometry,
): void {
  if (frames.size === 0) return;
  const boxes = boxesOf(editor.book, editor.sheet(ref), geometry);
  editDrawing(editor, ref, tr('Move Object'), root => {
    for (const [id, frame] of frames)
      for (const found of objectsWithin(root, new Set([id]))) placeMember(found, frame, boxes, geometry);
  });
}

/** `boxes` has what each object of the sheet covers, and learns what the group does now. */
export const placeMember = (
  found: FoundObject,
  frame: ObjectFrame,
  boxes: Map<string, Box>,
  geometry: SheetGeometry,
): void => inFittingGroup(found, boxes, geometry, () => placeWithin(found, frame));

function placeWithin({ object, groups }: FoundObject, frame: ObjectFrame): void {
  const around = groups.flatMap(group => groupTransformOf(group) ?? []);
  const own = orientationOf(transformOf(object));
  const { flipH, flipV } = outOfGroups({ x: 0, y: 0, cx: 0, cy: 0, ...own }, around);
  const { rotation, flippedX = false, flippedY = false } = frame;
  const [x, y, cx, cy] = [frame.x, frame.y, frame.width, frame.height].map(each => each * emuPerPoint);
  const seen = { x: x!, y: y!, cx: cx!, cy: cy!, rotation };
  writeBox(object, intoGroups({ ...seen, flipH: flipH !== flippedX, flipV: flipV !== flippedY }, around));
}

function inFittingGroup(
  { anchor, groups: [outermost, ...inner] }: FoundObject,
  boxes: Map<string, Box>,
  geometry: SheetGeometry,
  change: () => void,
): void {
  const id = outermost && idOf(outermost);
  const box = id === undefined ? undefined : boxes.get(id);
  if (!outermost || !box) return;
  // The group's own place may be out of date, since only its anchor counts.
  placeAnchor(anchor, box, box, geometry);
  change();
  refitGroups([outermost, ...inner]);
  const covered = coveredBy(outermost);
  placeAnchor(anchor, box, covered, geometry);
  boxes.set(id!, covered);
}

/** A group without members goes, too. */
export function deleteMembers(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  geometry: SheetGeometry,
): void {
  if (ids.length === 0) return;
  const boxes = boxesOf(editor.book, editor.sheet(ref), geometry);
  editDrawing(editor, ref, tr('Delete'), (root, parts, part) => {
    const gone = objectsWithin(root, new Set(ids));
    for (const found of gone) inFittingGroup(found, boxes, geometry, () => removeWithin(root, found));
    releaseEnds(
      root,
      gone.map(({ object }) => object),
    );
    dropUnnamedLinks(root, parts, part);
  });
}

function removeWithin(root: LosslessNode, { anchor, object, groups }: FoundObject): void {
  const emptied = groups.findLastIndex(group => membersOf(group).length > 1);
  const gone = groups[emptied + 1] ?? object;
  if (emptied < 0) remove(root, anchor);
  else remove(groups[emptied]!, gone);
}

/** The workbook with these members as objects of their own, as copying them needs it; it is never shown or saved. */
export function withLooseMembers(
  book: Workbook,
  sheet: Sheet,
  members: readonly SheetObject[],
  geometry: SheetGeometry,
): Workbook {
  if (members.length === 0) return book;
  const parts = new StagedParts(book.package);
  const root = first(parts.write(drawingPart({ book }, sheet)))!;
  const boxes = boxesOf(book, sheet, geometry);
  for (const { anchor, object, groups } of objectsWithin(root, new Set(members.map(({ id }) => id)))) {
    const [outermost] = groups;
    const box = outermost && boxes.get(idOf(outermost));
    if (!box) continue;
    placeAnchor(anchor, box, box, geometry);
    const alone = cloneTree(object);
    for (const group of groups.toReversed()) leaveGroup(alone, group);
    remove(groups.at(-1)!, object);
    root.children.push(anchorFor(alone, anchor, outermost, box, geometry));
  }
  return { ...book, package: changedPackage(book.package, parts) };
}
