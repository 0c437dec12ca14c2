// A diagram as the drawing that was saved for it, or its layout, shows it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { child } from '#core/xml/node.ts';
import type { DrawingGraphic } from '#docx/model/drawing.ts';
import { relatedUri } from '#docx/read/drawings/pictures/picture-data.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { drawnDiagram } from '#objects/diagrams/drawn-diagram.ts';
import { withBackground } from '#smartart/drawing/background.ts';
import { diagramScene } from '#smartart/drawing/scene.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emuPerPoint } from '#types/units.ts';

interface DiagramTools {
  readonly package: OfficePackage;
  readonly measure: TextMeasurer;
}

/** The diagram's shapes in its frame. */
export function diagramPrimitives(
  { data, drawing, laidOut, quickStyle }: Extract<DrawingGraphic, { kind: 'diagram' }>,
  frame: Box,
  { package: pkg, measure }: DiagramTools,
  source: SceneSource,
): readonly Primitive[] {
  // Shapes laid out while reading come first, then the saved drawing. With neither, `whole` below
  // is undefined and `drawnDiagram` is still called.
  const tree = laidOut ?? (drawing && pkg.has(drawing) ? child(pkg.xml(drawing), 'spTree') : undefined);
  // Relationship ids of pictures are local to the part that holds the shapes, so they are resolved
  // against the saved drawing, or against the data when the shapes were laid out.
  const part = drawing ?? data;
  // The theme hangs on the main document part, even if the diagram stands in another story. The
  // usual path serves when the package names no main part.
  const main = pkg.related('', 'officeDocument') ?? 'word/document.xml';
  const size = { width: frame.width * emuPerPoint, height: frame.height * emuPerPoint };
  // The background comes from the data part, and the size is given in EMU like the shapes of the
  // tree. The last argument is true for a diagram without a saved drawing.
  const whole = tree && withBackground(tree, pkg.has(data) ? pkg.xml(data) : undefined, size, !drawing);
  return drawnDiagram(part, whole, frame, {
    theme: relatedRoot(pkg, main, 'theme'),
    measure,
    picture: id => relatedUri(pkg, relationshipOf(pkg, part, id)),
    source,
    scene: diagramScene(quickStyle === undefined ? undefined : pkg.xml(quickStyle)),
  });
}
