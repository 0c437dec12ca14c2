// Diagrams that get another size: the resized one itself, or those within a resized group.
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { placeOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { outOfGroups } from '#shapes/place/group-transform.ts';
import { redrawDiagram } from './redraw-diagram.ts';

/** To be asked before a shape is resized; the answer fits the drawings of its diagrams once it has its new size. */
export function diagramsToRedraw(scope: EditScope, part: string, id: string): () => void {
  const text = scope.text(part);
  const { start, end } = spanOf(shapeWithId(text, scope.shapeId(part, id)));
  const diagrams = nativeShapes(text).filter(
    ({ frame }) =>
      frame.localName === 'graphicFrame' &&
      frame.start >= start &&
      frame.end <= end &&
      /[<:]relIds\b/.test(frame.xml),
  );
  const before = diagrams.map(owner => ({ id: owner.id, ...shown(scope, part, owner.id) }));
  return () => {
    for (const { id: own, diagram, size } of before)
      if (diagram) redrawDiagram(scope, diagram, size, shown(scope, part, own).size);
  };
}

/** A diagram with the size in which it is seen on the slide, in EMU. */
function shown(scope: EditScope, part: string, id: string) {
  const text = scope.text(part);
  const owner = shapeWithId(text, id);
  const view = readShapeView(scope.parts, part, text, owner);
  const { cx: width, cy: height } = outOfGroups(boxOfView(view), placeOf(text, owner).groups);
  return { diagram: view.diagram, size: { width, height } };
}
