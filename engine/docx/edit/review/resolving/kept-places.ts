// Where the caret and the ends of a selection stand while the changes around them are resolved: they stay at their words.
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { NodePosition, NodeSelection } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';

export class KeptPlaces {
  readonly #before: readonly NodePosition[];
  #now: readonly NodePosition[];

  /** Of the selection, in paragraphs that the edit has for writing by now. */
  constructor({ document, selection, current }: WordEdit) {
    const { anchor, focus, whole } = selection;
    // Who has selected all goes on doing so.
    this.#before = (whole ? [] : [anchor, focus]).flatMap(({ paragraph, offset }) => {
      const node = document.paragraph(paragraph)?.node;
      return node ? [{ paragraph: current(node), offset }] : [];
    });
    this.#now = this.#before;
  }

  /** Some of a paragraph's text is about to go. */
  lose(paragraph: LosslessNode, isGoing: (item: InlineItem) => boolean): void {
    if (!this.#now.some(place => place.paragraph === paragraph)) return;
    const gone = positioned(flattenInline(paragraph)).filter(isGoing);
    this.#move(paragraph, paragraph, offset =>
      gone.reduce((left, { start, end }) => left - Math.max(0, Math.min(end, offset) - start), offset),
    );
  }

  /** The text of two paragraphs stands in one now; that of the first has this length. */
  join(first: LosslessNode, second: LosslessNode, joined: LosslessNode, length: number): void {
    this.#move(first, joined, offset => offset);
    this.#move(second, joined, offset => offset + length);
  }

  #move(from: LosslessNode, to: LosslessNode, change: (offset: number) => number): void {
    this.#now = this.#now.map(place =>
      place.paragraph === from ? { paragraph: to, offset: change(place.offset) } : place,
    );
  }

  /** Nothing where they are as they were, or their paragraphs went with a row. */
  selection(holder: LosslessNode): NodeSelection | undefined {
    const [anchor, focus] = this.#now;
    const isSame = this.#now.every(({ paragraph, offset }, at) => {
      const before = this.#before[at]!;
      return before.paragraph === paragraph && before.offset === offset;
    });
    if (!anchor || !focus || isSame) return undefined;
    const left = new Set(walk(holder, 'p'));
    return left.has(anchor.paragraph) && left.has(focus.paragraph) ? { anchor, focus } : undefined;
  }
}
