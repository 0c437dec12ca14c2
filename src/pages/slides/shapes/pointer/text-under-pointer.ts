// Which place in the text of a shape or table lies under a point of the slide.
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { type CellPlace, placedTextOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import { invert, mapPoint } from '#painting/scene/affine.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { type HitPlace, placeAt } from '#text/places/text-places.ts';

type Shown = Pick<SlideEditor, 'session'>;

/** The nearest place of the text. */
export function textPlaceAt(
  view: Shown,
  slide: Slide,
  target: TextTarget,
  point: Point,
): HitPlace | undefined {
  const placed = placedTextOf(view, slide, target);
  // `place` maps the layout onto the slide, so the point goes through its inverse and the search
  // runs in the layout's own coordinates. Without placed text or an inverse there is no answer.
  const inverse = placed && invert(placed.place);
  if (!inverse) return undefined;
  const [x, y] = mapPoint(inverse, point.x, point.y);
  return placeAt(placed.layout, [x, y], pageMeasurer());
}

export function cellAt(
  { session }: Shown,
  slide: Slide,
  shape: SlideShape,
  { x, y }: Point,
): CellPlace | undefined {
  // All four edges count as inside, so on a border that two cells share the first one in the list
  // is taken.
  const found = session
    .cells(slide, shape)
    .find(({ box }) => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height);
  return found && { row: found.row, column: found.column };
}

/** The place itself, or the nearest one on the table. */
export function withinTable({ session }: Shown, slide: Slide, shape: SlideShape, { x, y }: Point): Point {
  // The limits are the outermost edges of all cells. On a table from 100 to 300 across, an x of
  // 340 becomes 300, which `cellAt` still finds because it counts edges as inside.
  const boxes = session.cells(slide, shape).map(({ box }) => box);
  const between = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);
  return {
    x: between(x, Math.min(...boxes.map(box => box.x)), Math.max(...boxes.map(box => box.x + box.width))),
    y: between(y, Math.min(...boxes.map(box => box.y)), Math.max(...boxes.map(box => box.y + box.height))),
  };
}
