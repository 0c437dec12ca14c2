// Keys that name the blocks of the main story for life, so that an edit before a block doesn't rename it.
// A key list stands for the element children of one container, in order: the body, and the content of each
// content control that the body reaches through content controls alone.
import { BODY, childAddress, contentOf, controlContent, type TreeShape } from './addresses.ts';

export interface BlockKeys {
  /** The keys of a container's element children, by the container's address (`body`, `body/7/sdtContent`). */
  readonly lists: ReadonlyMap<string, readonly number[]>;
  /** Cells that hold a whole text, by the addresses of their tables. The blocks of all other cells are numbered. */
  readonly cells: ReadonlyMap<string, readonly LongCell[]>;
  /** Above every key that this document or an earlier version of it has used. */
  readonly next: number;
}

/** The same record while its blocks keep their keys. */
export interface LongCell {
  readonly address: string;
  /** Those of its element children. */
  readonly keys: readonly number[];
}

/** The keys of a cell's blocks; nothing where they are numbered. */
export const keysOfCell = (
  cells: readonly LongCell[] | undefined,
  address: string,
): readonly number[] | undefined => cells?.find(each => each.address === address)?.keys;

/** The keys of a body that is read for the first time: each child's number is its key. */
export function firstBlockKeys<N>(shape: TreeShape<N>, body: N): BlockKeys {
  const lists = new Map<string, readonly number[]>();
  let next = 0;
  const visit = (container: N, address: string) => {
    const keys: number[] = [];
    shape.each(container, (element, index) => {
      keys.push(index);
      next = Math.max(next, index + 1);
      const content = contentOf(shape, element);
      if (content !== undefined) visit(content, controlContent(childAddress(address, index)));
    });
    lists.set(address, keys);
  };
  visit(body, BODY);
  return { lists, cells: new Map(), next };
}
