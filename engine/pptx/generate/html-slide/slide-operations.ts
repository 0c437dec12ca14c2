// From a slide that is written as HTML to the edits that make it.
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { chartOperations } from '#pptx/generate/slide/chart-input.ts';
import { type HtmlReading, type HtmlShape, type HtmlSlide, parseHtmlShapes } from './html-shapes.ts';

/**
 * Keeps all that the reading found on the slide beside the edits, since the spread in
 * `htmlSlideToPptxOperations` copies its fields over unchanged.
 */
export interface HtmlOperations extends HtmlSlide {
  readonly operations: readonly PptxEditOperation[];
}

/** `shapeIdStart` is a free id on the slide, as all above it have to be. */
export function htmlSlideToPptxOperations(
  { html }: { readonly html: string },
  slideIndex: number,
  shapeIdStart: number,
  reading?: HtmlReading,
): HtmlOperations {
  const slide = parseHtmlShapes(html, reading);
  // A shape takes its id from its place in `slide.shapes`, not from the number of edits it needs:
  // with a start of 10, the third shape is "12" even if the first is a table that yields many.
  const operations = [
    { type: 'slide.background', slideIndex, fill: slide.background },
    ...slide.shapes.flatMap((shape, index) =>
      shapeOperations(shape, slideIndex, String(shapeIdStart + index)),
    ),
  ];
  return { ...slide, operations };
}

export function shapeOperations(shape: HtmlShape, slideIndex: number, id: string): PptxEditOperation[] {
  // The insert has to come first, because the cell styles and merges after it find their table by
  // the `frameId` that it introduces.
  if (shape.kind === 'table')
    return [
      { type: 'table.insert', slideIndex, frameId: id, table: shape.table },
      ...shape.cells.map(({ row, column, style }) => ({
        type: 'table.cellStyle',
        slideIndex,
        frameId: id,
        cells: [{ row, column }],
        style,
      })),
      ...shape.merged.map(merge => ({ type: 'table.structure', slideIndex, frameId: id, merge })),
    ];
  if (shape.kind === 'chart') {
    const { left, top, width, height, form, series, options } = shape;
    // Only the four bounds go on, without the `zIndex` that a placed shape also has.
    const box = { left, top, width, height };
    return chartOperations(slideIndex, form, series, options, { box, id });
  }
  return [{ type: 'shape.insert', slideIndex, shapeId: id, shape: shape.shape }];
}
