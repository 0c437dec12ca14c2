// A paragraph that holds changes of its own, as a copy of the document is compared with it.
import type { LosslessNode } from '#core/lossless/node.ts';
import { PAIRED, similarity } from '#docx/compare/paragraphs/align-paragraphs.ts';
import {
  type ComparedParagraph,
  recordKeys,
  type TextView,
} from '#docx/compare/paragraphs/compared-paragraph.ts';
import { shareControl } from '#docx/compare/paragraphs/same-controls.ts';
import {
  countingEdits,
  type TextEdit,
  type TextOptions,
  textEdits,
} from '#docx/compare/paragraphs/text-edits.ts';
import type { ComparedSide } from '#docx/compare/side.ts';
import { oneAfterOther } from './one-after-other.ts';

export interface CombinedView {
  readonly view: TextView;
  /** Changes that both copies have: they count also in the text as it was before the others. */
  readonly accepted?: ReadonlySet<string>;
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
  const recorded = recordedView(original, paragraph, revised, copied, options);
  if (recorded) return recorded;
  const asFinal = finalView(original, paragraph, revised, copied, options);
  const continued = continuedView(original, paragraph, revised, copied, options);
  if (continued && cost(continued.edits) < cost(asFinal.edits)) return continued;
  const final = asFinal.compared;
  const base = original.read(paragraph, 'base');
  const copy = revised.compared(copied).text;
  if (base.text === final.text || !isAlike(base.text, copy)) return asFinal;
  const own = textEdits(base.text, final.text, options);
  const edits = textEdits(base.text, copy, options).filter(edit => !isAmong(own, edit));
  return cost(edits) < cost(asFinal.edits) ? { view: 'base', compared: base, edits } : asFinal;
}

/** The paragraph as it reads with its changes, which the copy is known to have, too. */
export function finalView(
  original: ComparedSide,
  paragraph: LosslessNode,
  revised: ComparedSide,
  copied: LosslessNode,
  options: TextOptions,
): CombinedView {
  const compared = original.compared(paragraph);
  const { text } = compared;
  const copy = revised.compared(copied).text;
  const edits = textEdits(text, copy, options);
  if (isAlike(text, copy)) return { view: 'final', compared, edits };
  const replaced = shareControl(paragraph, copied) ? joined(edits, copy) : [replacedWhole(text, copy)];
  return { view: 'final', compared, edits: replaced };
}

/** The label of a form's field stays; what was filled in is one text. */
function joined(edits: readonly TextEdit[], to: string): readonly TextEdit[] {
  const [first, last] = [edits[0], edits.at(-1)];
  return first && last
    ? [{ ...last, start: first.start, at: first.at, insert: to.slice(first.at, last.atEnd) }]
    : [];
}

/** Single words that two texts share by chance would only make it hard to read either. */
const isAlike = (one: string, other: string): boolean => similarity(one, other) >= PAIRED;

/** Where everything that the copy changed is tracked there, its changes say to the letter what was done. */
function recordedView(
  original: ComparedSide,
  paragraph: LosslessNode,
  revised: ComparedSide,
  copied: LosslessNode,
  options: TextOptions,
): CombinedView | undefined {
  const [final, copy] = [original.compared(paragraph), revised.compared(copied)];
  const [own, theirs] = [recordKeys(final), recordKeys(copy)];
  if (own.size === 0 && theirs.size === 0) return undefined;
  const before = revised.read(copied, 'base', own);
  const edits = countingEdits(before.text, recordedEdits(before, copy), options);
  if (before.text === final.text) return { view: 'final', compared: final, edits };
  // Whoever goes on with the changes of a colleague works on what that one had written by then.
  const base = original.read(paragraph, 'base', theirs);
  if (before.text !== base.text) return undefined;
  // Two people may delete the same text, each for himself; what both put in comes only once, with what it replaced.
  const mine = recordedEdits(base, final).filter(({ insert }) => insert !== '');
  return {
    view: 'base',
    accepted: theirs,
    compared: base,
    edits: edits.filter(edit => !isAmong(mine, edit)),
  };
}

/**
 * Both copies go on with the same changes, and somebody wrote on in an own one, which leaves no record: what either copy
 * has more of the text that they knew stays.
 */
function continuedView(
  original: ComparedSide,
  paragraph: LosslessNode,
  revised: ComparedSide,
  copied: LosslessNode,
  options: TextOptions,
): CombinedView | undefined {
  const copy = revised.compared(copied);
  const [own, accepted] = [recordKeys(original.compared(paragraph)), recordKeys(copy)];
  if (own.isDisjointFrom(accepted)) return undefined;
  const compared = original.read(paragraph, 'base', accepted);
  const before = revised.read(copied, 'base', own);
  const unrecorded = textEdits(compared.text, before.text, options);
  const edits = oneAfterOther(unrecorded, recordedEdits(before, copy));
  return edits && { view: 'base', accepted, compared, edits };
}

/** What a paragraph's tracked changes make of its text. */
export function recordedEdits(before: ComparedParagraph, after: ComparedParagraph): readonly TextEdit[] {
  const edits: TextEdit[] = [];
  for (const [index, { text: old, from: start, to: end }] of before.items.entries()) {
    const { text, from: at, to: atEnd } = after.items[index]!;
    if (old === text) continue;
    const last = edits.at(-1);
    if (last?.end === start && last.atEnd === at)
      edits[edits.length - 1] = { ...last, end, atEnd, insert: last.insert + text };
    else edits.push({ start, end, insert: text, at, atEnd });
  }
  return edits;
}

const isAmong = (edits: readonly TextEdit[], { start, end, insert }: TextEdit): boolean =>
  edits.some(each => each.start === start && each.end === end && each.insert === insert);
