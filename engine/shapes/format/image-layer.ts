// The picture that lies behind one whose pixels were changed: without it there would be no way back, and each effect would
// lie on top of the one before.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';

const extension = '{BEBA8EAE-BF5A-486C-A8C5-ECC9F3942E4B}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2010/main';

/** The id of the relationship that leads to the first picture; nothing for a `blip` that shows it itself. */
export const originalPictureId = (blip: XmlNode | undefined): string | undefined =>
  attrIfAny(descendants(child(blip, 'extLst'), 'imgLayer')[0], 'embed');

const storedOriginal = (blip: LosslessNode): string | undefined =>
  attribute(walk(blip, 'imgLayer')[0], 'embed');

/** `blip` shows what was made of the picture that `old` shows. A drawing has no pixels to go back to. */
export function keepOriginal(blip: LosslessNode, old: LosslessNode): void {
  const original = storedOriginal(old) ?? attribute(old, 'embed');
  if (!original || walk(old, 'svgBlip').length > 0) return;
  const layer = create('a14:imgLayer', { 'r:embed': original });
  const properties = create('a14:imgProps', { 'xmlns:a14': namespace }, [layer]);
  setChild(opened(blip), create('a:extLst', {}, [create('a:ext', { uri: extension }, [properties])]));
}

/** Shows the first picture again; a `blip` that never showed another stays as it is. */
export function restoreOriginal(blip: LosslessNode): void {
  const original = storedOriginal(blip);
  const list = first(blip, 'extLst');
  if (!original || !list) return;
  setAttribute(blip, attributeName(blip, 'embed') ?? 'r:embed', original);
  for (const each of elements(list)) if (walk(each, 'imgLayer').length > 0) remove(list, each);
  if (elements(list).length === 0) removeChildren(blip, 'extLst');
}
