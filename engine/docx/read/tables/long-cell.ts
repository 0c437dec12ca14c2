// Cells that hold a whole text: their blocks are kept one by one, as those of the body, so that a letter reads its own
// paragraph and not all the others.
import type { XmlNode } from '#core/xml/node.ts';
import { childAddress, numberedChildren, parsedTree } from '#docx/model/addresses.ts';
import type { WordBlock } from '#docx/model/document.ts';
import { elementsOf } from '#docx/read/again/block-alignment.ts';
import { noFlow } from '#docx/read/again/reading-trace.ts';
import { isSettled } from '#docx/read/again/settled-blocks.ts';
import { readBlock } from '#docx/read/blocks.ts';
import { relabelled } from '#docx/read/numbering/relabel.ts';
import type { BlockContext, BodyReading, ReaderState } from '#docx/read/reader-state.ts';

/** Shorter cells are read as a whole. */
const fewest = 32;

export const isLongCell = ({ children }: XmlNode): boolean => children.length >= fewest;

/** `around` says what the blocks are read by beside their own markup. */
export function* readLongCell(
  state: ReaderState,
  { kept, settled }: BodyReading,
  {
    element: cell,
    address,
    around,
  }: { readonly element: XmlNode; readonly address: string; readonly around: string },
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const items = elementsOf(cell);
  const elements = { items, names: namesIn(cell, items), asked: [around] };
  const own = settled.ofCell(address);
  const { lists, restless } = own.start(elements);
  const still: number[] = [];
  let next = 0;
  for (let at = 0; ; at++) {
    while (restless[next]! < at) next++;
    if (state.flow === noFlow) at = restless[next] ?? items.length;
    const element = items[at];
    if (!element) break;
    const block = childAddress(address, elements.names[at]!);
    let read = kept.taken<readonly WordBlock[]>(block, element, around, relabelled);
    if (!read) {
      state.beginFields(block);
      read = yield* kept.readAnew(block, element, around, () => readBlock(state, element, block, context));
    }
    lists[at] = read;
    // The table has to know what its cells ask for: only blocks that ask for nothing are passed over.
    const reading = kept.readings.get(block);
    if (!isSettled(reading, element, around) || reading!.lookUps.length > 0) still.push(at);
  }
  // The cells behind it number their fields alike, whatever was read here.
  state.beginFields(`${address}/end`);
  return own.finish(elements, lists, still).joined;
}

let places: readonly number[] = [];

/** The numbers of a cell's elements: mostly no blanks stand between them, and cells of one length share a list. */
function namesIn(cell: XmlNode, items: readonly XmlNode[]): readonly number[] {
  if (items !== cell.children) return numberedChildren(parsedTree, cell).map(({ index }) => index);
  if (places.length !== items.length) places = items.map((_, at) => at);
  return places;
}
