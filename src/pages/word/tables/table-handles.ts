// The handles of the table under the mouse: one selects all of it, the other pulls it larger or smaller.
import { resizeTable } from '#docx/edit/tables/commands/sizes.ts';
import { selectionOfCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { columnCount } from '#docx/edit/tables/grid/table-grid.ts';
import type { PlacedRow } from '#docx/layout/page.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { paragraphOfRow, type TablePart, tablePartAt } from './table-places.ts';

/**
 * Keeps two handles beside the table near the mouse and acts when they are pressed. `follow` finds
 * the table and stores it in `#shown`; `show` places or hides the handles from that state alone,
 * so it can run again after a zoom without a new mouse position. One handle selects all cells,
 * while the other previews a new size with a frame and changes the document once, when the drag
 * ends.
 */
interface Shown extends TablePart {
  readonly page: number;
  readonly paragraph: number;
}

/** Whether the table ends with a row, and doesn't go on overleaf. */
const endsWith = ({ row, closes, table }: PlacedRow) => closes && row === table.rows.length - 1;

export class TableHandles {
  readonly #view: WordEditor;
  /**
   * Field initializers run before the constructor's body, so `#handle` must not use `#view`, which
   * isn't set yet.
   */
  readonly #all = this.#handle('all', tr('Select Table'));
  readonly #size = this.#handle('size', tr('Resize Table'));
  readonly #frame = document.createElement('div');
  #shown: Shown | undefined;

  constructor(view: WordEditor) {
    this.#view = view;
    const { surface } = view.pages;
    this.#frame.className = 'table-edge-line';
    this.#frame.hidden = true;
    surface.overlay.append(this.#frame, this.#all, this.#size);
    this.#all.addEventListener('pointerdown', () => this.#selectAll());
    this.#size.addEventListener('pointerdown', event => this.#pull(event));
  }

  /** Call this when the mouse has moved over the pages. */
  follow(point: Point): void {
    const view = this.#view;
    const { page, x, y } = view.pages.pagePoint(point);
    const part = tablePartAt(view.pages.pages.page(page), x, y);
    const source = part && paragraphOfRow(part.rows[0]!.row);
    const paragraph = source && view.wordPosition({ paragraph: source, offset: 0 })?.paragraph;
    // Compared with `undefined` because 0 is a valid paragraph index. A table without a position
    // in the open story gets no handles.
    this.#shown = part && paragraph !== undefined ? { ...part, page, paragraph } : undefined;
    this.show();
  }

  /** Call whenever pages or zoom have changed. */
  show(): void {
    const shown = this.#shown;
    // The size handle needs the end of the table on this page; a table that goes on overleaf shows
    // only the other handle here.
    const canSize = shown !== undefined && !this.#view.readOnly && endsWith(shown.rows.at(-1)!.row);
    this.#all.hidden = shown === undefined;
    this.#size.hidden = !canSize;
    if (!shown) return;
    const { x, y, width, height } = shown.box;
    // Reaches from 12 to 3 points outside the corner, so a gap of 3 stays between handle and
    // table.
    this.#put(this.#all, { x: x - 12, y: y - 12, width: 9, height: 9 });
    this.#put(this.#size, { x: x + width + 1, y: y + height + 1, width: 6, height: 6 });
  }

  /**
   * Forgets the table as well, so that a later `show` doesn't bring the handles back.
   */
  hide(): void {
    this.#shown = undefined;
    this.show();
  }

  #handle(kind: string, title: string): HTMLElement {
    const handle = document.createElement('div');
    handle.className = 'table-handle';
    handle.dataset.handle = kind;
    handle.title = title;
    handle.hidden = true;
    // The press isn't meant for the text below.
    handle.addEventListener('mousedown', event => {
      event.preventDefault();
      event.stopPropagation();
    });
    return handle;
  }

  /**
   * Callers must have `#shown` set, as its page is what `box` is measured on.
   */
  #put(handle: HTMLElement, box: Box): void {
    this.#view.pages.surface.place(handle, this.#view.pages.placed(this.#shown!.page, box));
  }

  #selectAll(): void {
    const view = this.#view;
    const { document } = view.session;
    const location = this.#shown && tableAt(document, this.#shown.paragraph);
    if (!location) return;
    const { grid } = location;
    // Both ends are included: 3 rows of 4 columns give rows 0 to 2 and columns 0 to 3.
    const range = { rowStart: 0, rowEnd: grid.length - 1, columnStart: 0, columnEnd: columnCount(grid) - 1 };
    view.select(selectionOfCells(document, location, range));
    view.focus();
  }

  #pull(event: PointerEvent): void {
    const view = this.#view;
    const { surface } = view.pages;
    // Held for the whole drag, since `#shown` may be replaced or cleared meanwhile.
    const shown = this.#shown;
    if (!shown) return;
    const from = surface.pointAt(event);
    const { box, page, paragraph } = shown;
    // Starts as the present size, so a press without a move ends as no change.
    let size = { width: box.width, height: box.height };
    drag(surface, event, {
      move: (point, { shiftKey }) => {
        const width = Math.max(20, box.width + (point.x - from.x) / pixelsPerPoint);
        const height = Math.max(10, box.height + (point.y - from.y) / pixelsPerPoint);
        // With Shift the height follows the width and the mouse's vertical way is ignored: a table
        // of 200 by 100 pulled to a width of 300 becomes 150 high.
        size = { width, height: shiftKey ? (box.height * width) / box.width : height };
        this.#frame.hidden = false;
        surface.place(this.#frame, view.pages.placed(page, { ...box, ...size }));
      },
      end: cancelled => {
        this.#frame.hidden = true;
        const { table } = shown.rows[0]!.row;
        // Less than a point counts as no change in height; a drag that only widens then passes an
        // empty list instead of row heights.
        const isHigher = Math.abs(size.height - box.height) >= 1;
        if (cancelled || (Math.abs(size.width - box.width) < 1 && !isHigher)) return;
        // One factor scales all rows of the table: when a box of 100 grows to 150, a row of 20
        // becomes 30.
        const heights = table.rows.map(row => (row.height * size.height) / box.height);
        view.editOnce(tr('Resize Table'), resizeTable(size.width, isHigher ? heights : [], paragraph));
      },
    });
  }
}
