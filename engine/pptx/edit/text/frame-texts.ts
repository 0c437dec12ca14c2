// The texts of charts and diagrams, which lie in parts of their own. Reading and writing count them alike.
import { renameInChart } from '#charts/create/embedded-chart.ts';
import { chartTexts } from '#charts/edit/chart-texts.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StoredText } from '#core/lossless/stored-text.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { ownChartPart } from '#pptx/edit/charts/chart-frame.ts';
import { reviseSlideDiagram } from '#pptx/edit/diagrams/slide-diagram.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { diagramTexts } from '#smartart/data/diagram-texts.ts';

type Frame = Pick<SlideShape, 'chartData' | 'diagram'>;

/** `tree` gives the document element of a part, whose name has a leading slash. */
export function textsOfFrame(
  { chartData, diagram }: Frame,
  tree: (part: string) => LosslessNode | undefined,
): readonly StoredText[] {
  if (chartData) {
    const root = tree(chartData.partPath);
    return root ? chartTexts(root) : [];
  }
  const data = diagram?.dataPart ? tree(diagram.dataPart) : undefined;
  const drawing = diagram?.drawingPart ? tree(diagram.drawingPart) : undefined;
  return data ? diagramTexts(data, drawing) : [];
}

/** What `writeFrameTexts` can write anew, in its order. */
export function frameTexts(scope: EditScope, slide: string, frameId: string): readonly string[] {
  const text = scope.text(slide);
  const view = readShapeView(scope.parts, slide, text, shapeWithId(text, scope.shapeId(slide, frameId)));
  const tree = (part: string) => (scope.parts.has(part) ? parseElement(scope.text(part)) : undefined);
  return textsOfFrame(view, tree).map(({ text: own }) => own);
}

/** Null leaves a text as it is, and so does a list that ends before it. */
export function writeFrameTexts(
  scope: EditScope,
  slide: string,
  frameId: string,
  texts: readonly (string | null)[],
): void {
  const text = scope.text(slide);
  const view = readShapeView(scope.parts, slide, text, shapeWithId(text, scope.shapeId(slide, frameId)));
  if (!view.chartData && !view.diagram) throw new Error(`Shape ${frameId} is neither a chart nor a diagram`);
  if (view.diagram?.layoutPart) {
    // Its shapes fit their new texts.
    const write = (data: LosslessNode) => writeAll(diagramTexts(data, undefined), texts);
    reviseSlideDiagram(scope, slide, frameId, JSON.stringify(texts), ({ root }) => write(root));
    return;
  }
  if (view.chartData) {
    const part = ownChartPart(scope, slide, frameId);
    changeDeckParts(scope.parts, parts =>
      renameInChart({ parts, owner: slide.slice(1), part }, root => writeAll(chartTexts(root), texts)),
    );
    return;
  }
  changeDeckParts(scope.parts, parts => {
    const name = (part: string) => part.slice(1);
    const stored = textsOfFrame(view, part =>
      parts.has(name(part)) ? first(parts.write(name(part))) : undefined,
    );
    writeAll(stored, texts);
  });
}

function writeAll(stored: readonly StoredText[], texts: readonly (string | null)[]): void {
  for (const [at, next] of texts.entries()) if (next !== null) stored[at]?.write(next);
}
