// Has a shape's line look drawn by hand, or straight again.
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { lineSketch, removeLineSketch, writeLineSketch } from '#drawing/sketch/line-sketch.ts';
import { type SketchStyle, sketchGeometry, sketchOf } from '#drawing/sketch/sketch-outline.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, shapeProperties, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { hasOutline, pathsOfShape } from './shape-outline.ts';

/** Null draws it straight. Connectors stay where they are attached. */
export function sketchLine(scope: EditScope, part: string, id: string, style: SketchStyle | null): void {
  // The seed is kept outside the callback because the second edit needs it after the first has
  // removed the sketch that held it.
  let seed = 0;
  editShape(scope, part, id, shape => {
    const properties = shapeProperties(shape);
    // The old seed must be read before the removal, so that a change of style keeps the same hand.
    // A missing seed, or one of 0, is replaced by one derived from the shape's id.
    seed = (properties && lineSketch(properties)?.seed) || seedOf(scope.shapeId(part, id));
    if (properties) removeLineSketch(properties);
  });
  if (style === null) return;
  // The text is read again after the first edit, so the new sketch starts from the straight
  // outline and not from an earlier sketch.
  const text = scope.text(part);
  const view = readShapeView(scope.parts, part, text, shapeWithId(text, scope.shapeId(part, id)));
  if (!hasOutline(view)) throw new Error(`Shape ${id} has no outline that could be sketched`);
  const size = boxOfView(view);
  const sketch = sketchOf(pathsOfShape(view, size), size, style, seed);
  // The sites come from the view of the straight shape, so connectors find the same numbers on the
  // sketched one.
  editShape(scope, part, id, shape =>
    writeLineSketch(shapeProperties(shape)!, { style, seed }, sketchGeometry(sketch, sitesOf(view), size)),
  );
}

/** The same shape is drawn in the same way, however often its edits are applied. */
const seedOf = (id: string) => Math.imul(Number(id) + 1, 0x9e3779b1) >>> 0;

/** As connectors count them. */
function sitesOf(view: SlideShape) {
  // A missing site becomes the corner 0, 0 instead of being dropped, which would shift the numbers
  // of those after it.
  const { connectionGeometry: geometry, shapeAdjustments } = view;
  const definition = geometry?.kind === 'preset' ? presetShape(geometry.preset) : geometry;
  if (!definition || !('sites' in definition)) return [];
  const { cx, cy } = boxOfView(view);
  return new SizedShape(definition, cx, cy, shapeAdjustments).sites().map(site => site ?? { x: 0, y: 0 });
}
