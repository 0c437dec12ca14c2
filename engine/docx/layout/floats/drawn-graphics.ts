// Charts, diagrams and stretched texts of a document as they are painted, each drawn once.

import type { ChartDrawing } from '#charts/model/chart.ts';
import { chartOrFrame } from '#charts/stored-chart.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { drawingPrimitives } from '#docx/read/drawings/drawing-primitives.ts';
import { relatedUri } from '#docx/read/drawings/pictures/picture-data.ts';
import { wordChart } from '#docx/read/drawings/word-chart.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { drawnOver } from '#objects/charts/drawn-over.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/**
 * One result per drawing, together with the two inputs that decide whether it may be used again;
 * drawing with another measurer or locale replaces it.
 */
interface Drawn {
  readonly measure: TextMeasurer;
  readonly locale: string | undefined;
  readonly primitives: readonly Primitive[];
}

/** By their records, which are others once a part behind them has changed. */
const lastDrawn = new WeakMap<DrawingImage, Drawn>();

/** Whether the drawing is neither a picture nor a shape. */
export const isGraphic = ({ dataUri, graphic, textPath }: DrawingImage): boolean =>
  dataUri === '' && (graphic !== undefined || textPath !== undefined);

/** The drawing with its own frame's top left corner at the origin. */
export function graphicPrimitives(
  image: DrawingImage,
  doc: Pick<WordDocumentModel, 'package' | 'part'>,
  measure: TextMeasurer,
  locale?: string,
): readonly Primitive[] {
  const kept = lastDrawn.get(image);
  // The measurer counts by identity, so an equal but new one draws again. A hit returns the very
  // same array to each caller, which therefore must not change it.
  if (kept?.measure === measure && kept.locale === locale) return kept.primitives;
  // A group member's frame starts at its own offset: with x 30 and y 12 the drawing is shifted by
  // -30 and -12, which brings its corner to the origin.
  const { x = 0, y = 0 } = image.memberFrame ?? {};
  const chart = (part: string, box: Box, source: SceneSource) =>
    chartPrimitives(part, image.title ?? '', box, { doc, measure, source, locale });
  const primitives = drawingPrimitives(image, -x, -y, { package: doc.package, measure, chart });
  lastDrawn.set(image, { measure, locale, primitives });
  return primitives;
}

interface ChartPlace {
  readonly doc: Pick<WordDocumentModel, 'package' | 'part'>;
  readonly measure: TextMeasurer;
  readonly source: SceneSource;
  readonly locale: string | undefined;
}

/**
 * Reads the chart from its part and hands it to `chartOrFrame` along with two callbacks, which
 * look up pictures and overlaid drawings when they are asked for.
 */
function chartPrimitives(
  part: string,
  name: string,
  box: Box,
  { doc, measure, source, locale }: ChartPlace,
): readonly Primitive[] {
  const { package: pkg } = doc;
  const { chart, colors } = wordChart(doc, part);
  const pictureOf = ({ imageRelationshipId }: Fill) =>
    relatedUri(pkg, relationshipOf(pkg, part, imageRelationshipId));
  const drawingOf = (drawing: ChartDrawing, within: Box) => {
    // Relationship ids count only within one part, so pictures of an overlaid drawing are looked
    // up from `drawing.part`, while those of the chart's fills go through the chart's own part.
    const picture = (id: string) => relatedUri(pkg, relationshipOf(pkg, drawing.part, id));
    return drawnOver(drawing, within, { measure, source, picture });
  };
  // An undefined or empty locale is left out altogether instead of being passed on as a key
  // without a value.
  const host = { measure, colors, source, pictureOf, drawingOf, ...(locale && { locale }) };
  return chartOrFrame(chart, name, box, host);
}
