// The cells of 128 rows: packed ones, and records that take their place or stand beside them.
import { KeptCells } from './kept-cells.ts';
import { blockRows, emptyBlock, type PackedCells } from './packed-cells.ts';

/** By these many bits a row and a column are shifted to find its block, and its place within that. */
export const blockBits = 7;
export const columnBits = 14;

/** So many moves of a block's rows may wait for somebody to look at them. */
const mostWaiting = 32;

interface Content {
  readonly packed: PackedCells;
  readonly kept: KeptCells;
}

const unread = new KeptCells();

export class Block {
  readonly owner: object;
  #packed: PackedCells = emptyBlock;
  #kept = unread;
  #make: (() => Content) | undefined;
  #waiting = 0;

  constructor(owner: object, content: Content) {
    this.owner = owner;
    this.#fill(content);
  }

  /** A block that is put together out of others when somebody first looks at it. */
  static outOf(sources: readonly Block[], owner: object, make: () => Content): Block {
    const waiting = Math.max(...sources.map(block => block.#waiting)) + 1;
    if (waiting > mostWaiting) return new Block(owner, make());
    const block = new Block(owner, { packed: emptyBlock, kept: unread });
    block.#make = make;
    block.#waiting = waiting;
    return block;
  }

  get packed(): PackedCells {
    if (this.#make) this.#fill(this.#make());
    return this.#packed;
  }

  get kept(): KeptCells {
    if (this.#make) this.#fill(this.#make());
    return this.#kept;
  }

  /** Nobody looked at it yet: it takes no room of its own. */
  get isWaiting(): boolean {
    return this.#make !== undefined;
  }

  #fill({ packed, kept }: Content): void {
    this.#packed = packed;
    this.#kept = kept;
    this.#make = undefined;
    this.#waiting = 0;
  }
}

export function placeOf(row: number, column: number): number {
  return (((row - 1) & (blockRows - 1)) << columnBits) + column - 1;
}
