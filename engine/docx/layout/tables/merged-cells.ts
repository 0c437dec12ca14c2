// Cells that span several rows of which a page may hold only some: their text goes on with the rows.
import type { PlacedFrame } from '#docx/layout/page.ts';
import type { StackPiece } from '#docx/layout/stories/story-pieces.ts';
import { cellFrame } from './placed-rows.ts';
import type { CellBox, MergedRest, RowBox, TablePlace } from './table-box.ts';

interface MergedCell {
  readonly box: CellBox;
  /** The row in which it begins, and its index among that row's cells. */
  readonly row: number;
  readonly cell: number;
  /** Where the part on this page begins, and the first piece of text that stands in it. */
  readonly y: number;
  readonly from: number;
}

/** Rows as they stand on the page. */
interface PlacedPart {
  readonly index: number;
  readonly y: number;
  readonly height: number;
}

/** From a cell's top to the end of some of its pieces. */
export function partHeight({ stack, inset, cell }: CellBox, from: number, to: number): number {
  if (!stack || to <= from) return 0;
  const end = to === stack.pieces.length ? stack.height : stack.pieces[to - 1]!.bottom;
  return inset + end - (from === 0 ? 0 : stack.pieces[from]!.top) + cell.margins.bottom;
}

/**
 * Whether a page may end above a piece of a cell's text. Only the first paragraph keeps single lines from standing alone:
 * behind it a page may end after any line, but for those that are kept with the next paragraph.
 */
export function cutsCellBefore(pieces: readonly StackPiece[], at: number): boolean {
  const { cutsBefore, block, items } = pieces[at]!;
  const [first] = items;
  const mayCut = cutsBefore || (block > 0 && first?.kind === 'line' && !first.paragraph.style.keepLines);
  const before = pieces[at - 1];
  if (!mayCut || !before || before.block === block || !keepsNext(before)) return mayCut;
  // A cell that is kept together as a whole goes by its row.
  return pieces.every(keepsNext);
}

const keepsNext = ({ items: [first] }: StackPiece): boolean =>
  first?.kind === 'line' && first.paragraph.style.keepNext === true;

/** The first piece of a cell's text that is too much for some room, in which `from` comes first. */
export function pieceBeyond(cell: CellBox, from: number, room: number): number {
  const count = cell.stack?.pieces.length ?? 0;
  let to = from;
  while (to < count && partHeight(cell, from, to + 1) <= room + TOLERANCE) to++;
  return to;
}

/** The piece of a cell's text with which the next page begins, when this one has `room` for it. */
export function cutCell(cell: CellBox, from: number, room: number, isForced: boolean): number {
  const pieces = cell.stack?.pieces ?? [];
  const most = pieceBeyond(cell, from, room);
  if (most === pieces.length) return most;
  let to = most;
  while (to > from && !cutsCellBefore(pieces, to)) to--;
  return to === from && isForced ? Math.max(most, from + 1) : to;
}

/** Heights that differ by less are equal. */
export const TOLERANCE = 0.1;

export class MergedCells {
  readonly #cells: MergedCell[];

  /** `y` is where the table's rows begin on this page, below its repeated headings. */
  constructor(rows: readonly RowBox[], { row, merged = [] }: TablePlace, y: number) {
    this.#cells = merged.map(({ above, cell, taken }) => ({
      box: rows[row - above]!.cells[cell]!,
      row: row - above,
      cell,
      y,
      from: taken,
    }));
  }

  /** Takes in the cells that begin in a row which now stands on the page. */
  add({ cells }: RowBox, row: number, y: number): void {
    for (const [cell, box] of cells.entries())
      if (box.rows > 1 && box.stack) this.#cells.push({ box, row, cell, y, from: 0 });
  }

  /** How far down the text of cells reaches that end in a row; 0 where none does. */
  endingIn(row: number): number {
    return lowest(this.#cells.filter(each => each.row + each.box.rows - 1 === row));
  }

  /** The same of all cells that stand beside a row. */
  beside(row: number): number {
    return lowest(this.#cells.filter(each => each.row + each.box.rows > row));
  }

  /** What goes on next to the rows of the next page, when this one ends at `bottom`; some of it must stay if forced. */
  rests(row: number, bottom: number, isForced: boolean): readonly MergedRest[] {
    return this.#cells.flatMap(each => {
      if (each.row + each.box.rows <= row) return [];
      const taken = cutCell(each.box, each.from, bottom - each.y, isForced);
      return taken < each.box.stack!.pieces.length ? [{ above: row - each.row, cell: each.cell, taken }] : [];
    });
  }

  /** The cells with as much of their text as stands here, by the row and cell in which each begins. */
  frames(parts: readonly PlacedPart[], next: TablePlace | undefined): readonly MergedFrame[] {
    return this.#cells.map(({ box, row, cell, y, from }) => {
      const end = parts.find(part => part.index === row + box.rows - 1) ?? parts.at(-1)!;
      const rest = next?.merged?.find(each => each.cell === cell && next.row - each.above === row);
      return { row, cell, frame: cellFrame(box, y, end.y + end.height - y, from, rest?.taken) };
    });
  }
}

export interface MergedFrame {
  readonly row: number;
  readonly cell: number;
  readonly frame: PlacedFrame;
}

const lowest = (cells: readonly MergedCell[]): number =>
  Math.max(0, ...cells.map(({ box, y, from }) => y + partHeight(box, from, box.stack!.pieces.length)));
