// Diagrams that get another size: the resized one itself, or those within a resized group.
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { placeOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { outOfGroups } from '#shapes/place/group-transform.ts';
import type { FrameSize } from '#smartart/edit/refit-drawing.ts';
import { diagramIn, refitDiagram } from '#smartart/edit/stored-diagram.ts';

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
  const before = diagrams.map(({ id: own, frame }) => ({
    own,
    frame: parseElement(frame.xml),
    size: seenSize(scope, part, own),
  }));
  return () =>
    changeDeckParts(scope.parts, parts => {
      for (const { own, frame, size } of before)
        refitDiagram(diagramIn(parts, part.slice(1), frame), size, seenSize(scope, part, own));
    });
}

/** In which a diagram is seen on its slide. */
export function seenSize(scope: EditScope, part: string, id: string): FrameSize {
  const text = scope.text(part);
  const owner = shapeWithId(text, id);
  const view = readShapeView(scope.parts, part, text, owner);
  const { cx: width, cy: height } = outOfGroups(boxOfView(view), placeOf(text, owner).groups);
  return { width, height };
}
