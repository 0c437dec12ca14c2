// The two things of a slide that hold text: shapes and the cells of tables. Each gives its paragraphs and takes others.

import type { SlideTextLine } from '#drawing/model/text.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { drawnHeight } from '#pages/slides/shapes/drawn-height.ts';
import { diagramOf } from '#pages/slides/shapes/shape-tree.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { numberedLines } from './numbers.ts';

/** Who can tell how texts are laid out. */
interface LaidOut {
  readonly session: DeckSession;
}

interface Measuring {
  readonly session: Pick<DeckSession, 'text'>;
}

export interface CellPlace {
  readonly row: number;
  readonly column: number;
}

export interface TextTarget {
  readonly shape: SlideShape;
  readonly cell?: CellPlace | undefined;
}

export interface WrittenText {
  readonly shape: SlideShape;
  readonly operations: readonly DeckOperation[];
}

const emptyLine: SlideTextLine = { text: '', level: 0, runs: [] };

/** The paragraphs; one that never had any text begins with an empty one. */
export function linesOf({ shape, cell }: TextTarget): readonly SlideTextLine[] {
  const lines = cell ? shape.tableData?.rowData[cell.row]?.cells[cell.column]?.paragraphs : shape.textLines;
  return lines?.length ? lines : [emptyLine];
}

export const holdsText = ({ shape, cell }: TextTarget): boolean =>
  cell
    ? shape.tableData?.rowData[cell.row]?.cells[cell.column] !== undefined
    : shape.textEditable && !shape.tableData && !shape.locks?.text;

/** Where the text stands on the slide. */
export function placedTextOf(view: LaidOut, slide: Slide, target: TextTarget): PlacedText | undefined {
  const { shape, cell } = target;
  if (!cell) {
    const textLines = linesOf(target);
    return view.session.text(slide, shape.textLines === textLines ? shape : { ...shape, textLines });
  }
  return view.session
    .cells(slide, shape)
    .find(({ row, column }) => row === cell.row && column === cell.column)
    ?.text();
}

/** The shape with other paragraphs, and the operations that make it so. */
export function writtenText(
  view: LaidOut,
  slide: Slide,
  { shape, cell }: TextTarget,
  paragraphs: readonly SlideTextLine[],
): WrittenText {
  const lines = numberedLines(paragraphs);
  const text = lines.map(line => line.text).join('\n');
  const head = { slideIndex: slide.index };
  if (cell && shape.tableData) {
    const rowData = shape.tableData.rowData.map((row, index) => {
      if (index !== cell.row) return row;
      const cells = row.cells.with(cell.column, { ...row.cells[cell.column]!, paragraphs: lines, text });
      return { ...row, cells };
    });
    const next = { ...shape, tableData: { ...shape.tableData, rowData } };
    const frameId = String(shape.id);
    const height = drawnHeight(view.session, slide, next);
    const isFitted = Math.abs(height - shape.height) < 0.5;
    const cells = [{ ...cell, lines }];
    return {
      shape: isFitted ? next : { ...next, height },
      operations: [{ ...head, type: 'table.cellText', frameId, cells, ...(!isFitted && { height }) }],
    };
  }
  const shapeId = String(shape.id);
  const next: SlideShape = { ...shape, textLines: lines, textContent: text };
  const written: DeckOperation = { ...head, shapeId, type: 'shape.textLines', lines };
  const updates = fittedValues(view, slide, { ...next, textLines: withSizedEquations(lines, shape) });
  if (!updates) return { shape: next, operations: [written] };
  // A diagram fits its own texts.
  if (diagramOf(slide, shape)) return { shape: { ...next, ...updates }, operations: [written] };
  return {
    shape: { ...next, ...updates },
    operations: [written, { ...head, shapeId, type: 'shape.update', updates }],
  };
}

/** Formulas state the size of their letters themselves: these lines have them as the file will when their text changed its size. */
function withSizedEquations(
  lines: readonly SlideTextLine[],
  { textLines = [] }: SlideShape,
): readonly SlideTextLine[] {
  const before = textLines.flatMap(line => line.runs);
  return lines.map(line => ({
    ...line,
    runs: line.runs.map(run => {
      const { equation, fontSize } = run;
      const isSame = before.some(each => each.equation === equation && each.fontSize === fontSize);
      if (!equation || !fontSize || isSame) return run;
      return { ...run, equation: equation.replaceAll(/ sz="\d+"/g, ` sz="${Math.round(fontSize * 100)}"`) };
    }),
  }));
}

/** Shapes that have another size now, with their text fitted to it, and the changes that do so in the file. */
export function fittedShapes(
  view: LaidOut,
  before: Slide,
  after: Slide,
): { readonly slide: Slide; readonly operations: readonly DeckOperation[] } {
  const operations: DeckOperation[] = [];
  const shapes = after.shapes.map(shape => {
    const old = before.shapes.find(({ id }) => id === shape.id);
    const isSame = !old || (old.width === shape.width && old.height === shape.height);
    // A diagram fits its own texts when it is drawn anew.
    const stays = isSame || !shape.textContent || diagramOf(after, shape) !== undefined;
    const updates = stays ? undefined : fittedValues(view, after, shape);
    if (!updates) return shape;
    operations.push({ type: 'shape.update', slideIndex: after.index, shapeId: String(shape.id), updates });
    return { ...shape, ...updates };
  });
  return { slide: operations.length > 0 ? { ...after, shapes } : after, operations };
}

/** What decides how much room a text has in its shape. */
const roomKeys: readonly (keyof ShapeUpdate)[] = [
  ...(['marginLeftPt', 'marginTopPt', 'marginRightPt', 'marginBottomPt', 'wordWrap', 'autoSize'] as const),
  ...(['textDirection', 'textColumnCount', 'textColumnGapPt'] as const),
];

/** The change of a shape with its text fitted to the room that it has then. */
export function withFittedText(
  view: LaidOut,
  slide: Slide,
  shape: SlideShape,
  updates: ShapeUpdate,
): ShapeUpdate {
  const stays = !shape.textContent || !roomKeys.some(key => key in updates) || diagramOf(slide, shape);
  const fitted = stays ? undefined : fittedValues(view, slide, { ...shape, ...updates } as SlideShape);
  return { ...updates, ...fitted };
}

/**
 * For an edit that gives texts other letters or another room, such as a layout or a theme: fits those anew that shrink
 * with what they have.
 */
export function fitsTexts({ session }: LaidOut) {
  return (before: DeckModel, after: DeckModel): readonly DeckOperation[] => {
    const stage = session.stageFor('color');
    const measuring = (deck: DeckModel): Measuring => ({
      session: { text: (slide, shape) => stage.text(deck, slide, shape) },
    });
    const [earlier, view] = [measuring(before), measuring(after)];
    return after.slides
      .filter(slide => !before.slides.includes(slide))
      .flatMap(slide => {
        const old = before.slides.find(({ partPath }) => partPath === slide.partPath);
        return slide.shapes
          .filter(({ id }) => !old?.shapes.some(shape => shape.id === id && ranOver(earlier, old, shape)))
          .flatMap(shape => shrunkenText(view, slide, shape));
      });
  };
}

/** Text that its author left too long for its shape stays as it is until somebody writes in it. */
const ranOver = (view: Measuring, slide: Slide, shape: SlideShape): boolean =>
  mayShrink(shape) && Boolean(shape.textContent) && fittedValues(view, slide, shape) !== undefined;

function shrunkenText(view: Measuring, slide: Slide, shape: SlideShape): readonly DeckOperation[] {
  const grows = shape.autoSize === 'SHAPE_TO_FIT_TEXT';
  if (grows || !shape.textContent || diagramOf(slide, shape)) return [];
  const updates = fittedValues(view, slide, shape);
  if (!updates) return [];
  return [{ type: 'shape.update', slideIndex: slide.index, shapeId: String(shape.id), updates }];
}

type FittedValues =
  | Pick<SlideShape, 'left' | 'top' | 'width' | 'height'>
  | {
      readonly autoSize?: 'TEXT_TO_FIT_SHAPE';
      readonly autoFitFontScale: number;
      readonly autoFitLineSpacingReduction: number;
    };

/** The share of what a shape grows by that lies before it, by how its text is aligned. */
const shareBefore: Readonly<Record<string, number>> = { middle: 0.5, center: 0.5, bottom: 1, right: 1 };

/** Where older masters say nothing of it, text begins to shrink once it no longer fits. */
const mayShrink = ({ autoSize, isPlaceholder, placeholderType = 'OBJECT' }: SlideShape): boolean =>
  autoSize === undefined && isPlaceholder === true && /^(?:BODY|OBJECT|SUBTITLE)$/.test(placeholderType);

/** Some shapes grow with their text, and in others the text shrinks. */
function fittedValues(view: Measuring, slide: Slide, shape: SlideShape): FittedValues | undefined {
  const { autoSize } = shape;
  if (autoSize === 'SHAPE_TO_FIT_TEXT') {
    if (shape.textDirection?.startsWith('vert')) return undefined;
    const { fittedHeight: height, fittedWidth: width = shape.width } = view.session.text(slide, shape);
    const [wider, higher] = [width - shape.width, height - shape.height];
    if (Math.abs(wider) < 0.5 && Math.abs(higher) < 0.5) return undefined;
    const align = shape.textLines?.[0]?.align ?? 'left';
    return {
      left: shape.left - wider * (shareBefore[align] ?? 0),
      top: shape.top - higher * (shareBefore[shape.verticalAlign ?? 'top'] ?? 0),
      width,
      height,
    };
  }
  const begins = mayShrink(shape);
  if (autoSize !== 'TEXT_TO_FIT_SHAPE' && !begins) return undefined;
  const { fontScale, spacingReduction } = view.session.text(slide, shape).fit();
  const { autoFitFontScale = 1, autoFitLineSpacingReduction = 0 } = shape;
  if (fontScale === autoFitFontScale && spacingReduction === autoFitLineSpacingReduction) return undefined;
  return {
    ...(begins && { autoSize: 'TEXT_TO_FIT_SHAPE' }),
    autoFitFontScale: fontScale,
    autoFitLineSpacingReduction: spacingReduction,
  };
}
