// Blocks of the body that were read by nothing but themselves, as nearly all are: the next read takes them over without a
// look at each.
import type { XmlNode } from '#core/xml/node.ts';
import { changedItems } from '#docx/equality/changed-items.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { Reading } from './kept-readings.ts';
import { noFlow } from './reading-trace.ts';

interface LastBody {
  readonly elements: readonly XmlNode[];
  readonly keys: readonly number[];
  /** What each element gave; nothing for one that has to be looked at. */
  readonly blocks: readonly (WordBlock | undefined)[];
}

/** Shared by all versions whose blocks are read alike, as `Readings` are: it knows the one that was read last. */
export class SettledBlocks {
  #last: LastBody = { elements: [], keys: [], blocks: [] };

  /** For the place of each element of a new body, the block that it gives still. */
  in(elements: readonly XmlNode[], keys: readonly number[]): (at: number) => WordBlock | undefined {
    const last = this.#last;
    const { from, oldTo, to } = changedItems(last.elements, elements);
    return at => {
      if (at >= from && at < to) return undefined;
      const old = at < from ? at : at + oldTo - to;
      return last.keys[old] === keys[at] ? last.blocks[old] : undefined;
    };
  }

  keep(last: LastBody): void {
    this.#last = last;
  }
}

/** The block of a reading that asked nothing and left nothing to others. */
export function settledBlock(reading: Reading | undefined, element: XmlNode): WordBlock | undefined {
  if (!reading || reading.node !== element || reading.before !== noFlow || reading.after !== noFlow)
    return undefined;
  const { context, images, textBoxes, diagnostics, lookUps, questions } = reading;
  const isAlone = [images, textBoxes, diagnostics, lookUps, questions].every(list => list.length === 0);
  const [block, ...others] = reading.value as readonly WordBlock[];
  return context === '' && isAlone && others.length === 0 ? block : undefined;
}
