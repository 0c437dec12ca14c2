// How high tables really are: rows grow with their text, whatever the file says.
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import type { Moves } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { frameOf } from './frames.ts';

/** In points. */
export function drawnHeight(session: DeckSession, slide: Slide, shape: SlideShape): number {
  if (!shape.tableData) return shape.height;
  const bottoms = session.cells(slide, shape).map(({ box }) => box.y + box.height);
  return Math.max(shape.top, ...bottoms) - shape.top;
}

/** Where a person sees the shape. */
export const drawnFrame = (session: DeckSession, slide: Slide, shape: SlideShape): ObjectFrame => ({
  ...frameOf(shape),
  height: drawnHeight(session, slide, shape),
});

/** The shapes with the boxes that a person sees. */
export const asDrawn = (
  session: DeckSession,
  slide: Slide,
  shapes: readonly SlideShape[],
): readonly SlideShape[] =>
  shapes.map(shape => (shape.tableData ? { ...shape, height: drawnHeight(session, slide, shape) } : shape));

/** The table with rows as high as a person sees them. */
export function drawnTable(session: DeckSession, slide: Slide, shape: SlideShape): SlideTable {
  const table = shape.tableData!;
  const edges: number[] = [];
  for (const { row, rowspan, box } of session.cells(slide, shape)) {
    edges[row] = box.y;
    edges[row + rowspan] = box.y + box.height;
  }
  const rowData = table.rowData.map((row, index) => {
    const [top, bottom] = [edges[index], edges[index + 1]];
    return top === undefined || bottom === undefined ? row : { ...row, height: bottom - top };
  });
  return { ...table, rowData };
}

/** The slide with drawn rows in tables that get another height: each row grows from what a person sees. */
export function withDrawnRows(session: DeckSession, slide: Slide, moves: Moves): Slide {
  const isPulled = ({ id, tableData }: SlideShape) => {
    const move = moves.get(String(id));
    return tableData !== undefined && move !== undefined && move.from.height !== move.to.height;
  };
  if (!slide.shapes.some(isPulled)) return slide;
  const drawn = (shape: SlideShape): SlideShape => ({
    ...shape,
    height: drawnHeight(session, slide, shape),
    tableData: drawnTable(session, slide, shape),
  });
  return { ...slide, shapes: slide.shapes.map(shape => (isPulled(shape) ? drawn(shape) : shape)) };
}
