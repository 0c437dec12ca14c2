// Marks a shape that a slide took over from its layout or master.
import { opened } from '#core/lossless/edit.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, identityOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { type PromotionMarker, promotionExtension } from '#pptx/stored/drawing/promotion-marker.ts';

/** Notes where a shape came from, so that the slide doesn't show it twice. */
export function markPromoted(scope: EditScope, part: string, id: string, marker: PromotionMarker): void {
  editShape(scope, part, id, shape => {
    if (placeholderOf(shape) !== undefined) throw new Error('Placeholders are filled, not taken over');
    const extensions = ensure(opened(identityOf(shape)), 'a:extLst');
    opened(extensions).children.push(parseElement(promotionExtension(marker)));
  });
}
