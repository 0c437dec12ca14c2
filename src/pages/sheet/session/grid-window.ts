// The part of a sheet that its window shows: headings, panes and the cells in them. It finds what a pointer meets and
// paints the whole. All lengths are device pixels.

import type { SceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { KeptRows } from '#xlsx/grid/window/kept-rows.ts';
import { layers } from '#xlsx/grid/window/row-layout.ts';
import { gridlineColor } from '#xlsx/grid/window/sheet-scene.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { AxisPanes, type PaneSpan } from './panes.ts';

export interface WindowPlace {
  /** Of the whole window. */
  readonly width: number;
  readonly height: number;
  readonly scroll: { readonly x: number; readonly y: number };
}

/** Headings are as high as a plain row, and as wide as the largest row number in view needs. */
export interface HeadingSizes {
  readonly width: number;
  readonly height: number;
}

export type Hit =
  | { readonly zone: 'corner' }
  | {
      readonly zone: 'columns' | 'rows';
      readonly line: number /** The line whose far edge is near. */;
      readonly edge?: number;
    }
  | { readonly zone: 'cells'; readonly row: number; readonly column: number };

/** How near the pointer must be to an edge to take hold of it, in pixels at 100 %. */
const grip = 4;

export class GridWindow {
  readonly look: GridLook;
  readonly headings: HeadingSizes;
  readonly columns: AxisPanes;
  readonly rows: AxisPanes;
  readonly place: WindowPlace;

  constructor(look: GridLook, place: WindowPlace) {
    this.look = look;
    this.place = place;
    const { frozen } = look.sheet.view;
    const { geometry } = look;
    const frozenLines = (count = 0, first = 1) => (count > 0 ? { first, count } : undefined);
    const height = look.sheet.view.showHeadings ? Math.round(20 * look.scale) : 0;
    this.rows = new AxisPanes(
      geometry.rows,
      frozenLines(frozen?.rows, frozen?.top),
      place.scroll.y,
      place.height - height,
    );
    const digits = Math.max(String(this.rows.spans().at(-1)!.last).length, 3);
    const width = look.sheet.view.showHeadings ? Math.round((digits * 7.5 + 12) * look.scale) : 0;
    this.headings = { width, height };
    this.columns = new AxisPanes(
      geometry.columns,
      frozenLines(frozen?.columns, frozen?.left),
      place.scroll.x,
      place.width - width,
    );
  }

  /** What lies under a point of the window. */
  hit(x: number, y: number): Hit {
    const { width, height } = this.headings;
    if (x < width && y < height) return { zone: 'corner' };
    if (y < height) return { zone: 'columns', ...this.#lineNear(this.columns, x - width) };
    if (x < width) return { zone: 'rows', ...this.#lineNear(this.rows, y - height) };
    return { zone: 'cells', row: this.rows.lineAt(y - height), column: this.columns.lineAt(x - width) };
  }

  /** A range in the window; outside of it where it isn't in view. */
  boxOf({ top, left, bottom, right }: Range): Box {
    const { width, height } = this.headings;
    const x = this.columns.placeOf(left);
    const y = this.rows.placeOf(top);
    const { rows, columns } = this.look.geometry;
    return {
      x: width + x,
      y: height + y,
      width: columns.start(right + 1) - columns.start(left),
      height: rows.start(bottom + 1) - rows.start(top),
    };
  }

  /** The panes with their places in the window. */
  *panes(): Generator<{ readonly columns: PaneSpan; readonly rows: PaneSpan; readonly box: Box }> {
    const { width, height } = this.headings;
    for (const rows of this.rows.spans()) {
      for (const columns of this.columns.spans()) {
        const box = { x: width + columns.at, y: height + rows.at, width: columns.size, height: rows.size };
        if (box.width > 0 && box.height > 0) yield { rows, columns, box };
      }
    }
  }

  paintCells(context: PaintContext, kept: KeptRows, objects: SheetObjects | undefined): void {
    const spans = this.columns.spans();
    kept.use(this.look, {
      left: Math.min(...spans.map(span => span.first)),
      right: Math.max(...spans.map(span => span.last)),
    });
    context.fillStyle = '#FFFFFF';
    context.fillRect(0, 0, this.place.width, this.place.height);
    for (const { columns, rows, box } of this.panes()) {
      context.save();
      context.beginPath();
      context.rect(box.x, box.y, box.width, box.height);
      context.clip();
      this.#paintPane(context, kept, columns, rows, box);
      if (objects) {
        context.translate(box.x - columns.offset, box.y - rows.offset);
        paintScene(context, objects, objects.scale, objects.images);
      }
      context.restore();
    }
    this.#paintFrozenEdges(context);
  }

  #paintPane(context: PaintContext, kept: KeptRows, columns: PaneSpan, rows: PaneSpan, box: Box): void {
    const { geometry, cells, gridlines } = this.look;
    if (gridlines) this.#paintGridlines(context, columns, rows, box);
    const parts: { readonly y: number; readonly layout: ReturnType<KeptRows['row']> }[] = [];
    for (let row = geometry.rows.nextVisible(rows.first); row <= rows.last + 1 && row <= lastRow; ) {
      parts.push({ y: geometry.rows.start(row) - rows.offset, layout: kept.row(row) });
      row = geometry.rows.nextVisible(row + 1);
    }
    for (const merge of cells.merges.inRows(rows.first, rows.last)) {
      if (merge.left > columns.last || merge.right < columns.first) continue;
      parts.push({ y: geometry.rows.start(merge.top) - rows.offset, layout: kept.merge(merge) });
    }
    const x = box.x - columns.offset;
    for (const layer of layers) {
      for (const { y, layout } of parts) {
        const primitives = layout[layer];
        if (primitives.length === 0) continue;
        context.translate(x, box.y + y);
        paintScene(context, { primitives });
        context.translate(-x, -box.y - y);
      }
    }
  }

  #paintGridlines(context: PaintContext, columns: PaneSpan, rows: PaneSpan, box: Box): void {
    const { geometry, hairline } = this.look;
    context.fillStyle = gridlineColor;
    const right = Math.min(geometry.columns.start(lastColumn + 1) - columns.offset, box.width);
    const bottom = Math.min(geometry.rows.start(lastRow + 1) - rows.offset, box.height);
    for (let row = geometry.rows.nextVisible(rows.first); row <= rows.last; ) {
      const y = geometry.rows.start(row + 1) - rows.offset - hairline;
      context.fillRect(box.x, box.y + y, right, hairline);
      row = geometry.rows.nextVisible(row + 1);
    }
    for (let column = geometry.columns.nextVisible(columns.first); column <= columns.last; ) {
      const x = geometry.columns.start(column + 1) - columns.offset - hairline;
      context.fillRect(box.x + x, box.y, hairline, bottom);
      column = geometry.columns.nextVisible(column + 1);
    }
  }

  #paintFrozenEdges(context: PaintContext): void {
    const { width, height } = this.headings;
    const { hairline } = this.look;
    context.fillStyle = '#8A8A8A';
    if (this.columns.frozenSize > 0) {
      context.fillRect(width + this.columns.frozenSize - hairline, height, hairline, this.place.height);
    }
    if (this.rows.frozenSize > 0) {
      context.fillRect(width, height + this.rows.frozenSize - hairline, this.place.width, hairline);
    }
  }

  #lineNear(panes: AxisPanes, place: number): { line: number; edge?: number } {
    const line = panes.lineAt(place);
    const near = grip * this.look.scale;
    const { lines } = panes;
    const end = panes.placeOf(line) + lines.size(line);
    if (end - place <= near) return { line, edge: line };
    const before = lines.previousVisible(line - 1);
    if (place - panes.placeOf(line) < near && line > 1) return { line, edge: Math.max(before, line - 1) };
    return { line };
  }
}

/** Pictures and shapes of the sheet; `scale` turns their points into pixels. */
export interface SheetObjects {
  readonly primitives: readonly Primitive[];
  readonly images: SceneImages;
  readonly scale: number;
}
