// Takes away what a shape says about its look, so that its style and layout show again.

import { attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { dropHiddenFill } from '#drawing/write/hidden-paint.ts';
import { shapeProperties } from './edit-shape.ts';

export type FormattingKind = 'fill' | 'line' | 'effects' | '3d' | 'text';

/** Clears kinds of formatting; the arrowheads of a line stay. */
export function clearDirectFormatting(shape: LosslessNode, kinds: readonly FormattingKind[]): void {
  const properties = shapeProperties(shape);
  if (properties !== undefined) {
    if (kinds.includes('fill')) clearFill(properties);
    if (kinds.includes('effects')) removeChildren(properties, 'effectLst');
    if (kinds.includes('3d')) removeChildren(properties, 'scene3d', 'sp3d');
    if (kinds.includes('line')) clearLine(properties);
  }
  if (kinds.includes('text')) clearText(shape);
}

/** Has the fill of the style, or the background, show through; one that was kept when it was hidden goes too. */
export function clearFill(properties: LosslessNode): void {
  removeChildren(properties, 'solidFill');
  dropHiddenFill(properties);
}

function clearLine(properties: LosslessNode): void {
  const line = first(properties, 'ln');
  if (line === undefined) return;
  const ends = elements(line).filter(each => hasLocalName(each, 'headEnd') || hasLocalName(each, 'tailEnd'));
  if (ends.length === 0) removeChildren(properties, 'ln');
  else setChild(properties, create(line.name, {}, ends));
}

/** Language and links belong to the text, all other run properties to its look. */
function clearText(shape: LosslessNode): void {
  for (const holder of [...walk(shape, 'r'), ...walk(shape, 'fld'), ...walk(shape, 'br')]) {
    const properties = first(holder, 'rPr');
    if (properties === undefined) continue;
    const kept = attributeEntries(properties).filter(([name]) => name === 'lang' || name === 'altLang');
    const links = elements(properties).filter(each => /:?hlink(?:Click|MouseOver)$/.test(each.name));
    setChild(holder, create(properties.name, Object.fromEntries(kept), links));
  }
}
