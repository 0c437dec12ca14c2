// A paragraph's runs cut into what line breaking moves as a whole, each measured once.
import { embeddingLevels, hasRightToLeft } from '#painting/text/bidi.ts';
import { breaksBetweenRuns, type Word, wordsOf } from '#painting/text/break-opportunities.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { eastAsianAutoSpace, hasEastAsian } from './east-asian-space.ts';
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

export interface TextRules {
  /** The paragraph runs from right to left. */
  readonly rtl?: boolean;
  /** Latin letters and digits stand a little apart from East Asian text. */
  readonly autoSpaceLatin?: boolean;
  readonly autoSpaceDigits?: boolean;
}

/** Room of this text belongs to what stands beside it. */
export const WORD_JOINER = '\u2060';

export function prepareText<R extends TextRun>(
  runs: readonly R[],
  measure: TextMeasurer,
  rules: TextRules = {},
): PreparedText<R> {
  const atoms = withAutoSpace(measuredAtoms(runs, measure), rules);
  const { rtl = false } = rules;
  if (!rtl && !runs.some(run => hasRightToLeft(run.text))) return { atoms };
  const levels = embeddingLevels(atoms.map(atom => atom.text).join(''), rtl);
  return { atoms: cutAtLevels(atoms, levels, measure) };
}

function measuredAtoms<R extends TextRun>(runs: readonly R[], measure: TextMeasurer): Atom<R>[] {
  const atoms: Atom<R>[] = [];
  for (const run of runs) {
    if (run.text === '') continue;
    if (run.advance !== undefined) {
      const breaksAfter = run.text !== WORD_JOINER;
      atoms.push({ run, start: 0, text: run.text, kind: 'object', width: run.advance, breaksAfter });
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
  return atoms;
}

/** Puts blanks without text of their own where the two kinds of text meet. */
function withAutoSpace<R extends TextRun>(
  atoms: Atom<R>[],
  { autoSpaceLatin = false, autoSpaceDigits = false }: TextRules,
): Atom<R>[] {
  if (!(autoSpaceLatin || autoSpaceDigits) || !atoms.some(atom => hasEastAsian(atom.text))) return atoms;
  return atoms.flatMap((atom, at): Atom<R>[] => {
    const next = atoms[at + 1];
    if (atom.kind !== 'word' || next?.kind !== 'word') return [atom];
    const [before, after] = [atom.text.at(-1)!, next.text[0]!];
    const share = eastAsianAutoSpace(before, after, autoSpaceLatin, autoSpaceDigits);
    if (share === 0) return [atom];
    const { font } = (hasEastAsian(before) ? atom : next).run;
    const start = atom.start + atom.text.length;
    return [
      { ...atom, breaksAfter: false },
      {
        run: atom.run,
        start,
        text: '',
        kind: 'blank',
        width: share * font.size,
        breaksAfter: atom.breaksAfter,
      },
    ];
  });
}

/** Objects and ideographs may be divided from what stands beside them; a word goes on in the next run. */
function joinRuns<R extends TextRun>(atoms: Atom<R>[]): void {
  for (let at = 0; at + 1 < atoms.length; at++) {
    const atom = atoms[at]!;
    const next = atoms[at + 1]!;
    if (atom.kind !== 'word' || atom.breaksAfter) continue;
    const above = atoms[at - 1];
    const word = (above?.kind === 'word' && !above.breaksAfter ? above.text : '') + atom.text;
    const breaksAfter =
      (next.kind === 'object' && next.text !== WORD_JOINER) ||
      (next.kind === 'word' && breaksBetweenRuns(word, next.text));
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

/** An atom, or a part of it, where it stands before the line is aligned. */
export interface Placed<R extends TextRun> {
  readonly atom: Atom<R>;
  readonly start: number;
  readonly text: string;
  x: number;
  width: number;
  leader?: string;
  hyphen?: string;
}
