// Plain cells of a block of rows in typed arrays. They are made while a file is read and never change.

export const PackedKind = { blank: 0, number: 1, text: 2, boolean: 3 } as const;

/** How many rows stand in one block. */
export const blockRows = 128;

/** The cells of one block of rows in sheet order: one entry of each array belongs to one cell. */
export class PackedCells {
  /** Where each row's cells start; one entry more than there are rows. */
  readonly starts: Uint32Array;
  readonly columns: Uint16Array;
  /** What `numbers` means: see `PackedKind`. */
  readonly kinds: Uint8Array;
  /** The number, the index of the shared text, or 1 for true. */
  readonly numbers: Float64Array;
  readonly styles: Uint32Array;

  constructor(
    starts: Uint32Array,
    columns: Uint16Array,
    kinds: Uint8Array,
    numbers: Float64Array,
    styles: Uint32Array,
  ) {
    this.starts = starts;
    this.columns = columns;
    this.kinds = kinds;
    this.numbers = numbers;
    this.styles = styles;
  }

  /** The index of the cell in the row (counted from 0 within the block) and column, or -1. */
  find(line: number, column: number): number {
    const { columns } = this;
    const low = this.starts[line];
    const high = this.starts[line + 1];
    if (low === high) return -1;
    // Rows are mostly filled without gaps: then the place follows from the first column.
    const guess = low + column - columns[low];
    if (guess >= low && guess < high && columns[guess] === column) return guess;
    const at = this.from(line, column);
    return at < high && columns[at] === column ? at : -1;
  }

  /** The index of the row's first cell at the column or right of it; where the next row starts when there is none. */
  from(line: number, column: number): number {
    const { columns } = this;
    let low = this.starts[line];
    let high = this.starts[line + 1];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (columns[middle] < column) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  /** With other formats for the cells of some rows and columns; itself when all stay. */
  restyled(
    firstLine: number,
    lastLine: number,
    left: number,
    right: number,
    next: (styleIndex: number) => number,
  ): PackedCells {
    const { starts, columns, kinds, numbers, styles } = this;
    let restyled: Uint32Array | undefined;
    // Neighbors mostly look alike.
    let style = -1;
    let after = -1;
    const end = starts[lastLine + 1];
    for (let index = starts[firstLine]; index < end; index++) {
      if (columns[index] < left || columns[index] > right) continue;
      if (styles[index] !== style) {
        style = styles[index];
        after = next(style);
      }
      if (after === style) continue;
      restyled ??= styles.slice();
      restyled[index] = after;
    }
    return restyled ? new PackedCells(starts, columns, kinds, numbers, restyled) : this;
  }

  /** Whether it is known, without a look at the cells, that both hold the same and differ at most in their formats. */
  hasSameValues(other: PackedCells): boolean {
    return this.numbers === other.numbers;
  }
}

export const emptyBlock = new PackedCells(
  new Uint32Array(blockRows + 1),
  new Uint16Array(0),
  new Uint8Array(0),
  new Float64Array(0),
  new Uint32Array(0),
);

/** Lines of a block, from `from` to before `to`, that come to stand from line `at` on. */
export interface PackedLines {
  readonly cells: PackedCells;
  readonly from: number;
  readonly to: number;
  readonly at: number;
}

/** A block out of lines of others, given from top to bottom. */
export function joinedCells(parts: readonly PackedLines[]): PackedCells {
  const count = parts.reduce((sum, { cells, from, to }) => sum + cells.starts[to] - cells.starts[from], 0);
  if (count === 0) return emptyBlock;
  const starts = new Uint32Array(blockRows + 1);
  const columns = new Uint16Array(count);
  const kinds = new Uint8Array(count);
  const numbers = new Float64Array(count);
  const styles = new Uint32Array(count);
  let filled = 0;
  let next = 0;
  for (const { cells, from, to, at } of parts) {
    while (next < at) starts[++next] = filled;
    const [start, end] = [cells.starts[from], cells.starts[to]];
    columns.set(cells.columns.subarray(start, end), filled);
    kinds.set(cells.kinds.subarray(start, end), filled);
    numbers.set(cells.numbers.subarray(start, end), filled);
    styles.set(cells.styles.subarray(start, end), filled);
    for (let line = from; line < to; line++) starts[++next] = filled + cells.starts[line + 1] - start;
    filled += end - start;
  }
  while (next < blockRows) starts[++next] = filled;
  return new PackedCells(starts, columns, kinds, numbers, styles);
}
