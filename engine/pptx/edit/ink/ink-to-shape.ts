// Ink that becomes a shape.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { findShape } from '#pptx/edit/shapes/edit-shape.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';

/** Ink that gets a look which only shapes have goes on as the shape that stands for it. */
export function inkToShape(scope: EditScope, part: string, id: string): void {
  const before = scope.text(part);
  const owner = findShape(before, scope.shapeId(part, id));
  if (!owner?.alternate?.contentPart || !isElement(owner.frame, 'p', 'sp')) return;
  const { start, end } = spanOf(owner);
  scope.rewrite(part, text => text.slice(0, start) + owner.frame.xml + text.slice(end));
  releaseDeletedShapeRelationships(scope.parts, part, before, scope.text(part));
}
