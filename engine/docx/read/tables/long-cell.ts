// Cells that hold a whole text: their blocks are kept one by one, as those of the body, so that a letter reads its own
// paragraph and not all the others.
import type { XmlNode } from '#core/xml/node.ts';
import { childAddress, numberedChildren, parsedTree } from '#docx/model/addresses.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { KeptReadings } from '#docx/read/again/kept-readings.ts';
import { readBlock } from '#docx/read/blocks.ts';
import { relabelled } from '#docx/read/numbering/relabel.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';

/** Shorter cells are read as a whole. */
const fewest = 32;

export const isLongCell = ({ children }: XmlNode): boolean => children.length >= fewest;

/** `around` says what the blocks are read by beside their own markup. */
export function* readLongCell(
  state: ReaderState,
  kept: KeptReadings,
  {
    element: cell,
    address,
    around,
  }: { readonly element: XmlNode; readonly address: string; readonly around: string },
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const blocks: WordBlock[] = [];
  for (const { element, index } of numberedChildren(parsedTree, cell)) {
    const own = childAddress(address, index);
    let read = kept.taken<readonly WordBlock[]>(own, element, around, relabelled);
    if (!read) {
      state.beginFields(own);
      read = yield* kept.readAnew(own, element, around, () => readBlock(state, element, own, context));
    }
    for (const block of read) blocks.push(block);
  }
  // The cells behind it number their fields alike, whatever was read here.
  state.beginFields(`${address}/end`);
  return blocks;
}
