// The blocks of a sheet in which the cells of some columns come from other rows, such as sorted ones. All cells are first
// laid out in one piece: asking the blocks for one row here and one there takes much longer.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { Block, blockBits, columnBits, placeOf } from './cell-block.ts';
import { KeptCells } from './kept-cells.ts';
import { blockRows, emptyBlock } from './packed-cells.ts';
import { PackedRows } from './packed-rows.ts';

export interface Rearrangement {
  /** Cells outside of these columns stay where they are. */
  readonly columns: Pick<Range, 'left' | 'right'>;
  /** The row from which another one takes its cells. */
  readonly source: (row: number) => number;
  /** What a record says in that row, with its last number if that stands beside it; nothing for one that stays behind. */
  readonly follow: (cell: Cell, row: number, result: number) => Cell | undefined;
}

type Blocks = readonly (Block | undefined)[];

export function* rearrangedBlocks(
  blocks: Blocks,
  owner: object,
  { columns: { left, right }, source, follow }: Rearrangement,
): Paced<(Block | undefined)[]> {
  const { starts, columns, kinds, numbers, styles, records } = new LaidOutCells(blocks);
  const packed = new PackedRows();
  const kept: Map<number, Cell>[] = [];
  const rows = starts.length - 1;
  const take = (index: number, row: number) => {
    if (kinds[index] !== recordKind) {
      packed.add(row, columns[index], kinds[index], numbers[index], styles[index]);
      return;
    }
    const moved = follow(records[styles[index]], row, numbers[index]);
    if (moved) (kept[(row - 1) >> blockBits] ??= new Map()).set(placeOf(row, moved.column), moved);
  };
  for (let row = 1; row <= rows; row++) {
    if (row % pauseEvery === 0) yield row / rows;
    const from = source(row);
    if (from === row) {
      for (let index = starts[row - 1]; index < starts[row]; index++) take(index, row);
      continue;
    }
    let own = starts[row - 1];
    for (; own < starts[row] && columns[own] < left; own++) take(own, row);
    for (let index = starts[from - 1]; index < starts[from]; index++) {
      if (columns[index] >= left && columns[index] <= right) take(index, row);
    }
    for (; own < starts[row]; own++) if (columns[own] > right) take(own, row);
  }
  const plain = packed.finish();
  return Array.from({ length: Math.max(plain.length, kept.length) }, (_, at) =>
    plain[at] || kept[at]
      ? new Block(owner, { packed: plain[at] ?? emptyBlock, kept: new KeptCells(kept[at]) })
      : undefined,
  );
}

/** Stands beside the kinds of packed cells: the style is the record's number, and the number its last result. */
const recordKind = 255;

/** All cells of a sheet in reading order. */
class LaidOutCells {
  /** Where each row's cells start; one entry more than there are rows. */
  readonly starts: Uint32Array;
  readonly columns: Uint16Array;
  readonly kinds: Uint8Array;
  readonly numbers: Float64Array;
  readonly styles: Uint32Array;
  readonly records: Cell[] = [];

  constructor(blocks: Blocks) {
    const most = blocks.reduce(
      (sum, block) => sum + (block ? block.packed.columns.length + block.kept.size : 0),
      0,
    );
    this.starts = new Uint32Array(blocks.length * blockRows + 1);
    this.columns = new Uint16Array(most);
    this.kinds = new Uint8Array(most);
    this.numbers = new Float64Array(most);
    this.styles = new Uint32Array(most);
    let count = 0;
    for (const [at, block] of blocks.entries()) {
      if (block) count = this.#add(block, at << blockBits, count);
      else this.starts.fill(count, (at << blockBits) + 1, ((at + 1) << blockBits) + 1);
    }
  }

  #add({ packed, kept }: Block, firstRow: number, before: number): number {
    const { starts, columns, kinds, numbers, styles } = packed;
    const order = kept.size > 0 ? kept.order : [];
    let count = before;
    let next = 0;
    const addRecord = (place: number) => {
      const record = kept.lookingAt(place);
      if (!record) return;
      this.columns[count] = record.column;
      this.kinds[count] = recordKind;
      this.numbers[count] = kept.resultAt(place);
      this.styles[count++] = this.records.push(record) - 1;
    };
    for (let line = 0; line < blockRows; line++) {
      for (let index = starts[line]; index < starts[line + 1]; index++) {
        const place = (line << columnBits) + columns[index] - 1;
        while (order[next] < place) addRecord(order[next++]);
        if (order[next] === place) continue;
        this.columns[count] = columns[index];
        this.kinds[count] = kinds[index];
        this.numbers[count] = numbers[index];
        this.styles[count++] = styles[index];
      }
      while (order[next] < (line + 1) << columnBits) addRecord(order[next++]);
      this.starts[firstRow + line + 1] = count;
    }
    return count;
  }
}
