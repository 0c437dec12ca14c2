// What the pointer does on the grid: it selects, sizes lines, fills cells on, and names cells for a formula.

import { type Direction, dataEdge, directions } from '#pages/sheet/selection/moves.ts';
import {
  extendedTo,
  type Place,
  rangeOf,
  selectedCell,
  selectedRange,
  withMerges,
  withRange,
} from '#pages/sheet/selection/selection.ts';
import type { GridWindow, Hit } from '#pages/sheet/session/grid-window.ts';
import { handleSize } from '#pages/sheet/session/paint-marks.ts';
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { hasLink, linkAddress } from '#xlsx/calculation/cell-links.ts';
import { fillCells } from '#xlsx/edit/cells/fill.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { fitColumns, fitRows, type LineSpan, setColumnWidth, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { columnCharacters, digitWidth } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { noteKey, type SheetNote, sheetNotes } from '#xlsx/notes/read-notes.ts';
import { linkAt } from '#xlsx/read/links.ts';
import { hasFilterButton } from './data.ts';

/** A pointer event in device pixels of the window. */
export interface PointerAt {
  readonly x: number;
  readonly y: number;
  readonly shift: boolean;
  readonly control: boolean;
  /** 2 for a double click. */
  readonly clicks: number;
  /** The right button, which opens a menu for what is selected. */
  readonly menu?: boolean;
  /** A formula is being typed where a reference may stand: cells are named, not selected. */
  readonly picks?: boolean;
}

/**
 * These are also CSS cursor keywords. 'copy' appears only while cells are dragged with Ctrl held.
 */
export type Cursor = 'cell' | 'move' | 'crosshair' | 'col-resize' | 'row-resize' | 'default' | 'copy';

/** What the page does next. */
export interface PointerAnswer {
  readonly cursor: Cursor;
  /** The cells that were named, for the formula. */
  readonly picked?: Range;
  /** What stands beside the pointer, such as a column's new width. */
  readonly tip?: string;
  /** What somebody wrote to the cell below. */
  readonly note?: SheetNote;
  /** A double click on a cell opens it. */
  readonly opens?: true;
  /** The header whose filter button was clicked. */
  readonly filters?: Place;
  /** Ctrl and a click ask for the link of the cell, which is the active one now. */
  readonly follows?: true;
}

/**
 * One gesture from press to release. What move answers is laid over the drag's own cursor, so a
 * cursor in that answer wins.
 */
interface Drag {
  readonly cursor: Cursor;
  move(at: PointerAt, window: GridWindow): Partial<PointerAnswer>;
  /**
   * Runs on release but not on cancel, so edits to cells and sizes belong here. Gestures that have
   * done their work while moving leave it out.
   */
  end?(): void;
}

/**
 * A press picks one kind of drag, later moves are handed to it, and the release ends it. The range
 * a drag would affect is kept in session.target, where the session can show it before any cell
 * changes. Selecting differs: it changes the selection with each move.
 */
export class Pointer {
  readonly #session: SheetSession;
  /**
   * Undefined between gestures; moves then only tell what lies under the pointer.
   */
  #drag: Drag | undefined;

  constructor(session: SheetSession) {
    this.#session = session;
  }

  down(at: PointerAt): PointerAnswer {
    const window = this.#session.window();
    const hit = window.hit(at.x, at.y);
    const edge = hit.zone === 'columns' || hit.zone === 'rows' ? hit.edge : undefined;
    // Comes before all other tests, since while a formula is typed even a press on an edge or the
    // handle has to name cells.
    if (at.picks) this.#drag = this.#picking(hit);
    else if (edge !== undefined && !at.menu) {
      // Fitting is done at once, so no drag is begun.
      if (at.clicks === 2) return this.#fit(hit as Hit & { zone: 'columns' | 'rows' }, edge);
      this.#drag = this.#sizing(hit.zone === 'columns', edge, at);
    } else if (!at.menu && this.#onHandle(at, window)) {
      if (at.clicks === 2) return this.#fillDown();
      this.#drag = this.#filling();
    } else if (!at.menu && this.#onFilterButton(hit, at, window)) {
      const { row, column } = hit as Place;
      return { cursor: 'default', filters: { row, column } };
    } else if (hit.zone === 'cells' && at.clicks === 2) {
      // On the frame, a double click jumps to the edge of the data on that side. Anywhere else in
      // the cells it opens the cell.
      const direction = this.#sideAt(at, window);
      if (!direction) return { cursor: 'cell', opens: true };
      const { selection, ground } = this.#session;
      this.#session.select(selectedCell(dataEdge(ground, selection.active, direction), ground.merges));
      return { cursor: 'move' };
    } else if (!at.menu && hit.zone === 'cells' && this.#onBorder(at, window)) this.#drag = this.#moving(hit);
    else if (this.#takesLink(hit, at)) return { cursor: 'default', follows: true };
    else this.#drag = this.#selecting(hit, at);
    // The drag gets its first move at the place of the press, so a click without any movement
    // already names a cell or shows a width.
    return this.#drag ? this.move(at) : { cursor: 'default' };
  }

  move(at: PointerAt): PointerAnswer {
    const window = this.#session.window();
    const drag = this.#drag;
    if (drag) return { cursor: drag.cursor, ...drag.move(at, window) };
    const hit = window.hit(at.x, at.y);
    if (hit.zone === 'columns' && hit.edge !== undefined) return { cursor: 'col-resize' };
    if (hit.zone === 'rows' && hit.edge !== undefined) return { cursor: 'row-resize' };
    if (hit.zone !== 'cells') return { cursor: 'default' };
    if (this.#onFilterButton(hit, at, window)) return { cursor: 'default' };
    if (this.#onHandle(at, window)) return { cursor: 'crosshair' };
    return { cursor: this.#onBorder(at, window) ? 'move' : 'cell', ...this.#told(hit) };
  }

  /** Notes and links of the cell under the pointer. */
  #told({ row, column }: Place): Partial<PointerAnswer> {
    const { book, sheet } = this.#session;
    const note = sheetNotes(book, sheet).get(noteKey(row, column));
    const link = linkAt(book, sheet, row, column);
    // The link's own tip comes first, else its address without the leading mark, so that
    // #Sheet2!A1 reads Sheet2!A1.
    const tip = link?.tip ?? linkAddress(book, sheet, row, column)?.replace(/^#/, '');
    return { ...(note && { note }), ...(tip && { tip }) };
  }

  #takesLink(hit: Hit, { control, shift, menu }: PointerAt): boolean {
    if (hit.zone !== 'cells' || !control || shift || menu) return false;
    const session = this.#session;
    // The link is looked up at the cell that would become active, which merges may make another
    // than the one hit.
    const next = selectedCell({ row: hit.row, column: hit.column }, session.look().cells.merges);
    const isLink = hasLink(session.book, session.sheet, next.active.row, next.active.column);
    // Without a link nothing is selected here, and the click goes on to #selecting, where Ctrl
    // adds the cell to the selection.
    if (isLink) session.select(next, true);
    return isLink;
  }

  up(): void {
    this.#drag?.end?.();
    this.#drag = undefined;
  }

  /**
   * The drag's end is not run, so cells and sizes stay as they were. A selection already made by
   * dragging remains.
   */
  cancel(): void {
    this.#drag = undefined;
    this.#session.target = undefined;
    this.#session.options.changed();
  }

  #onHandle({ x, y }: PointerAt, window: GridWindow): boolean {
    const { ranges } = this.#session.selection;
    // Several areas have no handle to drag, as filling starts from one source.
    if (ranges.length > 1) return false;
    const box = window.boxOf(ranges[0]);
    const near = handleSize * window.look.scale;
    return Math.abs(x - box.x - box.width) < near && Math.abs(y - box.y - box.height) < near;
  }

  #onFilterButton(hit: Hit, { x, y }: PointerAt, window: GridWindow): boolean {
    if (hit.zone !== 'cells') return false;
    const { row, column } = hit;
    const box = window.boxOf({ top: row, bottom: row, left: column, right: column });
    // Measured inwards from the bottom right corner of the cell. At a scale of 2 the button takes
    // up 34 device pixels each way.
    const [right, bottom] = [box.x + box.width - x, box.y + box.height - y];
    const size = 17 * window.look.scale;
    return right < size && bottom < size && hasFilterButton(this.#session, row, column);
  }

  /** Over the selection's frame, which can be dragged away with its cells. */
  #onBorder({ x, y }: PointerAt, window: GridWindow): boolean {
    const { ranges } = this.#session.selection;
    if (ranges.length > 1) return false;
    const box = window.boxOf(ranges[0]);
    const near = 2.5 * window.look.scale;
    const [left, top] = [x - box.x, y - box.y];
    // The distances below are to endless lines, so without this a pointer level with the top edge
    // but far to the right would count as on the frame.
    const isInside = left > -near && top > -near && left < box.width + near && top < box.height + near;
    const nearSide = [left, top, box.width - left, box.height - top].some(away => Math.abs(away) < near);
    return isInside && nearSide;
  }

  /** The side of the selection's frame under the pointer, as the way that leads out there. */
  #sideAt({ x, y }: PointerAt, window: GridWindow): Direction | undefined {
    if (!this.#onBorder({ x, y } as PointerAt, window)) return undefined;
    const box = window.boxOf(this.#session.selection.ranges[0]);
    const sides = [
      [y - box.y, directions.ArrowUp],
      [box.y + box.height - y, directions.ArrowDown],
      [x - box.x, directions.ArrowLeft],
      [box.x + box.width - x, directions.ArrowRight],
    ] as const;
    // The nearest side wins, and on a tie the earlier one in the list: up, down, left, right.
    return sides.reduce((near, side) => (Math.abs(side[0]) < Math.abs(near[0]) ? side : near))[1];
  }

  /** A double click on the handle fills down as far as the list beside the cells goes. */
  #fillDown(): PointerAnswer {
    const session = this.#session;
    const { sheet, selection } = session;
    const [source] = selection.ranges;
    const bottom = listEnd(sheet, source);
    // Where the list goes no further than the cells themselves, nothing is changed or selected.
    if (bottom > source.bottom) {
      const target = { ...source, bottom };
      session.change(tr('AutoFill'), () => fillCells(session.editor, sheet, source, target, false));
      session.select(selectedRange(target, selection.active), true);
    }
    return { cursor: 'crosshair' };
  }

  /** With Ctrl the cells are copied. */
  #moving({ row, column }: Place): Drag {
    const session = this.#session;
    const source = session.selection.ranges[0];
    // The frame also covers the edges of the cells around it.
    const start = {
      row: Math.min(Math.max(row, source.top), source.bottom),
      column: Math.min(Math.max(column, source.left), source.right),
    };
    // The release brings no pointer event to end, so the last move decides. Letting go of Ctrl and
    // moving once more turns the copy back into a move.
    let copies = false;
    return {
      cursor: 'move',
      move: (at, window) => {
        const hit = window.hit(at.x, at.y);
        copies = at.control;
        // Off the cells there is no target, and a release there leaves everything in place.
        session.target =
          hit.zone === 'cells'
            ? movedRange(source, hit.row - start.row, hit.column - start.column)
            : undefined;
        session.options.changed();
        return { cursor: copies ? 'copy' : 'move' };
      },
      end: () => {
        const { target, book, sheet, editor } = session;
        // Cleared before the early return, so the frame of the target goes away even when nothing
        // is moved.
        session.target = undefined;
        session.options.changed();
        if (!target || (target.top === source.top && target.left === source.left)) return;
        // Only the top left cell is given as the place; the size comes from the copied range.
        const place = { top: target.top, left: target.left, bottom: target.top, right: target.left };
        // Handed over directly, without going through session.copied.
        const copied = { book, sheet: sheet.id, range: source, cut: !copies };
        session.change(copies ? tr('Copy Cells') : tr('Move Cells'), () =>
          pasteCells(editor, sheet, place, copied),
        );
        session.select(selectedRange(target), true);
      },
    };
  }

  #selecting(hit: Hit, at: PointerAt): Drag {
    const session = this.#session;
    const { menu } = at;
    // The session's modes stand in for held keys: 'extend' acts as Shift and 'add' as Ctrl.
    const shift = at.shift || session.mode?.kind === 'extend';
    const control = at.control || session.mode?.kind === 'add';
    const { merges } = session.look().cells;
    const chosen = rangeOfHit(hit);
    const inside = session.selection.ranges.some(
      range => rangeHolds(range, chosen.top, chosen.left) && rangeHolds(range, chosen.bottom, chosen.right),
    );
    // A right click within the selection keeps it, so the menu applies to all of it. The empty
    // drag stops later moves from selecting anything.
    if (menu && inside) return { cursor: 'cell', move: () => ({}) };
    if (shift)
      session.select(
        extendedTo(session.selection, { row: chosen.bottom, column: chosen.right }, merges),
        true,
      );
    else {
      const active = firstVisible(session, chosen);
      const next = hit.zone === 'cells' ? selectedCell(active, merges) : selectedRange(chosen, active);
      // The new range has to come last, since the moves that follow replace the last range and
      // keep the others.
      session.select(control ? withRange(session.selection, next) : next, true);
    }
    return {
      cursor: 'cell',
      move: at => {
        const now = session.window().hit(at.x, at.y);
        const focus = focusOf(hit, now);
        if (!focus) return {};
        const { anchor } = session.selection;
        // After a click on a row heading the anchor may be in the first column in view, such as
        // E3. Starting from column 1 keeps the rows whole; columns start from row 1 likewise.
        const from =
          hit.zone === 'rows'
            ? { ...anchor, column: 1 }
            : hit.zone === 'columns'
              ? { ...anchor, row: 1 }
              : anchor;
        const range = withMerges(rangeOf(from, focus), merges);
        const ranges = [...session.selection.ranges.slice(0, -1), range];
        session.select({ ...session.selection, ranges, focus }, true);
        return {};
      },
    };
  }

  /** The width or height of all chosen lines follows the one whose edge is dragged. */
  #sizing(isColumn: boolean, line: number, start: PointerAt): Drag {
    const session = this.#session;
    const { geometry, scale } = session.look();
    const lines = isColumn ? geometry.columns : geometry.rows;
    const before = lines.size(line) / scale;
    const from = isColumn ? start.x : start.y;
    let pixels = before;
    const digit = digitWidth(session.book, session.options.measure);
    return {
      cursor: isColumn ? 'col-resize' : 'row-resize',
      move: at => {
        // The pointer moves in device pixels, so its way is divided by the scale: at a scale of 2,
        // a column of 64 pixels dragged 30 to the right becomes 79. Dragging past the other edge
        // stops at 0.
        pixels = Math.max(Math.round(before + ((isColumn ? at.x : at.y) - from) / scale), 0);
        // Columns are told in characters, rows in points: with a digit of 7 pixels, 75 pixels are
        // 10 characters, and a row of 20 pixels is 15 high.
        const size = isColumn ? Math.max((pixels - 5) / digit, 0) : pixels * 0.75;
        // Trailing zeros go: 10.00 shows as 10, and 8.50 as 8.5.
        const values = { size: size.toFixed(2).replace(/\.?0+$/, ''), pixels };
        return {
          tip: isColumn
            ? tr('Width: {size} ({pixels} pixels)', values)
            : tr('Height: {size} ({pixels} pixels)', values),
        };
      },
      end: () => {
        if (pixels === before) return;
        // Until the release only the tip changes; the sizes are written here, once for the whole
        // drag.
        const spans = this.#chosenLines(isColumn, line);
        const { editor, sheet } = session;
        if (isColumn) setColumnWidth(editor, sheet, spans, columnCharacters(pixels, digit));
        else setRowHeight(editor, sheet, spans, pixels * 0.75);
      },
    };
  }

  #fit(hit: Hit & { readonly zone: 'columns' | 'rows' }, line: number): PointerAnswer {
    const { editor, sheet, options } = this.#session;
    const isColumn = hit.zone === 'columns';
    const spans = this.#chosenLines(isColumn, line);
    if (isColumn) fitColumns(editor, sheet, spans, options.measure, options.locale);
    else fitRows(editor, sheet, spans, options.measure);
    return { cursor: 'default' };
  }

  /** All whole lines that are selected, when the given one is among them. */
  #chosenLines(isColumn: boolean, line: number): readonly LineSpan[] {
    // Only ranges that span the sheet from end to end count, so selected cells never make their
    // columns or rows follow.
    const spans = this.#session.selection.ranges
      .filter(range =>
        isColumn
          ? range.top === 1 && range.bottom === lastRow
          : range.left === 1 && range.right === lastColumn,
      )
      .map(range =>
        isColumn ? { from: range.left, to: range.right } : { from: range.top, to: range.bottom },
      );
    // With columns B to D selected, dragging the edge of C sizes all three, while dragging that of
    // F sizes F alone.
    return spans.some(({ from, to }) => from <= line && line <= to) ? spans : [{ from: line, to: line }];
  }

  #filling(): Drag {
    const session = this.#session;
    // Held from the press on, so each move measures from the same cells and the target can shrink
    // again.
    const source = session.selection.ranges[0];
    let copy = false;
    return {
      cursor: 'crosshair',
      move: (at, window) => {
        copy = at.control;
        const hit = window.hit(at.x, at.y);
        session.target = hit.zone === 'cells' ? filledRange(source, hit) : undefined;
        session.options.changed();
        return {};
      },
      end: () => {
        const { target } = session;
        session.target = undefined;
        // Released over the source or off the cells: nothing is filled, but the page still has to
        // draw without the target.
        if (!target) return session.options.changed();
        session.change(tr('AutoFill'), () => fillCells(session.editor, session.sheet, source, target, copy));
        session.select(selectedRange(target, session.selection.active), true);
      },
    };
  }

  #picking(start: Hit): Drag {
    const session = this.#session;
    const first = rangeOfHit(start);
    return {
      cursor: 'cell',
      move: (at, window) => {
        const now = rangeOfHit(window.hit(at.x, at.y));
        // Spans the start and the present place in either direction. From B3 to the heading of D
        // it becomes the whole columns B to D.
        const picked = {
          top: Math.min(first.top, now.top),
          left: Math.min(first.left, now.left),
          bottom: Math.max(first.bottom, now.bottom),
          right: Math.max(first.right, now.right),
        };
        // There is no end for this drag, so the target stays after the release.
        session.target = withMerges(picked, session.look().cells.merges);
        session.options.changed();
        return { picked: session.target };
      },
    };
  }
}

/** The last row of the filled cells below the range, else of those beside it, to the left first. */
function listEnd({ cells }: Sheet, { top, left, bottom, right }: Range): number {
  // The column to the left of A would be 0, which the bound rules out before the cell is read.
  const isFilled = (row: number, column: number) => column >= 1 && cells.valueAt(row, column) !== null;
  const columns = [left, left - 1, right + 1];
  // The cells' own column needs only a value right below. A neighbour also needs one beside the
  // top row, so that a list which merely starts further down isn't followed.
  const beside = columns.find(
    column => isFilled(bottom + 1, column) && (column === left || isFilled(top, column)),
  );
  let end = bottom;
  // With B2 as the source, B3 blank and A2 to A6 filled, column A is followed and the end goes
  // from 2 to 6.
  if (beside !== undefined) while (end < lastRow && isFilled(end + 1, beside)) end++;
  return end;
}

function rangeOfHit(hit: Hit): Range {
  switch (hit.zone) {
    case 'corner':
      return { top: 1, left: 1, bottom: lastRow, right: lastColumn };
    case 'columns':
      return { top: 1, bottom: lastRow, left: hit.line, right: hit.line };
    case 'rows':
      return { left: 1, right: lastColumn, top: hit.line, bottom: hit.line };
    case 'cells':
      return { top: hit.row, bottom: hit.row, left: hit.column, right: hit.column };
  }
}

/** Where the selection reaches to when it began on one part of the window and the pointer is over another. */
function focusOf(start: Hit, now: Hit): Place | undefined {
  // From the corner the whole sheet is selected already, so dragging on changes nothing.
  if (start.zone === 'corner') return undefined;
  const { bottom, right } = rangeOfHit(now);
  // Over the cells, a drag that began on a column heading still takes whole columns: from heading
  // B to cell D7 it reaches the last row of D. Row headings name no column and are passed over.
  if (start.zone === 'columns') return now.zone === 'rows' ? undefined : { row: lastRow, column: right };
  if (start.zone === 'rows') return now.zone === 'columns' ? undefined : { row: bottom, column: lastColumn };
  return now.zone === 'cells' ? { row: now.row, column: now.column } : undefined;
}

/** A click on a heading makes the first cell in view the active one. */
function firstVisible(session: SheetSession, { top, left, bottom, right }: Range): Place {
  const { rows, columns } = session.window();
  const wholeRows = left === 1 && right === lastColumn;
  const wholeColumns = top === 1 && bottom === lastRow;
  // A whole column starts in row 1, which may be scrolled out of view, so the first row in view is
  // taken. For whole rows the same goes for the column, and for the corner both apply.
  return {
    row: wholeColumns ? rows.spans()[0].first : top,
    column: wholeRows ? columns.spans()[0].first : left,
  };
}

/** The source, longer to the side on which the pointer is farthest away. */
function filledRange(source: Range, { row, column }: Place): Range | undefined {
  // From B2:B4 to D9 it is 5 down and 2 across, so the target is B2:B9. Neither is above 0 while
  // the pointer is within the source.
  const down = Math.max(row - source.bottom, source.top - row);
  const across = Math.max(column - source.right, source.left - column);
  if (down <= 0 && across <= 0) return undefined;
  // Filling goes one way only, and a tie goes to the rows. The source stays part of the target,
  // which fillCells gets along with it.
  return down >= across
    ? { ...source, top: Math.min(source.top, row), bottom: Math.max(source.bottom, row) }
    : { ...source, left: Math.min(source.left, column), right: Math.max(source.right, column) };
}

/** The range elsewhere, as far as the sheet goes. */
function movedRange({ top, left, bottom, right }: Range, rows: number, columns: number): Range {
  // The shift is cut, not the range, so its size stays the same: a range from row 3 dragged up by
  // 5 moves by 2 and starts in row 1.
  const down = Math.min(Math.max(rows, 1 - top), lastRow - bottom);
  const across = Math.min(Math.max(columns, 1 - left), lastColumn - right);
  return { top: top + down, bottom: bottom + down, left: left + across, right: right + across };
}
