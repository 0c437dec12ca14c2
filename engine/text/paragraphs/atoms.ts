// A paragraph cut into what line breaking moves as a whole, each piece measured once.
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { embeddingLevels, hasRightToLeft } from '#painting/text/bidi.ts';
import { breaksBetweenRuns, type Word, wordsOf } from '#painting/text/break-opportunities.ts';
import type { TextSpan } from '#text/model/text-layout.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { shownText } from './shown-text.ts';

/** A word, a stretch of blanks, a tab or a line break. */
export interface Atom {
  readonly span: TextSpan;
  /** The part of the paragraph's text that it covers. */
  readonly start: number;
  readonly end: number;
  readonly shown: string;
  readonly kind: Exclude<Word['kind'], 'softHyphen'>;
  readonly width: number;
  /** A line may end behind it. */
  readonly breaksAfter: boolean;
  /** Its embedding level where the paragraph has text of both directions; odd levels run from right to left. */
  readonly level?: number;
}

/** How much of its column a letter takes that stands below another, in ems. */
const stackedAdvance = 1.2;

/** How wide a part of a span is drawn. */
export function widthOf(shown: string, { font, shownAs }: TextSpan, measure: TextMeasurer): number {
  if (shownAs?.kind === 'equation') return shown === '' ? 0 : shownAs.box.width;
  if (shownAs?.kind === 'stacked') return graphemeSegments(shown).length * font.size * stackedAdvance;
  return measure.measure(shown, font);
}

/** `rtl` is the paragraph's own direction. */
export function atomsOf(spans: readonly TextSpan[], measure: TextMeasurer, rtl: boolean): readonly Atom[] {
  const atoms: Atom[] = [];
  for (const span of spans) {
    let start = span.start;
    for (const word of wordsIn(span)) {
      const end = start + word.text.length;
      const kind = word.kind === 'softHyphen' ? 'word' : word.kind;
      const shown = word.kind === 'word' || word.kind === 'blank' ? shownText(span, start, end) : '';
      const width = shown === '' ? 0 : widthOf(shown, span, measure);
      const breaksAfter = word.breaksAfter && word.kind !== 'softHyphen';
      joinWords(atoms, span, shown);
      atoms.push({ span, start, end, shown, kind, width, breaksAfter });
      start = end;
    }
  }
  if (!rtl && !spans.some(span => hasRightToLeft(span.text))) return atoms;
  const levels = embeddingLevels(spans.map(span => span.text).join(''), rtl);
  return atoms.flatMap(atom => cutAtLevels(atom, levels, measure));
}

/** A line break is stored as a vertical tab. */
function wordsIn({ text, shownAs }: TextSpan): readonly Word[] {
  if (shownAs?.kind === 'field' || shownAs?.kind === 'equation') {
    return [{ text, kind: 'word', breaksAfter: shownAs.kind === 'equation' && shownAs.goesOn === true }];
  }
  const words = wordsOf(text.includes('\v') ? text.replaceAll('\v', '\n') : text);
  return words.some(isLong) ? words.flatMap(partsOf) : words;
}

/** Longer words come in parts, so that cutting one for a line costs no more than the line. */
const longestWord = 500;

const isLong = ({ kind, text }: Word) => kind === 'word' && text.length > longestWord;

function partsOf(word: Word): readonly Word[] {
  if (!isLong(word)) return [word];
  const parts = [''];
  for (const character of graphemeSegments(word.text)) {
    if (parts.at(-1)!.length + character.length > longestWord) parts.push('');
    parts[parts.length - 1] += character;
  }
  return parts.map((text, at) => ({
    ...word,
    text,
    breaksAfter: word.breaksAfter && at === parts.length - 1,
  }));
}

/** A word goes on in the next span, unless one of them is written without blanks. */
function joinWords(atoms: Atom[], next: TextSpan, shown: string): void {
  const last = atoms.at(-1);
  if (!last || last.span === next || last.kind !== 'word' || last.breaksAfter || shown === '') return;
  const above = atoms.at(-2);
  const word = (above?.kind === 'word' && !above.breaksAfter ? above.shown : '') + last.shown;
  if (breaksBetweenRuns(word, shown)) atoms[atoms.length - 1] = { ...last, breaksAfter: true };
}

function cutAtLevels(atom: Atom, levels: Uint8Array, measure: TextMeasurer): readonly Atom[] {
  const parts: Atom[] = [];
  for (let from = atom.start; from < atom.end; ) {
    const level = levels[from]!;
    let to = from + 1;
    while (to < atom.end && levels[to] === level) to++;
    if (from === atom.start && to === atom.end) return [{ ...atom, level }];
    const shown = shownText(atom.span, from, to);
    parts.push({
      ...atom,
      start: from,
      end: to,
      shown,
      level,
      width: widthOf(shown, atom.span, measure),
      breaksAfter: to === atom.end && atom.breaksAfter,
    });
    from = to;
  }
  return parts;
}
