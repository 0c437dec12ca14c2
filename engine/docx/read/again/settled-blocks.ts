// The elements of the body that an edit can't have changed: the next read takes over what they gave without a look at each.
import { type ChangedItems, changedOrRenamed, replacedItems } from '#core/lists/changed-items.ts';
import { JoinedLists } from '#core/lists/joined-lists.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { Reading } from './kept-readings.ts';
import { noFlow } from './reading-trace.ts';

export interface BodyElements {
  readonly items: readonly XmlNode[];
  /** Their keys. */
  readonly names: readonly number[];
  /** What all of them are read by: of the body, the labels of notes and the names of bookmarks, for which many ask. */
  readonly asked: readonly unknown[];
}

interface LastBody extends BodyElements {
  readonly blocks: JoinedLists<WordBlock>;
  readonly restless: readonly number[];
}

const nothing: LastBody = { items: [], names: [], asked: [], blocks: new JoinedLists(), restless: [] };

/** The read of a new body or text: it begins with what the last one gave. */
class ReadingAgain {
  /** The places of elements that have to be looked at, in their order. */
  readonly restless: readonly number[];
  /** The names of those that aren't there any more. */
  readonly gone: readonly number[];
  readonly #last: JoinedLists<WordBlock>;
  readonly #lists: (readonly WordBlock[])[];
  readonly #still: number[] = [];
  #changed: ChangedItems;

  constructor(last: LastBody, now: BodyElements, changed: ChangedItems) {
    const { from, oldTo, to } = changed;
    const unread = Array.from({ length: to - from }, (): readonly WordBlock[] => []);
    this.#last = last.blocks;
    this.#lists = replacedItems(last.blocks.lists, from, oldTo, unread);
    this.#changed = changed;
    this.restless = restlessIn(last.restless, changed);
    const names = new Set(now.names.slice(from, to));
    this.gone = last.names.slice(from, oldTo).filter(name => !names.has(name));
  }

  /** Takes what an element gives now; one that isn't settled will be looked at by the next read, too. */
  give(at: number, blocks: readonly WordBlock[], isSettled: boolean): void {
    if (!isSettled) this.#still.push(at);
    if (this.#lists[at] === blocks) return;
    this.#lists[at] = blocks;
    const { from, oldTo, to } = this.#changed;
    const end = Math.max(to, at + 1);
    this.#changed = { from: Math.min(from, at), oldTo: oldTo + end - to, to: end };
  }

  get result(): Pick<LastBody, 'blocks' | 'restless'> {
    const { from, oldTo, to } = this.#changed;
    const blocks = this.#last.replaced(from, oldTo, this.#lists.slice(from, to));
    return { blocks, restless: this.#still };
  }
}

/** Shared by all versions whose blocks are read alike, as `Readings` are: it knows the one that was read last. */
export class SettledBlocks {
  #last = nothing;
  readonly #texts = new Map<string, SettledBlocks>();

  /** The same for a cell or text box that holds a whole text. */
  ofText(address: string): SettledBlocks {
    let text = this.#texts.get(address);
    if (!text) this.#texts.set(address, (text = new SettledBlocks()));
    return text;
  }

  start(body: BodyElements): ReadingAgain {
    const { items, asked } = this.#last;
    const isAskedAlike = asked.every((each, at) => each === body.asked[at]);
    const all = { from: 0, oldTo: items.length, to: body.items.length };
    return new ReadingAgain(this.#last, body, isAskedAlike ? changedOrRenamed(this.#last, body) : all);
  }

  /** Keeps what was read for the next time, and gives all blocks. */
  finish(body: BodyElements, { result }: ReadingAgain): JoinedLists<WordBlock> {
    this.#last = { ...body, ...result };
    return result.blocks;
  }
}

function restlessIn(restless: readonly number[], { from, oldTo, to }: ChangedItems): readonly number[] {
  return [
    ...restless.filter(at => at < from),
    ...Array.from({ length: to - from }, (_, at) => from + at),
    ...restless.filter(at => at >= oldTo).map(at => at + to - oldTo),
  ];
}

/** Whether an element that stays would give the same, whatever changes around it. */
export function isSettled(reading: Reading | undefined, element: XmlNode, around = ''): boolean {
  if (!reading || reading.node !== element || reading.before !== noFlow || reading.after !== noFlow)
    return false;
  const { context, images, textBoxes, diagnostics, lookUps, questions } = reading;
  const isAlone = [images, textBoxes, diagnostics, questions].every(list => list.length === 0);
  return (
    context === around && isAlone && lookUps.every(({ kind }) => kind === 'label' || kind === 'bookmark')
  );
}
