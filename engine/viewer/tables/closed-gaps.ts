// Where two cells meet between two pixels, the ground would shine through their edges. The cell that is painted first
// therefore reaches a little below the next one.
import type { Box } from '#types/scene.ts';
import type { CellPlace } from './cell-style.ts';
import type { GridCell } from './table-grid.ts';

/** In points: a pixel of most screens. */
const overlap = 1;

export class OpaqueCells {
  /** When each field of the table is painted, for those under opaque cells. */
  readonly #turns = new Map<string, number>();

  constructor(cells: readonly GridCell[], isOpaque: (cell: GridCell) => boolean) {
    cells.forEach((cell, turn) => {
      if (!isOpaque(cell)) return;
      for (const field of fieldsOf(cell.place)) this.#turns.set(field, turn);
    });
  }

  /** The box of an opaque cell, grown below those neighbors that are painted over it. */
  closed({ x, y, width, height }: Box, place: CellPlace, rtl: boolean): Box {
    const { row, column, rowspan, colspan } = place;
    const across = this.#isCovered(place, { ...place, column: column + colspan, colspan: 1 }) ? overlap : 0;
    const down = this.#isCovered(place, { ...place, row: row + rowspan, rowspan: 1 }) ? overlap : 0;
    return { x: rtl ? x - across : x, y, width: width + across, height: height + down };
  }

  #isCovered(own: CellPlace, neighbors: CellPlace): boolean {
    const [field = ''] = fieldsOf(own);
    const turn = this.#turns.get(field);
    return turn !== undefined && fieldsOf(neighbors).every(each => (this.#turns.get(each) ?? -1) > turn);
  }
}

const fieldsOf = ({ row, column, rowspan, colspan }: CellPlace): string[] =>
  Array.from(
    { length: rowspan * colspan },
    (_, index) => `${row + Math.floor(index / colspan)} ${column + (index % colspan)}`,
  );
