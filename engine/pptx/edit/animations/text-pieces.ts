// Effects that reach the letters or words of a text one after the other.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';

/** All at once, or each letter or word later than the one before it by a share of the effect's duration. */
export type TextPieces = 'all' | { readonly by: 'letter' | 'word'; readonly share: number };

/** What a share counts from: pieces of an effect without a duration, such as Appear, come as those of one of half a second. */
export const sharedDuration = (durationMs: number) => (takesTime(durationMs) ? durationMs : 500);

/** Files give effects that happen at once a millisecond. */
const takesTime = (durationMs: number) => durationMs > 1;

/** `time` is the time node of an effect, and `durationMs` how long it takes. */
export function setPieces(time: LosslessNode, pieces: TextPieces, durationMs: number): void {
  removeChildren(time, 'iterate');
  if (pieces === 'all') return;
  const between = takesTime(durationMs)
    ? create('p:tmPct', { val: Math.round(pieces.share * 100000) })
    : create('p:tmAbs', { val: Math.round(pieces.share * sharedDuration(durationMs)) });
  setChild(time, create('p:iterate', { type: pieces.by === 'word' ? 'wd' : 'lt' }, [between]));
}

/** Whether an effect reaches its text in just these pieces. */
export function comesIn(time: LosslessNode, pieces: TextPieces, durationMs: number): boolean {
  const like = create('p:cTn');
  setPieces(like, pieces, durationMs);
  const [own, asked] = [time, like].map(node => elements(node, 'iterate').map(serialize).join());
  return own === asked;
}

/** How much later than the first the last letter or word begins, in milliseconds. `durationMs` is that of each of them. */
export function piecesMs(slide: LosslessNode, time: LosslessNode, durationMs: number): number {
  const iterate = first(time, 'iterate');
  const type = attribute(iterate, 'type');
  if (!iterate || (type !== 'lt' && type !== 'wd')) return 0;
  const numberOf = (name: string) => Number(attribute(first(iterate, name), 'val')) || 0;
  const every = numberOf('tmAbs') || (numberOf('tmPct') / 100000) * durationMs;
  const text = textOf(slide, walk(time, 'spTgt')[0]);
  const count = type === 'wd' ? text.split(/\s+/).filter(Boolean).length : text.replace(/\s/g, '').length;
  return Math.max(0, count - 1) * every;
}

/** Of a shape, or of those of its paragraphs that the target names. */
function textOf(slide: LosslessNode, target: LosslessNode | undefined): string {
  const id = attribute(target, 'spid');
  const shape = walk(slide, 'sp').find(each => attribute(walk(each, 'cNvPr')[0], 'id') === id);
  const body = first(shape, 'txBody');
  const range = first(first(target, 'txEl'), 'pRg');
  const [from, to] = range ? ['st', 'end'].map(name => Number(attribute(range, name))) : [0, Infinity];
  return (body ? elements(body, 'p') : [])
    .slice(from, to! + 1)
    .map(paragraph => walk(paragraph, 't').map(textContent).join(''))
    .join(' ');
}
