// What people do with the pictures, shapes and charts of a worksheet: move, size, turn, mirror, order and delete them.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { isOn, orientationOf } from '#shapes/place/group-transform.ts';
import { membersOf } from '#shapes/place/grouping.ts';
import { transformOf as transformIn, writeOrientation } from '#shapes/place/write-box.ts';
import { diagramIn } from '#smartart/edit/stored-diagram.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { removeFrames } from '#xlsx/edit/slicers/remove-frames.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { isQuarterTurn, placeAnchor } from './anchors/place-anchor.ts';
import { releaseEnds } from './connectors/renamed-ends.ts';
import { namesOfFrames } from './copy-objects.ts';
import { fitDiagram } from './diagrams/fit-diagram.ts';
import { anchorsOf, contentOf, editDrawing, objectsWithin, removeChildren } from './drawing-edit.ts';

/** What an object covers, in points. */
export interface MovedObject {
  readonly id: string;
  readonly before: Box;
  readonly box: Box;
  /** Pulled over its opposite side. */
  readonly flipsH?: boolean;
  readonly flipsV?: boolean;
}

/** `geometry` is in points. */
export function moveObjects(
  editor: WorkbookEditor,
  sheet: SheetRef,
  objects: readonly MovedObject[],
  geometry: SheetGeometry,
): void {
  if (objects.length === 0) return;
  editDrawing(editor, sheet, tr('Move Object'), (root, parts, part) => {
    for (const { id, before, box, flipsH, flipsV } of objects) {
      for (const anchor of anchorsOf(root, new Set([id]))) {
        placeAnchor(anchor, before, box, geometry);
        fitDiagram({ parts, part, anchor }, before, box);
        const transform = transformOf(anchor);
        if (transform && flipsH) flip(transform, 'flipH');
        if (transform && flipsV) flip(transform, 'flipV');
      }
    }
  });
}

/** By so many degrees, clockwise. Charts don't turn. */
export function turnObjects(
  editor: WorkbookEditor,
  sheet: SheetRef,
  objects: readonly { readonly id: string; readonly box: Box }[],
  degrees: number,
  geometry: SheetGeometry,
): void {
  editDrawing(editor, sheet, tr('Rotate'), root => {
    for (const { id, box } of objects) {
      for (const anchor of anchorsOf(root, new Set([id]))) {
        const transform = transformOf(anchor);
        if (!transform) continue;
        const before = orientationOf(transform).rotation;
        const after = before + degrees;
        const turned = isQuarterTurn(before) === isQuarterTurn(after) ? box : onItsSide(box);
        writeOrientation(transform, { rotation: after });
        placeAnchor(anchor, box, turned, geometry);
      }
    }
  });
}

/** What moving objects over and under others is called. */
export const orderNames = {
  front: tr('Bring to Front'),
  forward: tr('Bring Forward'),
  backward: tr('Send Backward'),
  back: tr('Send to Back'),
} as const;

/**
 * In front of all others or behind them, or past the next one on that side; several keep their order. Members of a group
 * stay in it.
 */
export function orderObjects(
  editor: WorkbookEditor,
  sheet: SheetRef,
  ids: readonly string[],
  to: keyof typeof orderNames,
): void {
  editDrawing(editor, sheet, orderNames[to], root => {
    const found = objectsWithin(root, new Set(ids));
    for (const [parent, moved] of Map.groupBy(found, ({ groups }) => groups.at(-1) ?? root)) {
      const siblings = parent === root ? elements(root) : membersOf(parent);
      const chosen = moved.map(({ anchor, object }) => (parent === root ? anchor : object));
      const ordered = reordered(siblings, new Set(chosen), to);
      const places = new Set<LosslessNode['children'][number]>(siblings);
      let at = 0;
      parent.children = parent.children.map(each => (places.has(each) ? ordered[at++]! : each));
    }
  });
}

function reordered(
  all: readonly LosslessNode[],
  moved: ReadonlySet<LosslessNode>,
  to: keyof typeof orderNames,
): readonly LosslessNode[] {
  const isMoved = (each: LosslessNode) => moved.has(each);
  const [chosen, others] = [all.filter(isMoved), all.filter(each => !isMoved(each))];
  const isPast = (each: LosslessNode, at: number) => !isMoved(each) && at > all.findLastIndex(isMoved);
  const isBefore = (each: LosslessNode, at: number) => !isMoved(each) && at < all.findIndex(isMoved);
  const next = all.find(isPast);
  const last = all.findLast(isBefore);
  const behind = {
    front: others.length,
    forward: next ? others.indexOf(next) + 1 : others.length,
    backward: last ? others.indexOf(last) : 0,
    back: 0,
  }[to];
  return others.toSpliced(behind, 0, ...chosen);
}

/** With the parts that nothing else in the workbook uses. */
export function deleteObjects(editor: WorkbookEditor, ref: SheetRef, ids: readonly string[]): void {
  if (ids.length > 0) deleteAnchors(editor, ref, root => anchorsOf(root, new Set(ids)));
}

/** Slicers and timelines, by their names. */
export function deleteFrames(editor: WorkbookEditor, ref: SheetRef, names: ReadonlySet<string>): void {
  const isNamed = (anchor: LosslessNode) => !namesOfFrames([anchor]).isDisjointFrom(names);
  if (names.size > 0) deleteAnchors(editor, ref, root => elements(root).filter(isNamed));
}

function deleteAnchors(
  editor: WorkbookEditor,
  ref: SheetRef,
  chosen: (root: LosslessNode) => readonly LosslessNode[],
): void {
  editor.transact(tr('Delete'), () => {
    let isEmpty = false;
    let frames: ReadonlySet<string> = new Set();
    editDrawing(editor, ref, tr('Delete'), (root, parts, part) => {
      const gone = chosen(root);
      frames = namesOfFrames(gone);
      removeChildren(root, gone);
      releaseEnds(root, gone);
      dropUnnamedLinks(root, parts, part);
      isEmpty = elements(root).length === 0;
    });
    if (isEmpty) dropDrawing(editor, ref);
    removeFrames(editor, ref, frames);
  });
}

/** A sheet without objects needs no drawing. */
function dropDrawing(editor: WorkbookEditor, ref: SheetRef): void {
  const { part } = editor.sheet(ref);
  editSheetMarkup(editor, ref, root => keepChildren(root, each => localName(each) !== 'drawing'));
  changeParts(editor, staged => {
    const links = staged.relationships(part).filter(({ type }) => type.endsWith('/drawing'));
    staged.unlink(part, new Set(links.map(({ id }) => id)));
  });
}

/** Pictures, charts, diagrams and addresses that no object of the drawing names any more. */
export function dropUnnamedLinks(root: LosslessNode, parts: StagedParts, part: string): void {
  const named = new Set(linksNamedIn(root));
  // No markup of the sheet names the saved drawings of diagrams.
  const drawings = elements(root).flatMap(anchor => diagramIn(parts, part, anchor)?.drawing ?? []);
  const orphans = parts.relationships(part).filter(({ id, type, target }) => {
    const isDrawn = type.endsWith('/diagramDrawing') && drawings.includes(parts.partName(target));
    return !named.has(id) && !isDrawn && droppable.test(type);
  });
  parts.unlink(part, new Set(orphans.map(({ id }) => id)));
}

const droppable = /\/(?:chart|chartEx|image|hyperlink|diagram\w+)$/;

/** Every id of a link that stands in an attribute. */
const linksNamedIn = (element: LosslessNode): string[] => [
  ...attributeEntries(element).flatMap(([name, value]) => (name.includes(':') ? [value] : [])),
  ...elements(element).flatMap(linksNamedIn),
];

/** Nothing for charts and tables, which neither turn nor are mirrored. */
function transformOf(anchor: LosslessNode): LosslessNode | undefined {
  const content = contentOf(anchor);
  return content && localName(content) !== 'graphicFrame' ? transformIn(content) : undefined;
}

const flip = (transform: LosslessNode, name: 'flipH' | 'flipV') =>
  writeOrientation(transform, { [name]: !isOn(transform, name) });

/** The same middle with width and height exchanged. */
export const onItsSide = ({ x, y, width, height }: Box): Box => ({
  x: x + (width - height) / 2,
  y: y + (height - width) / 2,
  width: height,
  height: width,
});
