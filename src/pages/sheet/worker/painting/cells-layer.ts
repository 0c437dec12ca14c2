// The cells of the window, and the objects over them, each as a picture of its own: marks of cells lie between the two.
import type { GridWindow, Pane } from '#pages/sheet/worker/window/grid-window.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import { mapBox } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { KeptRows } from '#xlsx/grid/window/kept-rows.ts';
import { mirroredLayout } from '#xlsx/grid/window/mirror.ts';
import { type LaidOut, layers } from '#xlsx/grid/window/row-layout.ts';
import { gridlineColor } from '#xlsx/grid/window/sheet-scene.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { paintChecks } from './paint-checks.ts';
import { TextPainter } from './paint-texts.ts';
import type { PictureStore } from './picture-store.ts';
import { type LayerPainting, type NewCanvas, ScrolledLayer } from './scrolled-layer.ts';

/** Pictures and shapes of the sheet; `scale` turns their points into pixels. */
export interface SheetObjects {
  /** Back to front, each with the box that it covers. */
  readonly drawn: readonly { readonly box: Box; readonly primitives: readonly Primitive[] }[];
  readonly pictures: PictureStore;
  readonly scale: number;
  /** Repeats behind the cells. */
  readonly background?: ImageBitmap;
}

/**
 * Cells and objects are painted by separate calls, `paintCells` first, so that marks can go
 * between them. Both hand over a `paintArea` that fills one rectangle of a pane by itself, with
 * nothing beyond it touched. On pages no layer is kept, and each pane goes straight into the given
 * context.
 */
export class CellsLayer {
  readonly #kept = new KeptRows();
  readonly #cells: ScrolledLayer;
  readonly #newCanvas: NewCanvas;
  /** Most sheets have no objects. */
  #objects: ScrolledLayer | undefined;

  constructor(newCanvas: NewCanvas) {
    this.#newCanvas = newCanvas;
    this.#cells = new ScrolledLayer(newCanvas, false);
  }

  /** Paints the window's cells; on pages, over the paper that is there. */
  paintCells(context: PaintContext, window: GridWindow, background?: ImageBitmap): void {
    const { look } = window;
    const panes = [...window.panes()];
    // Must come before a row is laid out below. One span of columns serves all panes: with columns
    // 1 to 2 in one and 10 to 20 in another, it is 1 to 20.
    this.#kept.use(look, {
      left: Math.min(...panes.map(pane => pane.columns.first)),
      right: Math.max(...panes.map(pane => pane.columns.last)),
    });
    const paintArea: LayerPainting['paintArea'] = (onto, pane, area) =>
      within(onto, area, () => {
        // White goes first and covers what the canvas held there, then the background, then the
        // cells.
        onto.fillStyle = '#FFFFFF';
        onto.fillRect(area.x, area.y, area.width, area.height);
        const part = partOf(pane, area);
        if (background) paintBackground(onto, background, look.scale, area, part);
        this.#paintCells(onto, look, part);
      });
    if (window.pages) for (const pane of panes) paintArea(context, pane, pane.box);
    else context.drawImage(this.#cells.paint(window, panes, { shown: [look, background], paintArea }), 0, 0);
  }

  /** Paints what floats over the cells and their marks. */
  paintObjects(context: PaintContext, window: GridWindow, objects: SheetObjects | undefined): void {
    if (!objects || objects.drawn.length === 0) {
      // The layer is let go with the last object; `??=` below makes a new one when objects come
      // back.
      this.#objects = undefined;
      return;
    }
    const panes = [...window.panes()];
    const paintArea: LayerPainting['paintArea'] = (onto, pane, area) =>
      within(onto, area, () => paintObjects(onto, objects, partOf(pane, area)));
    if (window.pages) {
      for (const pane of panes) paintArea(context, pane, pane.box);
      return;
    }
    this.#objects ??= new ScrolledLayer(this.#newCanvas, true);
    context.drawImage(this.#objects.paint(window, panes, { shown: [objects], paintArea }), 0, 0);
  }

  #paintCells(context: PaintContext, look: GridLook, part: SeenPart): void {
    const { rows, columns } = look.geometry;
    const { seen, origin, mirrored } = part;
    // Before all layers, so that whatever these paint lies over the gridlines.
    if (look.gridlines) paintGridlines(context, look, part);
    const last = rows.at(seen.y + seen.height);
    const parts: { readonly top: number; readonly layout: LaidOut }[] = [];
    // The line below a row belongs to the next one.
    for (let row = rows.nextVisible(rows.at(seen.y)); row <= Math.min(last + 1, lastRow); ) {
      parts.push({ top: rows.start(row), layout: this.#kept.row(row) });
      row = rows.nextVisible(row + 1);
    }
    const [left, right] = [columns.at(seen.x), columns.at(seen.x + seen.width)];
    for (const merge of look.cells.merges.inRows(rows.at(seen.y), last)) {
      // Merges beside the seen columns are left out: with columns 6 to 12 seen, one over 3 to 5 is
      // skipped, since 5 < 6.
      if (merge.left > right || merge.right < left) continue;
      parts.push({ top: rows.start(merge.top), layout: this.#kept.merge(merge) });
    }
    // In a mirrored sheet a place counts to the left of the origin, so its sign turns: seen from
    // 100 with a width of 300, the texts lie between -400 and -100.
    const from = mirrored ? -seen.x - seen.width : seen.x;
    const texts = new TextPainter(context);
    // Each layer is painted for all rows and merges before the next one begins. Row by row, an
    // early layer of one row could cover a later layer of the row above, where that reaches down.
    for (const layer of layers) {
      for (const { top, layout } of parts) {
        if (layout[layer].length === 0) continue;
        const primitives = (mirrored ? mirroredLayout(layout, look.measure) : layout)[layer];
        context.translate(origin.x, origin.y + top);
        if (layer === 'texts') texts.paint(primitives, from, from + seen.width);
        else paintScene(context, { primitives });
        // Takes back the move above, so that the next part starts from the same place.
        context.translate(-origin.x, -origin.y - top);
      }
    }
    context.translate(origin.x, origin.y);
    paintChecks(context, look, { top: rows.at(seen.y), bottom: last, left, right }, mirrored);
    context.translate(-origin.x, -origin.y);
  }
}

/**
 * Painting can't leave the box, and the clip and styles set inside end with `restore`. Without
 * `beginPath` a path left over from before would widen the clip.
 */
function within(context: PaintContext, { x, y, width, height }: Box, paint: () => void): void {
  context.save();
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
  paint();
  context.restore();
}

/** A part of the sheet, and where its first corner would stand in the window. */
interface SeenPart {
  /** In the sheet's own coordinates. */
  readonly seen: Box;
  readonly origin: { readonly x: number; readonly y: number };
  /** The sheet runs from there to the left. */
  readonly mirrored: boolean;
}

/**
 * `origin` is where the sheet's corner falls, often outside the window. For a box at 40 that is
 * 500 wide and scrolled by 100, it is 40 - 100 = -60, or mirrored 40 + 500 + 100 = 640. Either way
 * the whole box shows 100 to 600 of the sheet: a place p stands at -60 + p, or at 640 - p.
 */
function partOf({ columns, rows, box, mirrored }: Pane, area: Box): SeenPart {
  const x = mirrored ? box.x + box.width + columns.offset : box.x - columns.offset;
  const y = box.y - rows.offset;
  const left = mirrored ? x - area.x - area.width : area.x - x;
  return { seen: { ...area, x: left, y: area.y - y }, origin: { x, y }, mirrored };
}

function paintObjects(
  context: PaintContext,
  objects: SheetObjects,
  { seen, origin, mirrored }: SeenPart,
): void {
  const { drawn, scale, pictures } = objects;
  const shown = drawn.filter(each => isNear(each.box, seen, scale));
  // Asked for all shown objects together; those too far away aren't asked for.
  const images = pictures.of(shown.flatMap(each => each.primitives));
  // `seen` is in pixels, the primitives are in points: at scale 2, a seen x of 200 becomes 100.
  const visible = mapBox([1 / scale, 0, 0, 1 / scale, 0, 0], seen);
  context.translate(origin.x, origin.y);
  if (!mirrored) {
    const primitives = shown.flatMap(each => each.primitives);
    paintScene(context, { primitives }, scale, images, visible);
    return;
  }
  // Each stands on the other side, but isn't mirrored itself.
  for (const { box, primitives } of shown) {
    // Moves the object's box to the other side of the origin. With x 10, width 30 and scale 2 it
    // covers 20 to 80; the shift of -100 puts it at -80 to -20.
    const shift = -(2 * box.x + box.width) * scale;
    context.translate(shift, 0);
    paintScene(context, { primitives }, scale, images, visible);
    context.translate(-shift, 0);
  }
}

/** How far shadows and the like may reach beyond an object, in points. */
const around = 80;

/**
 * Boxes are in points, `seen` is in pixels. At scale 2, an object ending at 100 counts as near
 * until the seen part begins at (100 + 80) * 2 = 360.
 */
const isNear = (box: Box, seen: Box, scale: number): boolean =>
  (box.x - around) * scale < seen.x + seen.width &&
  (box.x + box.width + around) * scale > seen.x &&
  (box.y - around) * scale < seen.y + seen.height &&
  (box.y + box.height + around) * scale > seen.y;

/** The first picture begins at the sheet's corner. */
function paintBackground(
  context: PaintContext,
  picture: ImageBitmap,
  scale: number,
  { x, y, width, height }: Box,
  { origin }: SeenPart,
): void {
  const pattern = context.createPattern(picture, 'repeat');
  if (!pattern) return;
  // The pattern hangs on the sheet's origin, not on the area, so that areas painted at different
  // times join without a seam.
  pattern.setTransform(new DOMMatrix([scale, 0, 0, scale, origin.x, origin.y]));
  context.fillStyle = pattern;
  context.fillRect(x, y, width, height);
}

function paintGridlines(
  context: PaintContext,
  { geometry: { rows, columns }, hairline }: GridLook,
  { seen, origin, mirrored }: SeenPart,
): void {
  context.fillStyle = gridlineColor;
  // The sheet may end inside the window, and lines stop there: if it ends at 1000 and 300 are seen
  // from 800 on, they are 200 long.
  const width = Math.min(columns.start(lastColumn + 1) - seen.x, seen.width);
  const height = Math.min(rows.start(lastRow + 1) - seen.y, seen.height);
  const left = mirrored ? origin.x - seen.x - width : origin.x + seen.x;
  const [lastSeenRow, lastSeenColumn] = [rows.at(seen.y + height), columns.at(seen.x + width)];
  for (let row = rows.nextVisible(rows.at(seen.y)); row <= lastSeenRow; row = rows.nextVisible(row + 1)) {
    // The line takes the last hairline of its own row, so it ends where the next row starts.
    context.fillRect(left, origin.y + rows.start(row + 1) - hairline, width, hairline);
  }
  for (let column = columns.nextVisible(columns.at(seen.x)); column <= lastSeenColumn; ) {
    const edge = columns.start(column + 1);
    // The line stays inside its column on either side. For an edge at 200 and a hairline of 1, an
    // origin of -60 gives 139 to 140; mirrored, an origin of 640 gives 440 to 441.
    const x = mirrored ? origin.x - edge : origin.x + edge - hairline;
    context.fillRect(x, origin.y + seen.y, hairline, height);
    column = columns.nextVisible(column + 1);
  }
}
