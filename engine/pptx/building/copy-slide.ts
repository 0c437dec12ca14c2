// Copies slides within a deck.

import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { readableRoot } from '#pptx/stored/markup/readable-parts.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { registerSlidePart } from './add-slide.ts';
import { renewCommentIds, renewedId } from './copied-comments.ts';
import { attributeSplice, childNamed, elementsNamed, plainAttribute } from './find-elements.ts';
import { linksOf } from './package-links.ts';
import { copyOwnParts } from './part-graph.ts';
import type { PptxBuilder } from './pptx-builder.ts';
import { moveSlides } from './slide-order.ts';

/**
 * Puts a copy of a slide right after it, and gives the copy's part. Notes, charts, diagrams and comments are copied
 * along; pictures, films and the layout are shared. A damaged slide is copied as it is stored.
 */
export function duplicateSlide(builder: PptxBuilder, path: string): string {
  const slides = builder.getSlides();
  const index = slides.findIndex(slide => slide.path === path);
  if (index < 0 || !builder.parts.has(path)) throw new Error(`Slide not found: ${path}`);
  const copy = copyOwnParts(builder.parts, path);
  const id = registerSlidePart(builder, copy);
  moveSlides(builder, [copy], index + 1);
  if (!readableRoot(builder.getPartXml(copy)!)) return copy;
  giveIdentity(builder, copy, slides[index]!.id, id);
  renewCommentIds(builder, copy, id);
  renewShapeIds(builder, copy, id);
  return copy;
}

/** The copied shapes are shapes of their own, and comments on them know them by their new creation ids. */
function renewShapeIds(builder: PptxBuilder, path: string, slideId: number): void {
  const renew = (part: string, element: string, attribute: string) => {
    const text = builder.getPartXml(part)!;
    const splices = elementsNamed(rootElement(text), element).flatMap(mark => {
      const id = plainAttribute(mark, attribute);
      // Shapes without an id are named by one of zeros.
      return id && /^\{.*[1-9a-f]/i.test(id)
        ? [attributeSplice(mark, attribute, renewedId(id, slideId))]
        : [];
    });
    if (splices.length > 0) builder.setPartXml(part, spliced(text, splices));
  };
  renew(path, 'creationId', 'id');
  for (const { kind, external, target } of linksOf(builder.parts, path))
    if (kind === 'comments' && !external && builder.parts.has(target))
      for (const anchor of shapeAnchors) renew(target, anchor, 'creationId');
}

/** How comments name shapes, pictures, groups, tables and connectors. */
const shapeAnchors = ['spMk', 'picMk', 'grpSpMk', 'graphicFrameMk', 'cxnSpMk'];

/**
 * A slide's creation id tells it from all others, and comments name their slide by both of its ids: the copy gets
 * its own, and its comments follow.
 */
export function giveIdentity(builder: PptxBuilder, path: string, sourceId: number, id: number): void {
  const text = builder.getPartXml(path)!;
  const mark = slideCreationId(rootElement(text));
  const before = plainAttribute(mark, 'val');
  const after = before && String((Number(before) + id) % 0xffff_ffff);
  if (mark && after) builder.setPartXml(path, spliced(text, [attributeSplice(mark, 'val', after)]));
  leadComments(builder, path, sourceId, id, before && after ? { before, after } : undefined);
}

/** Comments name their slide by its number, and by its creation id, which may be another one now. */
export function leadComments(
  builder: PptxBuilder,
  path: string,
  sourceId: number,
  id: number,
  creation?: { readonly before: string; readonly after: string },
): void {
  for (const link of linksOf(builder.parts, path)) {
    const comments = link.kind === 'comments' && !link.external ? builder.getPartXml(link.target) : undefined;
    if (comments === undefined) continue;
    const markers = elementsNamed(rootElement(comments), 'sldMk');
    const splices = markers.flatMap(marker => [
      ...(plainAttribute(marker, 'sldId') === String(sourceId)
        ? [attributeSplice(marker, 'sldId', String(id))]
        : []),
      ...(creation && plainAttribute(marker, 'cId') === creation.before
        ? [attributeSplice(marker, 'cId', creation.after)]
        : []),
    ]);
    if (splices.length > 0) builder.setPartXml(link.target, spliced(comments, splices));
  }
}

/** The id in the slide's own extensions; shapes have others. */
function slideCreationId(root: NativeElement): NativeElement | undefined {
  return elementsNamed(childNamed(childNamed(root, 'cSld'), 'extLst'), 'creationId')[0];
}
