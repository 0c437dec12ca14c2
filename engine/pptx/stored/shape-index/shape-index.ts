// Finds the stored shapes of a slide, layout or master.
import { remembered } from '#core/lists/remembered.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { type AlternateObject, alternateContentObject } from './alternate-content.ts';
import { type ChartFrame, chartFrameOf } from './chart-frames.ts';
import { isShapeElement, shapeIdOf } from './identity.ts';
import { nativeShapeTree } from './slide-root.ts';

/** A stored shape: what an edit needs to find and rewrite it. */
export interface ShapeOwner {
  /** The shape element; in alternate content the object that edits work on. */
  readonly frame: NativeElement;
  readonly id: string;
  /** What the shape shows, when it is a chart. */
  readonly chart?: ChartFrame;
  /** Set for a shape in alternate content, whose copy must change along. */
  readonly alternate?: AlternateObject;
}

/** The place of a shape in its slide: all of it, the copy for older programs included. */
export function spanOf({ frame, alternate }: ShapeOwner): { readonly start: number; readonly end: number } {
  return alternate?.content ?? frame;
}

const shapesIn = remembered((tree: NativeElement): readonly ShapeOwner[] => {
  const found: ShapeOwner[] = [];
  collect(tree.children, found);
  return Object.freeze(found);
});

/**
 * Every shape of a slide, layout or master in document order, a group before its members; shapes without an id that
 * can be told are left out. Equal texts give the same list.
 */
export function nativeShapes(text: string): readonly ShapeOwner[] {
  const tree = nativeShapeTree(text);
  return tree === undefined ? [] : shapesIn(tree);
}

function collect(elements: readonly NativeElement[], found: ShapeOwner[]): void {
  for (const element of elements) {
    if (isElement(element, 'mc', 'AlternateContent')) {
      const alternate = alternateContentObject(element);
      if (alternate !== undefined) found.push({ frame: alternate.frame, id: alternate.id, alternate });
    } else if (isShapeElement(element)) {
      const id = shapeIdOf(element);
      const chart = element.localName === 'graphicFrame' ? chartFrameOf(element) : undefined;
      if (id !== undefined) found.push({ frame: element, id, ...(chart && { chart }) });
      if (element.localName === 'grpSp') collect(element.children, found);
    }
  }
}

/** The shape with that id; nothing when there is none. Fails when two have it: an edit must not guess. */
export function nativeShapeById(text: string, id: string | number): ShapeOwner | undefined {
  const found = nativeShapes(text).filter(owner => owner.id === String(id));
  if (found.length > 1) throw new Error(`Two shapes of the slide have the id ${id}`);
  return found[0];
}

/** Every id in use on a slide, those inside alternate content included. */
export function usedShapeIds(text: string): Set<string> {
  const ids = new Set<string>();
  const visit = (element: NativeElement) => {
    const id = isShapeElement(element) ? shapeIdOf(element) : undefined;
    if (id !== undefined) ids.add(id);
    if (isElement(element, 'p') || isElement(element, 'mc')) element.children.forEach(visit);
  };
  const tree = nativeShapeTree(text);
  if (tree !== undefined) visit(tree);
  return ids;
}
