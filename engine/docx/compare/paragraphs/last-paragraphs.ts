// The last paragraph of a text or cell always stays: what comes or goes there does so before it.
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { EndChange } from '#docx/compare/changes.ts';
import type { AlignmentStep } from './align-paragraphs.ts';

export const isParagraph = (block: LosslessNode | undefined) =>
  block !== undefined && hasLocalName(block, 'p');

/** The last paragraph of a container can neither come nor go: where one came and another went, it changes. */
export function withLastPaired(
  steps: readonly AlignmentStep[],
  a: readonly LosslessNode[],
  b: readonly LosslessNode[],
): readonly AlignmentStep[] {
  const [lastA, lastB] = [a.length - 1, b.length - 1];
  const isGone = steps.some(step => step.kind === 'delete' && step.a === lastA);
  const isNew = steps.some(step => step.kind === 'insert' && step.b === lastB);
  if (!isGone || !isNew || !isParagraph(a[lastA]) || !isParagraph(b[lastB])) return steps;
  const others = steps.filter(
    step => !(step.kind === 'delete' && step.a === lastA) && !(step.kind === 'insert' && step.b === lastB),
  );
  return [...others, { kind: 'pair', a: lastA, b: lastB }];
}

/** Where paragraphs come or go at the end of a container, the end of the one before them does so in place of the last. */
export function endsOf(
  steps: readonly AlignmentStep[],
  a: readonly LosslessNode[],
  b: readonly LosslessNode[],
): readonly EndChange[] {
  const ends = steps.map(
    (step): EndChange => (step.kind === 'pair' ? 'kept' : step.kind === 'insert' ? 'inserted' : 'deleted'),
  );
  const last = steps.at(-1);
  const before = steps.findLastIndex(step => step.kind === 'pair');
  if (!last || last.kind === 'pair' || before < 0) return ends;
  const lastOwn = steps.findLast(step => step.kind !== 'insert');
  // What somebody else put in behind it stays the last.
  if (lastOwn && lastOwn.a < a.length - 1) return ends;
  const blockOf = (step: AlignmentStep) => (step.kind === 'insert' ? b[step.b] : a[step.a]);
  if (!steps.slice(before).every(step => isParagraph(blockOf(step)))) return ends;
  ends[before] = ends.at(-1)!;
  ends[ends.length - 1] = 'kept';
  return ends;
}
