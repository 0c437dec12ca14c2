// Connectors name the sites of a shape by number: when these come or go, they are led to the same ones as before.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';
import { renumberedSite } from '#shapes/place/renumbered-site.ts';

type Sites = Parameters<typeof renumberedSite>[1];

export function renumberSites(scope: EditScope, part: string, id: string, before: Sites, after: Sites): void {
  for (const { frame, id: connector } of nativeShapes(scope.text(part))) {
    if (!isElement(frame, 'p', 'cxnSp') || !endsAt(parseElement(frame.xml), id).length) continue;
    editShape(scope, part, connector, shape => {
      for (const end of endsAt(shape, id))
        setAttribute(end, 'idx', String(renumberedSite(Number(attribute(end, 'idx') ?? 0), before, after)));
    });
  }
}

/** The ends of a connector that are attached to a shape. */
function endsAt(connector: LosslessNode, shapeId: string): readonly LosslessNode[] {
  const properties = first(first(connector, 'nvCxnSpPr'), 'cNvCxnSpPr');
  return [first(properties, 'stCxn'), first(properties, 'endCxn')].filter(
    end => end !== undefined && attribute(end, 'id') === shapeId,
  ) as LosslessNode[];
}
