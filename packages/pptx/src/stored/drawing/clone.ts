// Copies of stored shapes: who they are, and where they are moved.
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { childrenIn, isElement, namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { inkIdentity, shapeVariants } from '#pptx/stored/shape-index/alternate-content.ts';
import { identityElement, isShapeElement } from '#pptx/stored/shape-index/identity.ts';
import { patchNativeAlternateContent, type ShapeWriter } from '#pptx/stored/shape-index/patch-shape.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';
import { syncOlePreviewTransforms } from './ole-previews.ts';
import { nativeShapeTransformBox, setTransformChild } from './transform.ts';

/** Rewrites the object of a cloned shape's text; in alternate content its copy changes along. */
export function patchCloneObject(xml: string, writer: ShapeWriter): string {
  const next = /^<(?:[^\s:>]+:)?AlternateContent\b/.test(xml) ? patchAlternate(xml, writer) : writer(xml);
  if (next === null) throw new Error('A clone update cannot remove the cloned object');
  return next;
}

function patchAlternate(xml: string, writer: ShapeWriter): string | null {
  const bound = (['mc', 'a', 'r', 'p'] as const).map(prefix => ` xmlns:${prefix}="${namespaceOf(prefix)}"`);
  const slide = `<p:sld${bound.join('')}><p:cSld><p:spTree>${xml}</p:spTree></p:cSld></p:sld>`;
  const [owner] = nativeShapes(slide);
  if (owner?.alternate === undefined) throw new Error('Unsupported mc:AlternateContent clone');
  return patchNativeAlternateContent(owner, writer);
}

/** The identity elements of an element's shapes; those of their copies in alternate content go into `copies`. */
export function identities(root: NativeElement, copies: NativeElement[] = []): NativeElement[] {
  const found: NativeElement[] = [];
  const visit = (element: NativeElement, into: NativeElement[]) => {
    if (isElement(element, 'mc', 'AlternateContent')) {
      const [object, ...others] = shapeVariants(element);
      if (object !== undefined) visit(object, into);
      for (const other of others) visit(other, copies);
    } else if (isShapeElement(element) || isElement(element, 'p', 'contentPart')) {
      const identity = isShapeElement(element) ? identityElement(element) : inkIdentity(element);
      if (identity === undefined) throw new Error('Ambiguous native clone identity');
      into.push(identity);
      if (element.localName === 'grpSp') for (const child of element.children) visit(child, into);
    }
  };
  visit(root, found);
  return found;
}

/** The identity of each frame that holds an embedded object, with those of the pictures that stand for it. */
export function olePreviewIdentities(root: NativeElement): Map<NativeElement, NativeElement[]> {
  const found = new Map<NativeElement, NativeElement[]>();
  const previewsBelow = (element: NativeElement): NativeElement[] =>
    element.children.flatMap(child => {
      const own = isElement(child, 'p', 'oleObj') ? childrenIn(child, 'p', 'pic').map(identityElement) : [];
      return [...own.filter(each => each !== undefined), ...previewsBelow(child)];
    });
  const visit = (element: NativeElement) => {
    if (isElement(element, 'p', 'grpSp')) element.children.forEach(visit);
    const identity = isElement(element, 'p', 'graphicFrame') ? identityElement(element) : undefined;
    const previews = identity === undefined ? [] : previewsBelow(element);
    if (identity !== undefined && previews.length > 0) found.set(identity, previews);
  };
  visit(root);
  return found;
}

/** A cloned shape's text, moved by EMU. Fails for a shape without a place of its own. */
export function translateNativeClone(xml: string, by: { readonly x: number; readonly y: number }): string {
  if (!Number.isFinite(by.x) || !Number.isFinite(by.y)) throw new Error('Clone translation must be finite');
  if (by.x === 0 && by.y === 0) return xml;
  return patchCloneObject(xml, shape => {
    const box = nativeShapeTransformBox(shape);
    if (box === null) throw new Error('Clone translation requires an owned native frame');
    const place = { x: Math.round(box.x + by.x), y: Math.round(box.y + by.y) };
    if (!Number.isSafeInteger(place.x) || !Number.isSafeInteger(place.y)) {
      throw new Error('Clone translation exceeds native coordinate precision');
    }
    return syncOlePreviewTransforms(shape, setTransformChild(shape, 'off', place));
  });
}
