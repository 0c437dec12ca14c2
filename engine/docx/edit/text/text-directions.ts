// Text of scripts that are written from right to left stands in runs that say so: other programs place the blanks,
// figures and signs between its letters by them, and choose its font.

import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { goesOnToTheLeft, hasRightToLeft } from '#painting/text/bidi.ts';

const letters = /\p{L}[\p{L}\p{M}]*/gu;

/** The text, cut where its direction changes. What isn't a letter goes with those before it, at first with `begun`. */
export function partsByDirection(text: string, begun: boolean): readonly string[] {
  if (!begun && !hasRightToLeft(text)) return [text];
  const parts: string[] = [];
  let [from, before] = [0, begun];
  for (const { 0: word, index } of text.matchAll(letters)) {
    const toLeft = goesOnToTheLeft(word, before);
    if (toLeft === before) continue;
    if (index > from) parts.push(text.slice(from, index));
    [from, before] = [index, toLeft];
  }
  return [...parts, text.slice(from)];
}

export const isRightToLeftRun = (run: LosslessNode | undefined): boolean =>
  first(first(run, 'rPr'), 'rtl') !== undefined;

/** Says in which direction a run's letters are written; one without letters stays as it is. */
export function directRun(run: LosslessNode, text: string, prefix: string): void {
  const was = isRightToLeftRun(run);
  const is = goesOnToTheLeft(text, was);
  if (is === was) return;
  const properties = ensure(run, `${prefix}:rPr`);
  setProperty(properties, `${prefix}:rtl`, is ? {} : null);
  if (properties.children.length === 0) run.children.splice(run.children.indexOf(properties), 1);
}
