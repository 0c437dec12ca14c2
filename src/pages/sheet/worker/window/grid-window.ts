// The part of a sheet that its window shows: headings, panes and the cells in them. It finds what a pointer meets.
// All lengths are device pixels.
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { PageGrid } from '#xlsx/print/page-grid.ts';
import type { Axis, PaneSpan } from './axis.ts';
import { AxisPanes } from './axis-panes.ts';
import { PagedAxis, type PageLengths } from './paged-axis.ts';
import { SplitAxis } from './split-axis.ts';
import { barPlace, twipSize } from './split-bars.ts';
import type { HeadingSizes, WindowPlace } from './window-place.ts';

export type Hit =
  | { readonly zone: 'corner' }
  | {
      readonly zone: 'columns' | 'rows';
      readonly line: number;
      /** The line whose far edge is near. */
      readonly edge?: number;
    }
  | { readonly zone: 'cells'; readonly row: number; readonly column: number }
  /** The paper around the cells with the room between the pages, and the room before the headings. */
  | { readonly zone: 'paper' | 'groups' };

/** A part of the window that shows cells without a break, and where it stands. */
export interface Pane {
  readonly columns: PaneSpan;
  readonly rows: PaneSpan;
  readonly box: Box;
  /** The columns run from right to left. */
  readonly mirrored: boolean;
}

/** Where a box of the sheet stands in the window, seen through a pane. */
export const inPane = ({ columns, rows, box, mirrored }: Pane, { x, y, width, height }: Box): Box => ({
  x: mirrored ? box.x + box.width - (x - columns.offset) - width : box.x + x - columns.offset,
  y: box.y + y - rows.offset,
  width,
  height,
});

/** How near the pointer must be to an edge to take hold of it, in pixels at 100 %. */
const grip = 4;
const betweenPages = 18;

/** The pages on which the cells lie, as their window places them. */
export interface PageAxes {
  readonly grid: PageGrid;
  /** Device pixels for one point of the paper. */
  readonly unit: number;
  readonly rows: PagedAxis;
  readonly columns: PagedAxis;
}

export class GridWindow {
  readonly look: GridLook;
  /** With the room before them. */
  readonly headings: HeadingSizes;
  readonly columns: Axis;
  readonly rows: Axis;
  readonly place: WindowPlace;
  /** Where the cells lie on pages. */
  readonly pages: PageAxes | undefined;

  constructor(look: GridLook, place: WindowPlace, grid?: PageGrid) {
    this.look = look;
    this.place = place;
    const { showHeadings } = look.sheet.view;
    const { margin = { width: 0, height: 0 }, scale } = place;
    const height = margin.height + (showHeadings ? Math.round(20 * scale) : 0);
    const rows = this.#rowAxis(place.height - height, height, grid);
    // As wide as the largest row number in view needs.
    const digits = Math.max(String(rows.spans().at(-1)!.last).length, 3);
    const width = margin.width + (showHeadings ? Math.round((digits * 7.5 + 12) * scale) : 0);
    const columns = this.#columnAxis(place.width - width, width, grid);
    this.headings = { width, height };
    this.rows = rows;
    this.columns = columns;
    this.pages =
      grid && rows instanceof PagedAxis && columns instanceof PagedAxis
        ? { grid, rows, columns, unit: scale * pixelsPerPoint }
        : undefined;
  }

  #rowAxis(length: number, heading: number, grid: PageGrid | undefined): Axis {
    const { look, place } = this;
    const { rows } = look.geometry;
    const { row } = place.corner;
    if (grid) {
      const { paper, margins, titleRows: titles } = grid.plan.setup;
      const pages = { segments: grid.rows, indents: grid.indents.rows, ...(titles && { titles }) };
      return this.#paged(rows, { ...pages, paper: paper.height, before: margins.top }, row, length);
    }
    const { frozen, split } = look.sheet.view;
    const bar = barPlace(split?.y, twipSize(place, look.sheet.view), heading, length);
    if (bar) return new SplitAxis(rows, bar, place.head?.row ?? 1, row, length);
    return new AxisPanes(
      rows,
      frozen?.rows ? { first: frozen.top, count: frozen.rows } : undefined,
      row,
      length,
    );
  }

  #columnAxis(length: number, heading: number, grid: PageGrid | undefined): Axis {
    const { look, place } = this;
    const { columns } = look.geometry;
    const { column } = place.corner;
    if (grid) {
      const { paper, margins, titleColumns: titles } = grid.plan.setup;
      const pages = { segments: grid.columns, indents: grid.indents.columns, ...(titles && { titles }) };
      return this.#paged(columns, { ...pages, paper: paper.width, before: margins.left }, column, length);
    }
    const { frozen, split } = look.sheet.view;
    const bar = barPlace(split?.x, twipSize(place, look.sheet.view), heading, length);
    if (bar) return new SplitAxis(columns, bar, place.head?.column ?? 1, column, length);
    return new AxisPanes(
      columns,
      frozen?.columns ? { first: frozen.left, count: frozen.columns } : undefined,
      column,
      length,
    );
  }

  /** The lengths of the pages are points. */
  #paged(lines: Axis['lines'], pages: Omit<PageLengths, 'gap'>, corner: number, length: number): PagedAxis {
    const { scale } = this.place;
    const pixels = (points: number) => Math.round(points * scale * pixelsPerPoint);
    const placed = {
      ...pages,
      paper: pixels(pages.paper),
      before: pixels(pages.before),
      indents: pages.indents.map(pixels),
      gap: Math.round(betweenPages * scale),
    };
    return new PagedAxis(lines, placed, corner, length);
  }

  /** How far the cells are scrolled from the first ones that can be. */
  get scroll(): { readonly x: number; readonly y: number } {
    return { x: this.columns.scroll, y: this.rows.scroll };
  }

  /** Column A stands at the right, beside the numbers of the rows. */
  get mirrored(): boolean {
    return this.look.sheet.view.rightToLeft;
  }

  /** The place on the other side of a mirrored window, as far from its edge. */
  mirror(x: number): number {
    return this.mirrored ? this.place.width - x : x;
  }

  /** The same for a box. */
  mirrorBox(box: Box): Box {
    return this.mirrored ? { ...box, x: this.place.width - box.x - box.width } : box;
  }

  /** What lies under a point of the window. */
  hit(at: number, y: number): Hit {
    const x = this.mirror(at);
    const { width, height } = this.headings;
    const { margin = { width: 0, height: 0 } } = this.place;
    if (x < margin.width || y < margin.height) return { zone: 'groups' };
    if (x < width && y < height) return { zone: 'corner' };
    if (y < height) return { zone: 'columns', ...this.#lineNear(this.columns, x - width) };
    if (x < width) return { zone: 'rows', ...this.#lineNear(this.rows, y - height) };
    const { pages } = this;
    if (pages && !(pages.rows.hasLineAt(y - height) && pages.columns.hasLineAt(x - width))) {
      return { zone: 'paper' };
    }
    return { zone: 'cells', row: this.rows.lineAt(y - height), column: this.columns.lineAt(x - width) };
  }

  /** The cell under a point, or the one nearest to it: where a drag leads that began on cells. */
  cellNear(x: number, y: number): Position {
    const { width, height } = this.headings;
    return { row: this.rows.lineAt(y - height), column: this.columns.lineAt(this.mirror(x) - width) };
  }

  /** A range in the window; outside of it where it isn't in view. */
  boxOf({ top, left, bottom, right }: Range): Box {
    const { width, height } = this.headings;
    const x = this.columns.placeOf(left);
    const y = this.rows.placeOf(top);
    return this.mirrorBox({
      x: width + x,
      y: height + y,
      width: Math.max(this.columns.endOf(right) - x, 0),
      height: Math.max(this.rows.endOf(bottom) - y, 0),
    });
  }

  /** From the one with the first rows and columns on. */
  *panes(): Generator<Pane> {
    const { width, height } = this.headings;
    for (const rows of this.rows.spans()) {
      for (const columns of this.columns.spans()) {
        const box = { x: width + columns.at, y: height + rows.at, width: columns.size, height: rows.size };
        if (box.width > 0 && box.height > 0) {
          yield { rows, columns, box: this.mirrorBox(box), mirrored: this.mirrored };
        }
      }
    }
  }

  #lineNear(axis: Axis, place: number): { line: number; edge?: number } {
    const line = axis.lineAt(place);
    const near = grip * this.place.scale;
    const { lines } = axis;
    if (axis.endOf(line, place) - place <= near) return { line, edge: line };
    const before = lines.previousVisible(line - 1);
    if (place - axis.placeOf(line, place) < near && line > 1)
      return { line, edge: Math.max(before, line - 1) };
    return { line };
  }
}
