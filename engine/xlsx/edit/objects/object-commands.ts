// What people do with the pictures, shapes and charts of a worksheet: move, size, turn, mirror, order and delete them.
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { editParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { elementChildren, type RawElement, rawChild, xsdBoolean } from '#xlsx/raw-xml/element.ts';
import { anchorsOf, drawingPart, editDrawing, rawContent, removeChildren } from './drawing-edit.ts';
import { isQuarterTurn, placeAnchor } from './place-anchor.ts';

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
  editDrawing(editor, sheet, tr('Move Object'), root => {
    for (const { id, before, box, flipsH, flipsV } of objects) {
      for (const anchor of anchorsOf(root, new Set([id]))) {
        placeAnchor(anchor, before, box, geometry);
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
        const before = Number(transform.attrs.get('rot') ?? 0) / 60_000;
        const after = (((before + degrees) % 360) + 360) % 360;
        const turned = isQuarterTurn(before) === isQuarterTurn(after) ? box : onItsSide(box);
        if (after === 0) transform.attrs.delete('rot');
        else transform.attrs.set('rot', String(Math.round(after * 60_000)));
        placeAnchor(anchor, box, turned, geometry);
      }
    }
  });
}

export function flipObjects(
  editor: WorkbookEditor,
  sheet: SheetRef,
  ids: readonly string[],
  axis: 'horizontal' | 'vertical',
): void {
  editDrawing(editor, sheet, tr('Flip'), root => {
    for (const anchor of anchorsOf(root, new Set(ids))) {
      const transform = transformOf(anchor);
      if (transform) flip(transform, axis === 'horizontal' ? 'flipH' : 'flipV');
    }
  });
}

/** In front of all others, or behind them; several keep their order. */
export function orderObjects(
  editor: WorkbookEditor,
  sheet: SheetRef,
  ids: readonly string[],
  to: 'front' | 'back',
): void {
  editDrawing(editor, sheet, to === 'front' ? tr('Bring to Front') : tr('Send to Back'), root => {
    const moved = anchorsOf(root, new Set(ids));
    removeChildren(root, moved);
    if (to === 'front') root.children.push(...moved);
    else root.children.unshift(...moved);
  });
}

/** With the parts that nothing else in the workbook uses. */
export function deleteObjects(editor: WorkbookEditor, ref: SheetRef, ids: readonly string[]): void {
  if (ids.length === 0) return;
  const label = tr('Delete');
  editor.transact(label, () => {
    editDrawing(editor, ref, label, root => removeChildren(root, anchorsOf(root, new Set(ids))));
    const drawing = drawingPart(editor, editor.sheet(ref));
    editParts(editor, parts => {
      const named = namedLinks(parts.read(drawing).root);
      const orphans = editor.book.package
        .relationships(drawing)
        .filter(link => !named.has(link.id) && /\/(chart|chartEx|image|hyperlink)$/.test(link.type));
      parts.unlinkIds(drawing, new Set(orphans.map(link => link.id)));
      const left = new Set(parts.names().flatMap(name => parts.links(name).map(link => link.part)));
      for (const { target, external } of orphans) {
        if (!external && !left.has(target) && parts.has(target)) parts.removeTree(target);
      }
    });
  });
}

/** Every id of a link that stands in an attribute. */
function namedLinks(root: RawElement): ReadonlySet<string> {
  const ids = new Set<string>();
  const visit = (element: RawElement) => {
    for (const [name, value] of element.attrs) if (name.includes(':')) ids.add(value);
    for (const each of elementChildren(element)) visit(each);
  };
  visit(root);
  return ids;
}

function transformOf(anchor: RawElement): RawElement | undefined {
  const content = rawContent(anchor);
  return rawChild(rawChild(content, 'spPr') ?? rawChild(content, 'grpSpPr'), 'xfrm');
}

function flip({ attrs }: RawElement, name: 'flipH' | 'flipV'): void {
  if (xsdBoolean(attrs.get(name), false)) attrs.delete(name);
  else attrs.set(name, '1');
}

const onItsSide = ({ x, y, width, height }: Box): Box => ({
  x: x + (width - height) / 2,
  y: y + (height - width) / 2,
  width: height,
  height: width,
});
