// Objects of other programs whose picture lies in their slide's older drawing: a copy takes it along as its own.
import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { addLink } from '#pptx/building/package-links.ts';
import { identityOf } from '#pptx/edit/shapes/edit-shape.ts';
import { previewPicture } from '#pptx/edit/worksheets/worksheet-frame.ts';
import { type CopyRoute, cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { drawnPicture } from '#pptx/stored/drawing/older-drawings.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';

/** `copy` is on its way to the route's destination, where that drawing isn't. */
export function takeObjectPictures(copy: LosslessNode, route: CopyRoute): void {
  const frames = [copy, ...walk(copy, 'graphicFrame')];
  for (const frame of new Set(frames)) {
    for (const object of walk(frame, 'oleObj')) {
      const older = attribute(object, 'spid');
      if (older === undefined) continue;
      removeAttribute(object, 'spid');
      const place = first(frame, 'xfrm');
      const picture = place && walk(frame, 'pic').length === 0 ? olderPicture(route, older) : undefined;
      if (picture) insertInOrder(object, previewPicture({ ...placeOf(frame, place!), preview: picture }));
    }
  }
}

/** The id of a new relationship to the picture that the older shape shows. */
function olderPicture(route: CopyRoute, shape: string): string | undefined {
  const { parts, destination, sourceParts, source } = route;
  const picture = changeDeckParts(sourceParts, staged => drawnPicture(staged, source.slice(1), shape));
  return picture && addLink(parts, destination, 'image', cloneRelatedPartGraph(route, `/${picture}`));
}

function placeOf(frame: LosslessNode, place: LosslessNode) {
  const [offset, extent] = [first(place, 'off'), first(place, 'ext')];
  const number = (node: LosslessNode | undefined, name: string) => Number(attribute(node, name) ?? 0);
  const identity = identityOf(frame);
  return {
    id: attribute(identity, 'id') ?? '0',
    name: attribute(identity, 'name') ?? '',
    left: number(offset, 'x'),
    top: number(offset, 'y'),
    width: number(extent, 'cx'),
    height: number(extent, 'cy'),
  };
}
