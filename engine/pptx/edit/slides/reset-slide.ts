// Gives the placeholders of a slide the places and looks of its layout again.

import { attributeEntries } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { clearDirectFormatting } from '#pptx/edit/shapes/clear-formatting.ts';
import { editPart, placeholderOf, shapeProperties } from '#pptx/edit/shapes/edit-shape.ts';
import { fitPicture, heldPictures } from './fit-picture.ts';

/** What a paragraph is, however it looks. */
const ownOfParagraphs = new Set(['lvl', 'rtl']);

/** Texts, pictures and tables stay, with their levels and links; shapes outside placeholders stay as they are. */
export function resetPlaceholders(scope: EditScope, slide: string): void {
  const pictures = heldPictures(scope, slide);
  editPart(scope, slide, root => {
    for (const shape of first(first(root, 'cSld'), 'spTree')?.children ?? []) {
      if (typeof shape === 'string') continue;
      if (!placeholderOf(shape) || hasLocalName(shape, 'graphicFrame')) continue;
      const properties = shapeProperties(shape);
      if (properties) opened(properties).children = [];
      if (hasLocalName(shape, 'sp')) resetText(shape);
    }
  });
  for (const picture of pictures) fitPicture(scope, slide, picture);
}

function resetText(shape: LosslessNode): void {
  clearDirectFormatting(shape, ['text']);
  const body = first(shape, 'txBody');
  if (!body) return;
  // Text that had to shrink doesn't fit any better now.
  const fit = first(first(body, 'bodyPr'), 'normAutofit');
  setChild(body, create('a:bodyPr', {}, fit ? [fit] : []));
  setChild(body, create('a:lstStyle'));
  for (const properties of walk(body, 'pPr')) {
    const kept = attributeEntries(properties).filter(([name]) => ownOfParagraphs.has(name));
    Object.assign(properties, create(properties.name, Object.fromEntries(kept)));
  }
}
