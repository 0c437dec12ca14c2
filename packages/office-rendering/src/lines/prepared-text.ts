// A paragraph's runs cut into what line breaking moves as a whole, each measured once.

import { embeddingLevels, hasRightToLeft } from '#painting/text/bidi.ts';
import { breaksBetweenRuns, type Word, wordsOf } from '#painting/text/break-opportunities.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { TextRun } from './text-line.ts';

/** A word, a stretch of blanks, a tab, a line break or an object. */
export interface Atom<R extends TextRun = TextRun> {
  readonly run: R;
  /** Where it begins in its run's text. */
  readonly start: number;
  readonly text: string;
  readonly kind: Word['kind'] | 'object';
  readonly width: number;
  /** A line may end behind it. */
  readonly breaksAfter: boolean;
  /** Its embedding level where the paragraph has text of both directions; odd levels run from right to left. */
  readonly level?: number;
}

/** Measured text can be broken at any widths, as often as is needed. */
export interface PreparedText<R extends TextRun = TextRun> {
  readonly atoms: readonly Atom<R>[];
}

/** `rtl` is the paragraph's own direction. */
export function prepareText<R extends TextRun>(
  runs: readonly R[],
  measure: TextMeasurer,
  rtl = false,
): PreparedText<R> {
  const atoms: Atom<R>[] = [];
  for (const run of runs) {
    if (run.text === '') continue;
    if (run.advance !== undefined) {
      atoms.push({ run, start: 0, text: run.text, kind: 'object', width: run.advance, breaksAfter: true });
      continue;
    }
    let start = 0;
    for (const { text, kind, breaksAfter } of wordsOf(run.text)) {
      const isDrawn = kind === 'word' || kind === 'blank';
      const width = isDrawn ? measure.measure(text, run.font) : 0;
      atoms.push({ run, start, text, kind, width, breaksAfter });
      start += text.length;
    }
  }
  joinRuns(atoms);
  if (!rtl && !runs.some(run => hasRightToLeft(run.text))) return { atoms };
  const levels = embeddingLevels(atoms.map(atom => atom.text).join(''), rtl);
  return { atoms: cutAtLevels(atoms, levels, measure) };
}

/** Objects and ideographs may be divided from what stands beside them; a word goes on in the next run. */
function joinRuns<R extends TextRun>(atoms: Atom<R>[]): void {
  for (let at = 0; at + 1 < atoms.length; at++) {
    const atom = atoms[at]!;
    const next = atoms[at + 1]!;
    if (atom.kind !== 'word' || atom.breaksAfter) continue;
    const breaksAfter =
      next.kind === 'object' || (next.kind === 'word' && breaksBetweenRuns(atom.text, next.text));
    if (breaksAfter) atoms[at] = { ...atom, breaksAfter };
  }
}

function cutAtLevels<R extends TextRun>(
  atoms: readonly Atom<R>[],
  levels: Uint8Array,
  measure: TextMeasurer,
): Atom<R>[] {
  const cut: Atom<R>[] = [];
  let offset = 0;
  for (const atom of atoms) {
    let from = 0;
    for (let at = 1; at <= atom.text.length; at++) {
      if (at < atom.text.length && levels[offset + at] === levels[offset + from]) continue;
      const level = levels[offset + from]!;
      if (from === 0 && at === atom.text.length) cut.push({ ...atom, level });
      else {
        const text = atom.text.slice(from, at);
        const isLast = at === atom.text.length;
        const width = measure.measure(text, atom.run.font);
        cut.push({
          ...atom,
          start: atom.start + from,
          text,
          width,
          level,
          breaksAfter: isLast && atom.breaksAfter,
        });
      }
      from = at;
    }
    offset += atom.text.length;
  }
  return cut;
}
