// The numbers of older shapes. They come in blocks, each of which belongs to one drawing of the workbook.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Shapes are numbered in blocks of this size. */
export const shapeBlockSize = 1024;

/** The blocks of numbers that a drawing has, told from its text: some aren't well-formed. */
export const shapeBlocksIn = (text: string): readonly number[] =>
  [...text.matchAll(/<o:idmap\s[^<>]*?data="([\d,]+)"/g)].flatMap(([, data]) => data!.split(',').map(Number));

/** The blocks of numbers that the drawing has. */
export const blocksOf = (root: LosslessNode): readonly number[] =>
  (attribute(idmapOf(root), 'data') ?? '').split(',').map(Number).filter(Boolean);

const idmapOf = (root: LosslessNode) => first(first(root, 'shapelayout'), 'idmap');

/** The number of a shape; one with a name has that as its id, and its number beside it. */
export function shapeNumber(element: LosslessNode): string | undefined {
  const told =
    attributeEntries(element).find(([name]) => name.endsWith(':spid'))?.[1] ?? attribute(element, 'id');
  return /^_x0000_s(\d+)$/.exec(told ?? '')?.[1];
}

/** Gives new shapes of a drawing their numbers. */
export class ShapeNumbers {
  readonly #root: LosslessNode;
  readonly #freeBlock: () => number;
  #last: number;

  /** `freeBlock` gives the number of a block that no drawing has yet. */
  constructor(root: LosslessNode, freeBlock: () => number) {
    this.#root = root;
    this.#freeBlock = freeBlock;
    const used = walk(root, 'shape').map(shape => Number(shapeNumber(shape) ?? 0));
    const start = (blocksOf(root)[0] ?? 0) * shapeBlockSize;
    this.#last = used.reduce((most, number) => Math.max(most, number), start);
  }

  next(): number {
    this.#last++;
    const own = blocksOf(this.#root);
    const idmap = idmapOf(this.#root);
    if (idmap && !own.includes(Math.floor(this.#last / shapeBlockSize))) {
      const block = this.#freeBlock();
      setAttribute(idmap, 'data', [...own, block].join(','));
      this.#last = block * shapeBlockSize + 1;
    }
    return this.#last;
  }

  /** New numbers come behind those that something else on the sheet has. */
  pass(taken: readonly number[]): void {
    const own = new Set(blocksOf(this.#root));
    for (const number of taken)
      if (own.has(Math.floor(number / shapeBlockSize))) this.#last = Math.max(this.#last, number);
  }
}
