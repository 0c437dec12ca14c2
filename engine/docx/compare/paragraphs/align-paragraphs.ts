// Which paragraphs of two versions correspond, which are new, and which are gone.
import { lcs, type Pair } from './lcs.ts';

/** What is compared of a paragraph: marks that tell its kind, and its text. */
export type ParagraphKey = string;

/** A table: its cells are compared with those of tables alone. */
export const CELL = '\uFDD0' as const;
/** It can't be edited in place, only come or go as a whole. */
export const LOCKED = '\uFDD1' as const;
/** A section ends with it. */
export const SECTION = '\uFDD2' as const;
/** A content control around whole paragraphs. */
export const CONTROL = '\uFDD3' as const;

export type KeyMark = typeof CELL | typeof LOCKED | typeof SECTION | typeof CONTROL;

export const paragraphKey = (text: string, ...marks: readonly KeyMark[]): ParagraphKey =>
  marks.join('') + text;

function marked(key: ParagraphKey, mark: KeyMark): boolean {
  for (let at = 0; key[at]! >= CELL && key[at]! <= CONTROL; at++) if (key[at] === mark) return true;
  return false;
}

export type AlignmentStep =
  | { readonly kind: 'insert'; readonly b: number }
  | { readonly kind: 'delete'; readonly a: number }
  | { readonly kind: 'pair'; readonly a: number; readonly b: number };

/** Paragraphs that are less alike than this have nothing to do with each other. */
export const PAIRED = 0.4;
const MOST_PAIRED = 40_000;

type Words = readonly string[];
const wordsOf = (key: ParagraphKey): Words => key.toLocaleLowerCase().match(/[\p{L}\p{N}_]+/gu) ?? [];

/** From 0 to 1: how many words two paragraphs share. */
export const similarity = (a: ParagraphKey, b: ParagraphKey): number =>
  wordSimilarity(wordsOf(a), wordsOf(b));

function wordSimilarity(a: Words, b: Words): number {
  if (a.length === 0 || b.length === 0) return a.length === b.length ? 1 : 0;
  const left = new Map<string, number>();
  for (const word of a) left.set(word, (left.get(word) ?? 0) + 1);
  let common = 0;
  for (const word of b) {
    const count = left.get(word) ?? 0;
    if (count > 0) common++;
    left.set(word, count - 1);
  }
  const share = (2 * common) / (a.length + b.length);
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  // A clause cut down to its number, a sentence added to a short one.
  const isEnd =
    short.length > 1 &&
    (short.every((word, at) => word === long[at]) ||
      short.every((word, at) => word === long[long.length - short.length + at]));
  return isEnd ? Math.max(share, PAIRED) : share;
}

/** The most alike paragraphs of two stretches without equal ones, in order. */
export function pairGap(a: readonly ParagraphKey[], b: readonly ParagraphKey[]): Pair[] {
  if (a.length * b.length > MOST_PAIRED)
    return Array.from({ length: Math.min(a.length, b.length) }, (_, at): Pair => [at, at]).filter(([i, j]) =>
      mayPair(a[i]!, b[j]!),
    );
  const [wordsA, wordsB] = [a.map(wordsOf), b.map(wordsOf)];
  const score = (i: number, j: number) => {
    if (!mayPair(a[i]!, b[j]!)) return Number.NEGATIVE_INFINITY;
    const alike = wordSimilarity(wordsA[i]!, wordsB[j]!);
    return alike < PAIRED ? Number.NEGATIVE_INFINITY : alike;
  };
  const width = b.length + 1;
  const scores = new Float64Array(a.length * width);
  const best = new Float64Array((a.length + 1) * width);
  for (let i = a.length - 1; i >= 0; i--)
    for (let j = b.length - 1; j >= 0; j--) {
      const at = i * width + j;
      scores[at] = score(i, j);
      best[at] = Math.max(best[at + width]!, best[at + 1]!, scores[at]! + best[at + width + 1]!);
    }
  const pairs: Pair[] = [];
  for (let [i, j] = [0, 0]; i < a.length && j < b.length; ) {
    const at = i * width + j;
    const isPair = Number.isFinite(scores[at]) && best[at] === scores[at]! + best[at + width + 1]!;
    if (isPair) pairs.push([i++, j++]);
    else if (best[at] === best[at + width]) i++;
    else j++;
  }
  return pairs;
}

const mayPair = (a: ParagraphKey, b: ParagraphKey) =>
  !marked(a, LOCKED) &&
  !marked(b, LOCKED) &&
  [CELL, SECTION, CONTROL].every(mark => marked(a, mark) === marked(b, mark));

const weight = (key: ParagraphKey) =>
  marked(key, LOCKED) || marked(key, SECTION) ? 3 : marked(key, CELL) ? 2 : 1;

/** Leads from the first paragraphs to the last ones; new paragraphs come before those that went in their place. */
export function alignParagraphs(a: readonly ParagraphKey[], b: readonly ParagraphKey[]): AlignmentStep[] {
  const steps: AlignmentStep[] = [];
  let [i, j] = [0, 0];
  const walkTo = (toA: number, toB: number) => {
    while (j < toB) steps.push({ kind: 'insert', b: j++ });
    while (i < toA) steps.push({ kind: 'delete', a: i++ });
  };
  const pair = (a: number, b: number) => {
    walkTo(a, b);
    steps.push({ kind: 'pair', a: i++, b: j++ });
  };
  for (const [nextA, nextB] of [...anchors(a, b), [a.length, b.length] as const]) {
    const [fromA, fromB] = [i, j];
    for (const [inA, inB] of pairGap(a.slice(fromA, nextA), b.slice(fromB, nextB)))
      pair(inA + fromA, inB + fromB);
    if (nextA < a.length) pair(nextA, nextB);
    else walkTo(nextA, nextB);
  }
  return steps;
}

/** The same steps, where a paragraph that alone stands in the place of another one is that one, however little they share. */
export function pairedInPlace(
  steps: readonly AlignmentStep[],
  a: readonly ParagraphKey[],
  b: readonly ParagraphKey[],
): readonly AlignmentStep[] {
  const isPaired = (step: AlignmentStep | undefined) => !step || step.kind === 'pair';
  return steps.flatMap((step, at): readonly AlignmentStep[] => {
    const [before, next] = [steps[at - 1], steps[at + 1]];
    if (step.kind === 'insert' && next?.kind === 'delete' && isPaired(before) && isPaired(steps[at + 2]))
      return mayPair(a[next.a]!, b[step.b]!) ? [{ kind: 'pair', a: next.a, b: step.b }] : [step];
    const isDone =
      step.kind === 'delete' && before?.kind === 'insert' && isPaired(steps[at - 2]) && isPaired(next);
    return isDone && mayPair(a[step.a]!, b[before.b]!) ? [] : [step];
  });
}

/** Equal paragraphs. With as many sections on both sides, none is taken for one of another section. */
function anchors(a: readonly ParagraphKey[], b: readonly ParagraphKey[]): Pair[] {
  const ends = (keys: readonly ParagraphKey[]) =>
    keys.flatMap((key, at) => (marked(key, SECTION) ? [at] : []));
  const [endsA, endsB] = [ends(a), ends(b)];
  if (endsA.length === 0 || endsA.length !== endsB.length) return lcs(a, b, weight);
  const pairs: Pair[] = [];
  let [i, j] = [0, 0];
  for (const [at, endA] of [...endsA, a.length].entries()) {
    const endB = [...endsB, b.length][at]!;
    const [fromA, fromB] = [i, j];
    const inside = lcs(a.slice(fromA, endA), b.slice(fromB, endB), weight);
    pairs.push(...inside.map(([x, y]): Pair => [x + fromA, y + fromB]));
    if (endA < a.length) pairs.push([endA, endB]);
    [i, j] = [endA + 1, endB + 1];
  }
  return pairs;
}
