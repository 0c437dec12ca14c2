// One shape of a slide as scene primitives, back to front: its effects, fill and line, then its text.

import type { ChartDrawing } from '#charts/model/chart.ts';
import { chartOrFrame } from '#charts/stored-chart.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { drawnOver } from '#objects/charts/drawn-over.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { standIn } from '#painting/shapes/stand-in.ts';
import { onFace, solidText } from '#painting/space/solid.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { placeUpright } from '#text/paint/place-upright.ts';
import type { Box, Primitive, PrintedLink, SceneSource } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { printedLink, sourceOf } from '#viewer/context/deck-places.ts';
import { frameOf } from '#viewer/context/shape-frame.ts';
import { isEmptyTextFrame } from '#viewer/placeholders/empty-frames.ts';
import { buildInsertIcons, buildPlaceholderFrame } from '#viewer/placeholders/placeholder-frame.ts';
import { withPlaceholderPrompt } from '#viewer/placeholders/prompts.ts';
import { isPicturePlace } from '#viewer/placeholders/visible-shape.ts';
import { withTableEffects } from '#viewer/tables/table-effects.ts';
import { tablePrimitives } from '#viewer/tables/table-primitives.ts';
import { layOutShapeText } from '#viewer/text/lay-out-text.ts';
import { withText } from '#viewer/text/text-effects.ts';
import { textBoxOf } from '#viewer/text/text-frame.ts';
import { seenInDiagram } from './groups-around.ts';
import { inkStroke } from './ink.ts';
import { shapeSurface } from './shape-surface.ts';

/** Ink may have been drawn with several pens. */
const surfaceOf: typeof shapeSurface = (shape, frame, context) =>
  shape.inkPens?.flatMap((pen, index) =>
    shapeSurface(
      { ...shape, geometryPaths: [shape.geometryPaths![index]!], outline: { ...shape.outline, ...pen } },
      frame,
      context,
    ),
  ) ?? shapeSurface(shape, frame, context);

/** A shape that was prepared by `prepareShapeForBuild`. */
export function buildShape(shape: SlideShape, context: ShapeBuildContext): readonly Primitive[] {
  const frame = frameOf(shape);
  const part = context.partPath;
  // Without a part path there is nothing to point back to, so the primitives are returned below
  // with neither a source nor a link area.
  const source = part === undefined ? undefined : sourceOf(part, shape);
  const primitives = seenInDiagram(paintsOf(shape, frame, context, source), shape, context.slideShapes);
  if (!source) return primitives;
  const link = printedLink(shape.hyperlink, context.slideIndex);
  // The link area comes last and so lies on top of all that the shape painted. Items that already
  // carry a source, such as those of a chart, keep it, because `item` is spread after `source`.
  const area: Primitive[] = link ? placeUpright([linkArea(frame, link)], frame) : [];
  // Text that tells no place is a reflection of another.
  return [...primitives, ...area].map(item => (item.kind === 'text' ? item : { source, ...item }));
}

/** Shows nothing; in a PDF it can be clicked. */
const linkArea = ({ width, height }: ShapeFrame, hyperlink: PrintedLink): Primitive => ({
  kind: 'rect',
  x: 0,
  y: 0,
  width,
  height,
  hyperlink,
});

/** However small a slide is shown, its lines are seen. */
const withSeenLine = (item: Primitive): Primitive =>
  item.kind === 'path' && item.stroke ? { ...item, deviceHairline: true } : item;

/**
 * The order of the cases matters: tables, charts and foreign frames return early and never reach
 * the surface, the prompts or the shape's own text.
 */
function paintsOf(
  shape: SlideShape,
  frame: ShapeFrame,
  context: ShapeBuildContext,
  source: SceneSource | undefined,
): Primitive[] {
  if (shape.tableData) {
    // In small pictures a table's lines grow pale: drawn in full, they would be all that is seen of it.
    const table = placeUpright(tablePrimitives(shape.tableData, frame, context, source), frame);
    const { effects } = shape.tableData;
    return effects ? withTableEffects(table, effects, frame, context) : table;
  }
  // A chart that comes with a picture is not built from its data. It passes the next check as
  // well, since a picture makes no frame foreign, and is painted as an ordinary surface.
  if (shape.shapeType === 'CHART' && shape.imageData === undefined) return chart(shape, frame, context);
  if (isForeign(shape, context)) return standIn(shape.name, frame, context.measure);
  const surface = surfaceOf(shape, frame, context).map(withSeenLine);
  const drawn = shape.sourceLayer === 'ink' ? surface.map(inkStroke) : surface;
  // This applies to shapes of a diagram, which need not be placeholders. They get the icons alone,
  // without the dashed frame.
  if (context.placeholderPrompt && isPicturePlace(shape))
    return [...drawn, ...placeUpright(buildInsertIcons(shape, frame, context.background), frame)];
  // Outside prompt mode an empty placeholder takes this path too and shows just its surface, as
  // blank text lays out to nothing. Surface and text are handed over together, so that text
  // effects can work on both.
  if (!context.placeholderPrompt || !shape.isPlaceholder || !isEmptyTextFrame(shape)) {
    return [...withText(drawn, text(shape, frame, context, source), shape, frame, context)];
  }
  // Only the text is laid out from the prompted record; surface and frame keep using the original
  // shape, so the prompt never becomes its content. Where the layout's prompt is blank, or the
  // placeholder fills itself as a slide number does, `text` returns nothing and the frame stands
  // without words.
  const prompt = withPlaceholderPrompt(shape, context.layoutPlaceholders ?? []);
  return [
    ...drawn,
    ...placeUpright(buildPlaceholderFrame(shape, frame, context.background), frame),
    ...text(prompt, frame, context, source),
  ];
}

/** Frames whose content nobody draws here yet. */
function isForeign(
  { id, shapeType, imageData, diagram }: SlideShape,
  { slideShapes }: ShapeBuildContext,
): boolean {
  // A stored picture can be shown for any kind of frame, so it is asked for before the type.
  if (imageData !== undefined) return false;
  // A diagram's shapes stand on the slide themselves, unless neither the file nor its layout tells them.
  if (shapeType === 'DIAGRAM')
    return !diagram?.isEmpty && !slideShapes.some(shape => shape.parentGroupId === id);
  return shapeType === 'EMBEDDED_OLE_OBJECT' || shapeType === 'GRAPHIC_FRAME';
}

function chart(
  { name, id, chartData }: SlideShape,
  frame: ShapeFrame,
  { measure, colors, partPath = '', pictureUri, locale }: ShapeBuildContext,
): Primitive[] {
  // The chart is drawn in its own plane from 0, 0. The frame's place on the slide comes in only
  // with `placeUpright` at the end; adding `frame.x` here would shift the chart twice.
  const box = { x: 0, y: 0, width: frame.width, height: frame.height };
  const pictureOf = ({ imageData, imageContentType }: Fill) =>
    imageData === undefined ? undefined : pictureUri(imageData, imageContentType);
  const source = sourceOf(partPath, { id });
  const drawingOf = (drawing: ChartDrawing, within: Box) => {
    // Drawings inside a chart name their pictures by relationship, looked up in the drawing's own
    // table. An unknown name or a fill without data gives undefined, and `pictureUri` isn't
    // called.
    const picture = (relationship: string) => {
      const fill = drawing.pictures?.[relationship];
      return fill && pictureOf(fill);
    };
    return drawnOver(drawing, within, { measure, source, picture });
  };
  const host = { measure, colors, source, pictureOf, drawingOf, ...(locale && { locale }) };
  return placeUpright(chartOrFrame(chartData?.chart, name, box, host), frame);
}

function text(
  shape: SlideShape,
  frame: ShapeFrame,
  context: ShapeBuildContext,
  source: SceneSource | undefined,
): Primitive[] {
  // Both tests are needed: lines may exist and hold only blanks, and text may be there without
  // lines to lay out.
  if (!shape.textLines?.length || shape.textContent.trim() === '') return [];
  const { width, height } = frame;
  const box = textBoxOf(shape, frame);
  const { primitives } = layOutShapeText(shape, { width, height, box }, context, source);
  // The steps build on one another: text is laid out in the shape's own plane, placed on the slide
  // with its extra rotation, given its own depth, and last turned with the shape's face. Flat text
  // skips that last step and so stays unturned when the shape is seen in space.
  const flat = placeUpright(primitives, frame, shape.textRotation);
  const solid = solidText(flat, frame, shape.textThreeD, context.colors);
  return shape.flatText ? [...solid] : [...onFace(solid, frame, shape.threeD)];
}
