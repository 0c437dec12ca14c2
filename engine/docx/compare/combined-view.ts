// A paragraph that holds changes of its own, as a copy of the document is compared with it.
import type { LosslessNode } from '#core/lossless/node.ts';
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
  copy: string,
  options: TextOptions,
): CombinedView {
  const final = original.compared(paragraph);
  const base = original.read(paragraph, 'base');
  // Single words that two texts share by chance would only make it hard to read either.
  const isAlike = (text: string) => similarity(text, copy) >= PAIRED;
  const fromFinal = isAlike(final.text)
    ? textEdits(final.text, copy, options)
    : [replacedWhole(final.text, copy)];
  const asFinal: CombinedView = { view: 'final', compared: final, edits: fromFinal };
  if (base.text === final.text || !isAlike(base.text)) return asFinal;
  const own = textEdits(base.text, final.text, options);
  const isRepeated = (edit: TextEdit) =>
    own.some(({ start, end, insert }) => start === edit.start && end === edit.end && insert === edit.insert);
  const edits = textEdits(base.text, copy, options).filter(edit => !isRepeated(edit));
  return cost(edits) < cost(fromFinal) ? { view: 'base', compared: base, edits } : asFinal;
}
