// What is asked of all cells of a sheet at once, answered from its blocks without making records of packed cells.
import { lastRow, type Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { type Block, blockBits, columnBits } from './cell-block.ts';
import { blockRows, PackedKind } from './packed-cells.ts';

type Blocks = readonly (Block | undefined)[];

/** The last row and the last column that hold a value or a formula; 0 where there is none. */
export function usedBounds(blocks: Blocks): { readonly rows: number; readonly columns: number } {
  let rows = 0;
  let columns = 0;
  for (let at = 0; at < blocks.length; at++) {
    const block = blocks[at];
    if (!block) continue;
    const { packed, kept } = block;
    for (let line = 0; line < blockRows; line++) {
      for (let index = packed.starts[line + 1] - 1; index >= packed.starts[line]; index--) {
        const column = packed.columns[index];
        if (packed.kinds[index] === PackedKind.blank) continue;
        if (kept.size > 0 && kept.has((line << columnBits) + column - 1)) continue;
        rows = (at << blockBits) + line + 1;
        columns = Math.max(columns, column);
        break;
      }
    }
    for (const cell of kept.records()) {
      if (isBlank(cell ?? undefined)) continue;
      rows = Math.max(rows, cell!.row);
      columns = Math.max(columns, cell!.column);
    }
  }
  return { rows, columns };
}

/** The smallest area that holds all stored cells; nothing where there are none. */
export function boundsOf(blocks: Blocks): Range | undefined {
  let [top, left, bottom, right] = [lastRow + 1, Number.POSITIVE_INFINITY, 0, 0];
  const add = (row: number, first: number, last: number) => {
    top = Math.min(top, row);
    bottom = Math.max(bottom, row);
    left = Math.min(left, first);
    right = Math.max(right, last);
  };
  blocks.forEach((block, at) => {
    if (!block) return;
    const { starts, columns } = block.packed;
    for (let line = 0; line < blockRows; line++) {
      const [from, to] = [starts[line], starts[line + 1]];
      if (to > from) add((at << blockBits) + line + 1, columns[from], columns[to - 1]);
    }
    for (const cell of block.kept.records()) if (cell) add(cell.row, cell.column, cell.column);
  });
  return bottom > 0 ? { top, left, bottom, right } : undefined;
}

/** Calls back with the formats of its cells; those of neighbors that look alike come once. */
export function forEachFormat(blocks: Blocks, visit: (format: number) => void): void {
  let last = -1;
  const tell = (format: number) => {
    if (format !== last) visit((last = format));
  };
  for (const block of blocks) {
    if (!block) continue;
    const { packed, kept } = block;
    for (let line = 0; line < blockRows; line++) {
      for (let at = packed.starts[line]; at < packed.starts[line + 1]; at++) {
        if (kept.size === 0 || !kept.has((line << columnBits) + packed.columns[at] - 1))
          tell(packed.styles[at]);
      }
    }
    for (const place of kept.order) {
      const cell = kept.lookingAt(place);
      if (cell) tell(cell.styleIndex);
    }
  }
}

/** Calls back with the index of the shared text of each cell that has one, in no promised order. */
export function forEachSharedText(blocks: Blocks, visit: (index: number) => void): void {
  for (const block of blocks) {
    if (!block) continue;
    const { packed, kept } = block;
    for (let line = 0; line < blockRows; line++) {
      for (let at = packed.starts[line]; at < packed.starts[line + 1]; at++) {
        if (packed.kinds[at] !== PackedKind.text) continue;
        if (kept.size === 0 || !kept.has((line << columnBits) + packed.columns[at] - 1)) {
          visit(packed.numbers[at]);
        }
      }
    }
    for (const cell of kept.records()) if (cell?.sharedString !== undefined) visit(cell.sharedString);
  }
}
