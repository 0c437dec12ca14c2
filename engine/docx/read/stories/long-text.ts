// Cells and text boxes that hold a whole text: their blocks are kept one by one, as those of the body, so that a letter
// reads its own paragraph and not all the others.
import type { XmlNode } from '#core/xml/node.ts';
import { childAddress } from '#docx/model/addresses.ts';
import type { WordBlock } from '#docx/model/document.ts';
import { elementsOf } from '#docx/read/again/block-alignment.ts';
import { numbersIn } from '#docx/read/again/long-cells.ts';
import { noFlow } from '#docx/read/again/reading-trace.ts';
import { isSettled } from '#docx/read/again/settled-blocks.ts';
import { readBlock } from '#docx/read/blocks.ts';
import { relabelled } from '#docx/read/numbering/relabel.ts';
import type { BlockContext, BodyReading, ReaderState } from '#docx/read/reader-state.ts';

interface LongText {
  readonly element: XmlNode;
  readonly address: string;
  /** What the blocks are read by beside their own markup. */
  readonly around: string;
  /** What they are named by, unless they are numbered. */
  readonly names?: readonly number[] | undefined;
}

export function* readLongText(
  state: ReaderState,
  { kept, settled }: BodyReading,
  { element: container, address, around, names = numbersIn(container) }: LongText,
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const items = elementsOf(container);
  const elements = { items, names, asked: [around] };
  const own = settled.ofText(address);
  const again = own.start(elements);
  const { restless } = again;
  for (const name of again.gone) kept.forget(childAddress(address, name));
  let next = 0;
  for (let at = 0; ; at++) {
    while (restless[next]! < at) next++;
    if (state.flow === noFlow) at = restless[next] ?? items.length;
    const element = items[at];
    if (!element) break;
    const block = childAddress(address, names[at]!);
    let read = kept.taken<readonly WordBlock[]>(block, element, around, relabelled);
    if (!read) {
      state.beginFields(block);
      read = yield* kept.readAnew(block, element, around, () => readBlock(state, element, block, context));
    }
    // What holds the text has to know what is asked in it: only blocks that ask for nothing are passed over.
    const reading = kept.readings.get(block);
    again.give(at, read, isSettled(reading, element, around) && reading!.lookUps.length === 0);
  }
  // What stands behind it numbers its fields alike, whatever was read here.
  state.beginFields(`${address}/end`);
  return own.finish(elements, again).joined;
}
