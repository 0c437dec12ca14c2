// Connectors name the points of a shape by number: when points come or go, they are led to the same ones as before.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { distance, type Point } from '#drawing/outlines/outline.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';

type Sites = readonly (Point | undefined)[];

/** Which site after the change is the one that had that number before; both lists are places on the slide. */
function siteAfter(site: number, before: Sites, after: readonly Point[]): number {
  const isKept = (one: Point | undefined, other: Point | undefined) =>
    one !== undefined && other !== undefined && distance(one, other) < 10;
  const grown = after.length - before.length;
  const fromEnd = site + grown;
  if (isKept(before[site], after[site])) return site;
  if (isKept(before[site], after[fromEnd])) return fromEnd;
  // One point was moved: all others are where they were.
  const isSameList = grown === 0 && before.filter((at, index) => !isKept(at, after[index])).length === 1;
  const at = before[site];
  if (isSameList || !at) return Math.min(site, after.length - 1);
  const distances = after.map(point => distance(at, point));
  return distances.indexOf(Math.min(...distances));
}

export function renumberSites(
  scope: EditScope,
  part: string,
  id: string,
  before: Sites,
  after: readonly Point[],
): void {
  for (const { frame, id: connector } of nativeShapes(scope.text(part))) {
    if (!isElement(frame, 'p', 'cxnSp') || !endsAt(parseElement(frame.xml), id).length) continue;
    editShape(scope, part, connector, shape => {
      for (const end of endsAt(shape, id))
        setAttribute(end, 'idx', String(siteAfter(Number(attribute(end, 'idx') ?? 0), before, after)));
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
