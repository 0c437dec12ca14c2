// The part of a sheet that its window shows: headings, panes and the cells in them. It finds what a pointer meets.
// All lengths are device pixels.

import type { Box } from '#types/scene.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Range } from '#xlsx/model/address.ts';
import { AxisPanes, type PaneSpan } from './panes.ts';

export interface WindowPlace {
  /** Of the whole window. */
  readonly width: number;
  readonly height: number;
  /** What stands first where the cells scroll; see `linePlace`. */
  readonly corner: { readonly row: number; readonly column: number };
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

/** A part of the window that scrolls on its own, and where it stands. */
export interface Pane {
  readonly columns: PaneSpan;
  readonly rows: PaneSpan;
  readonly box: Box;
}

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
      place.corner.row,
      place.height - height,
    );
    const digits = Math.max(String(this.rows.spans().at(-1)!.last).length, 3);
    const width = look.sheet.view.showHeadings ? Math.round((digits * 7.5 + 12) * look.scale) : 0;
    this.headings = { width, height };
    this.columns = new AxisPanes(
      geometry.columns,
      frozenLines(frozen?.columns, frozen?.left),
      place.corner.column,
      place.width - width,
    );
  }

  /** How far the cells are scrolled from the first ones that can be. */
  get scroll(): { readonly x: number; readonly y: number } {
    return { x: this.columns.scroll, y: this.rows.scroll };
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

  /** From the top left one on. */
  *panes(): Generator<Pane> {
    const { width, height } = this.headings;
    for (const rows of this.rows.spans()) {
      for (const columns of this.columns.spans()) {
        const box = { x: width + columns.at, y: height + rows.at, width: columns.size, height: rows.size };
        if (box.width > 0 && box.height > 0) yield { rows, columns, box };
      }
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
