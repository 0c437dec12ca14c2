// The blocks of a sheet after rows were inserted or deleted: packed cells are copied in one piece, row by row as they were.
import { cellAddress, lastRow } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { Block, blockBits, columnBits } from './cell-block.ts';
import { firstAtLeast, KeptCells } from './kept-cells.ts';
import { blockRows, joinedCells, type PackedLines } from './packed-cells.ts';

interface RowShift {
  /** The row before which `count` new ones come, or from which on as many go where it is below 0. */
  readonly at: number;
  readonly count: number;
  readonly owner: object;
  readonly follow: (moved: Cell) => Cell;
}

/** Lines of a block, from `from` to before `to`, that stand `by` rows from where they were. */
interface Lines {
  readonly block: Block;
  readonly firstRow: number;
  readonly from: number;
  readonly to: number;
  readonly by: number;
}

export function blocksWithShiftedRows(
  blocks: readonly (Block | undefined)[],
  shift: RowShift,
): (Block | undefined)[] {
  const { at, count } = shift;
  const untouched = (at - 1) >> blockBits;
  const end = Math.min(
    blocks.length + Math.max((count + blockRows - 1) >> blockBits, 0),
    lastRow >> blockBits,
  );
  const next: (Block | undefined)[] = [];
  for (let place = 0; place < end; place++) {
    if (place < untouched) {
      next.push(followed(blocks[place], shift));
      continue;
    }
    const first = (place << blockBits) + 1;
    const last = first + blockRows - 1;
    next.push(
      joined(first, shift, [
        ...linesOf(blocks, first, Math.min(last, at - 1), 0),
        ...linesOf(blocks, Math.max(first, count > 0 ? at + count : at) - count, last - count, count),
      ]),
    );
  }
  return next;
}

/** A block whose rows stay, with records that say the same after the shift; the block itself when all do. */
function followed(block: Block | undefined, { owner, follow }: RowShift): Block | undefined {
  if (!block) return undefined;
  let kept: KeptCells | undefined;
  for (const [place, cell] of block.kept.entries()) {
    const next = cell && follow(cell);
    if (next === cell) continue;
    kept ??= block.kept.copy();
    kept.set(place, next);
  }
  return kept ? new Block(owner, { packed: block.packed, kept }) : block;
}

/** The stretches of blocks in which the rows from `from` to `to` stand. */
function* linesOf(
  blocks: readonly (Block | undefined)[],
  from: number,
  to: number,
  by: number,
): Generator<Lines> {
  for (let row = from; row <= to; ) {
    const place = (row - 1) >> blockBits;
    const firstRow = (place << blockBits) + 1;
    const end = Math.min(to + 1, firstRow + blockRows);
    const block = blocks[place];
    if (block) yield { block, firstRow, from: row - firstRow, to: end - firstRow, by };
    row = end;
  }
}

function joined(firstRow: number, shift: RowShift, parts: readonly Lines[]): Block | undefined {
  if (parts.length === 0) return undefined;
  const sources = parts.map(({ block }) => block);
  return Block.outOf(sources, shift.owner, () => joinedContent(firstRow, shift.follow, parts));
}

function joinedContent(firstRow: number, follow: RowShift['follow'], parts: readonly Lines[]) {
  const packed: PackedLines[] = [];
  const kept = new Map<number, Cell | null>();
  const order: number[] = [];
  for (const { block, firstRow: before, from, to, by } of parts) {
    const line = before + from + by - firstRow;
    packed.push({ cells: block.packed, from, to, at: line });
    if (block.kept.size === 0) continue;
    const places = block.kept.order;
    const distance = (line - from) << columnBits;
    for (let index = firstAtLeast(places, from << columnBits); places[index] < to << columnBits; index++) {
      const cell = block.kept.get(places[index])!;
      const place = places[index] + distance;
      order.push(place);
      kept.set(place, cell && follow(by === 0 ? cell : movedBy(cell, by)));
    }
  }
  return { packed: joinedCells(packed), kept: new KeptCells(kept, order) };
}

function movedBy(cell: Cell, rows: number): Cell {
  const row = cell.row + rows;
  return { ...cell, address: cellAddress(row, cell.column), row };
}
