// The mouse on tables: edges are pulled; a click beside a row or above a column selects it.

import { usualBorder } from '#docx/edit/tables/commands/borders.ts';
import { moveColumnEdge, setHeightOfRow } from '#docx/edit/tables/commands/sizes.ts';
import { selectionOfCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import type { LaidPage } from '#docx/layout/page.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { BorderSpec } from '#docx/model/new-content.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { TableHandles } from './table-handles.ts';
import { edgeAt, paragraphOfRow, type RowPlace, rowPlaces, type TableEdge } from './table-places.ts';

/** How far beside the text, in points, its margin begins. */
const near = 8;

/** How far above a table a click still selects a column: text right above it keeps its own clicks, but for its lowest edge. */
const above = { free: 9, text: 4 };

/** Left of a row, or above a column. */
interface TableMargin {
  readonly place: RowPlace;
  readonly column?: number | undefined;
}

const isOnText = (page: LaidPage, x: number, y: number) =>
  pageLines(page).some(({ placed, plane, ...line }) => {
    const { height } = placed.line;
    return !plane && x >= line.x && x <= line.x + placed.width && y >= line.y && y < line.y + height;
  });

export class TablePointer {
  readonly handles: TableHandles;
  /** What lines around cells are drawn with. */
  pen: BorderSpec = usualBorder;
  readonly #view: WordEditor;
  readonly #line = document.createElement('div');

  constructor(view: WordEditor) {
    this.#view = view;
    const { surface } = view.pages;
    this.#line.className = 'table-edge-line';
    this.#line.hidden = true;
    surface.overlay.append(this.#line);
    this.handles = new TableHandles(view);
    surface.element.addEventListener('pointermove', event => {
      if (event.buttons !== 0) return;
      const point = surface.pointAt(event);
      surface.element.style.cursor = this.#cursorAt(point);
      this.handles.follow(point);
    });
    surface.element.addEventListener('pointerleave', () => this.handles.hide());
  }

  /** `true` when the press was for the table itself. `released` hears when an edge was let go where it was. */
  press(event: PointerEvent, released: () => void): boolean {
    const view = this.#view;
    const point = view.pages.surface.pointAt(event);
    const edge = view.readOnly ? undefined : this.#edgeAt(point);
    if (edge) {
      this.#pull(event, point, edge, released);
      return true;
    }
    const margin = this.#marginAt(point);
    if (!margin || !this.#select(margin)) return false;
    // Drawn on, it selects further rows or columns of the same table.
    drag(view.pages.surface, event, {
      move: next => {
        const to = this.#marginAt(next);
        if (to?.place.row.table === margin.place.row.table) this.#select(margin, to);
      },
      end: () => {},
    });
    return true;
  }

  #cursorAt(point: Point): string {
    const edge = this.#view.readOnly ? undefined : this.#edgeAt(point);
    if (edge) return edge.kind === 'column' ? 'col-resize' : 'row-resize';
    const margin = this.#marginAt(point);
    return margin ? (margin.column === undefined ? 'e-resize' : 's-resize') : '';
  }

  #edgeAt(point: Point): TableEdge | undefined {
    const { page, x, y } = this.#view.pages.pagePoint(point);
    const edge = edgeAt(this.#view.pages.pages.page(page), x, y);
    return edge && this.#paragraphOf(edge.place) !== undefined ? edge : undefined;
  }

  /** Its index in the open story; nothing for a table of another one. */
  #paragraphOf({ row }: RowPlace): number | undefined {
    const source = paragraphOfRow(row);
    return source && this.#view.wordPosition({ paragraph: source, offset: 0 })?.paragraph;
  }

  /** The row left of which, or the column above which, a point lies. */
  #marginAt(point: Point): TableMargin | undefined {
    const { page, x, y } = this.#view.pages.pagePoint(point);
    const laid = this.#view.pages.pages.page(page);
    const { left } = laid.section.page;
    for (const place of rowPlaces(laid)) {
      const { table, height, opens, row } = place.row;
      const across = x - place.x;
      const down = y - place.y;
      // The whole margin of the page belongs to tables that begin where the text does.
      const isInMargin = x >= 0 && x < left - near && place.x < left + near;
      const isBeside = across < -3 && (across > -18 || isInMargin);
      if (isBeside && down >= 0 && down < height) return { place };
      if (row > 0 || !opens || down >= -2 || down < -above.free || across < 0 || across > table.width)
        continue;
      if (down < -above.text && isOnText(laid, x, y)) continue;
      const column = table.edges.findLastIndex(edge => edge <= across);
      return { place, column: table.table.bidi ? table.edges.length - 2 - column : column };
    }
    return undefined;
  }

  /** Selects all from one row or column to another one. */
  #select({ place, column }: TableMargin, to: TableMargin = { place, column }): boolean {
    const view = this.#view;
    const { document } = view.session;
    const paragraph = this.#paragraphOf(place);
    const location = paragraph === undefined ? undefined : tableAt(document, paragraph);
    if (!location) return false;
    const rows = [place.row.row, to.place.row.row];
    const columns = [column ?? 0, to.column ?? column ?? 0];
    const isColumn = column !== undefined;
    const range = {
      rowStart: isColumn ? 0 : Math.min(...rows),
      rowEnd: isColumn ? location.grid.length - 1 : Math.max(...rows),
      columnStart: isColumn ? Math.min(...columns) : 0,
      columnEnd: isColumn ? Math.max(...columns) : columnCount(location.grid) - 1,
    };
    view.select(selectionOfCells(document, location, range));
    return true;
  }

  #pull(event: PointerEvent, from: Point, edge: TableEdge, released: () => void): void {
    const view = this.#view;
    const { surface } = view.pages;
    const paragraph = this.#paragraphOf(edge.place);
    const { page } = view.pages.pagePoint(from);
    const isColumn = edge.kind === 'column';
    let by = 0;
    drag(surface, event, {
      move: point => {
        by = (isColumn ? point.x - from.x : point.y - from.y) / pixelsPerPoint;
        const { width, height } = view.pages.pages.size(page);
        const at = edge.at + by;
        const line = isColumn ? { x: at, y: 0, width: 0, height } : { x: 0, y: at, width, height: 0 };
        this.#line.hidden = false;
        surface.place(this.#line, view.pages.placed(page, line));
      },
      end: cancelled => {
        this.#line.hidden = true;
        if (cancelled) return;
        if (Math.abs(by) < 1) {
          released();
          return;
        }
        const { table, row } = edge.place.row;
        const widths = table.edges.slice(1).map((each, at) => each - table.edges[at]!);
        if (isColumn) view.editOnce(tr('Column Width'), moveColumnEdge(edge.index, by, paragraph, widths));
        else
          view.editOnce(
            tr('Row Height'),
            setHeightOfRow(edge.index, Math.max(1, table.rows[row]!.height + by), paragraph),
          );
      },
    });
  }
}
