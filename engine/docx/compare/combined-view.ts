// A paragraph that holds changes of its own, as a copy of the document is compared with it.
import { attribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import { PAIRED, similarity } from './align-paragraphs.ts';
import type { ComparedParagraph, TextView } from './compared-paragraph.ts';
import type { ComparedSide } from './side.ts';
import { type TextEdit, type TextOptions, textEdits } from './text-edits.ts';

export interface CombinedView {
  readonly view: TextView;
  readonly compared: ComparedParagraph;
  /** What leads to the copy, without what the paragraph changes in the same way. */
  readonly edits: readonly TextEdit[];
}

const replacedWhole = (from: string, to: string): TextEdit => ({
  start: 0,
  end: from.length,
  insert: to,
  at: 0,
  atEnd: to.length,
});

/** How much text comes and goes. */
const cost = (edits: readonly TextEdit[]): number =>
  edits.reduce((sum, { start, end, at, atEnd }) => sum + end - start + atEnd - at, 0);

/**
 * Somebody who reviewed the text as it was has seen nothing of its changes: they stay beside those of the copy. One who
 * worked on the changed text has them, too: then what differs from it counts.
 */
export function combinedView(
  original: ComparedSide,
  paragraph: LosslessNode,
  revised: ComparedSide,
  copied: LosslessNode,
  options: TextOptions,
): CombinedView {
  const final = original.compared(paragraph);
  const base = original.read(paragraph, 'base');
  const reviewed = revised.compared(copied);
  const copy = reviewed.text;
  // Single words that two texts share by chance would only make it hard to read either.
  const isAlike = (text: string) => similarity(text, copy) >= PAIRED;
  const editsFrom = (text: string) =>
    isAlike(text) ? textEdits(text, copy, options) : [replacedWhole(text, copy)];
  if (isBesideOther(final, reviewed) && base.text === revised.read(copied, 'base').text) {
    const inserted = textEdits(base.text, final.text, options).filter(({ insert }) => insert !== '');
    const edits = editsFrom(base.text).map(edit => (isAmong(inserted, edit) ? withoutText(edit) : edit));
    return { view: 'base', compared: base, edits };
  }
  const fromFinal = editsFrom(final.text);
  const asFinal: CombinedView = { view: 'final', compared: final, edits: fromFinal };
  if (base.text === final.text || !isAlike(base.text)) return asFinal;
  const own = textEdits(base.text, final.text, options);
  const edits = textEdits(base.text, copy, options).filter(edit => !isAmong(own, edit));
  return cost(edits) < cost(fromFinal) ? { view: 'base', compared: base, edits } : asFinal;
}

const isAmong = (edits: readonly TextEdit[], { start, end, insert }: TextEdit): boolean =>
  edits.some(each => each.start === start && each.end === end && each.insert === insert);

/** Two people may delete the same text, each for himself, but it comes in only once. */
const withoutText = (edit: TextEdit): TextEdit => ({ ...edit, insert: '', atEnd: edit.at });

/** Whether two people changed the paragraph, and neither had the other's changes. */
function isBesideOther(one: ComparedParagraph, other: ComparedParagraph): boolean {
  const [own, theirs] = [changesIn(one), changesIn(other)];
  return own.size > 0 && theirs.size > 0 && own.isDisjointFrom(theirs);
}

const changesIn = ({ items }: ComparedParagraph): ReadonlySet<string> =>
  new Set(
    items
      .flatMap(({ item }) => item.wrappers.filter(isRecord))
      .map(each => [localName(each), attribute(each, 'author'), attribute(each, 'date')].join(' ')),
  );
