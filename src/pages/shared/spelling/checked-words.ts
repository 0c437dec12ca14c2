// The words of a text that a dictionary can judge.
import { isDictionaryWord } from '#shared/channels/spelling.ts';
import { isWrittenIn } from './scripts.ts';

export interface CheckedWord {
  readonly word: string;
  /** The word with the full stop behind it, as dictionaries know abbreviations. */
  readonly abbreviation?: string;
  readonly start: number;
  readonly end: number;
}

/** Addresses and paths reach from blank to blank. */
const addressMark = /@|:\/\/|www\.|\\|\/\w+\//iu;

function addressesIn(text: string): readonly (readonly [from: number, to: number])[] {
  if (!addressMark.test(text)) return [];
  return [...text.matchAll(/\S+/gu)].flatMap(({ 0: piece, index }) =>
    addressMark.test(piece) ? [[index, index + piece.length] as const] : [],
  );
}

/** Where a word may be cut at the end of a line; no dictionary has it. */
const softHyphen = '\u00AD';

const segmenters = new Map<string, Intl.Segmenter>();

function segmenterOf(language: string): Intl.Segmenter {
  const known = segmenters.get(language);
  if (known) return known;
  let made: Intl.Segmenter;
  try {
    made = new Intl.Segmenter(language, { granularity: 'word' });
  } catch {
    // Files may name any language.
    made = new Intl.Segmenter(undefined, { granularity: 'word' });
  }
  segmenters.set(language, made);
  return made;
}

const longestAbbreviation = 20;
const isCapitals = (word: string) => word.length > 1 && word === word.toUpperCase();

/** Leaves out numbers, addresses, names of files and words in capitals, which are mostly abbreviations. */
export function checkedWords(text: string, language: string): readonly CheckedWord[] {
  const skipped = addressesIn(text);
  const words: CheckedWord[] = [];
  for (const { segment, index: start, isWordLike } of segmenterOf(language).segment(text)) {
    const end = start + segment.length;
    const word = segment.replaceAll(softHyphen, '');
    const isName = /\.|\d/.test(word) || /[\p{N}_]/u.test((text[start - 1] ?? '') + (text[end] ?? ''));
    if (!isWordLike || isName || isCapitals(word) || !isDictionaryWord(word)) continue;
    if (skipped.some(([from, to]) => start < to && end > from)) continue;
    const mayBeShort = text[end] === '.' && word.length <= longestAbbreviation;
    words.push({ word, start, end, ...(mayBeShort && { abbreviation: `${word}.` }) });
  }
  return words;
}

export interface WordInLanguage extends CheckedWord {
  readonly language: string;
}

/** A stretch of a paragraph in one language. */
export interface SpelledText {
  readonly text: string;
  readonly start: number;
  readonly language: string;
}

/**
 * The words of a paragraph; one may change its look in the middle, or its language by an oversight. Of a word in letters
 * that its language doesn't have, nobody can tell whether it is right.
 */
export function wordsOfRuns(runs: readonly SpelledText[]): readonly WordInLanguage[] {
  const stretches: SpelledText[][] = [];
  for (const run of runs) {
    const last = stretches.at(-1)?.at(-1);
    if (last && endOf(last) === run.start) stretches.at(-1)!.push(run);
    else stretches.push([run]);
  }
  return stretches.flatMap(own => {
    const { start: from, language } = own[0]!;
    // Words come in their order: the runs before one are none of the next one's.
    let first = 0;
    const words = checkedWords(own.map(({ text }) => text).join(''), language).map(found => {
      const [start, end] = [found.start + from, found.end + from];
      while (endOf(own[first]!) <= start) first++;
      let behind = first + 1;
      while (behind < own.length && own[behind]!.start < end) behind++;
      return { ...found, start, end, language: languageOf(own.slice(first, behind), start, end) };
    });
    return words.filter(each => isWrittenIn(each.word, each.language));
  });
}

const endOf = ({ start, text }: SpelledText) => start + text.length;

/** That of most letters. */
function languageOf(runs: readonly SpelledText[], start: number, end: number): string {
  const lettersIn = (run: SpelledText) => Math.min(end, endOf(run)) - Math.max(start, run.start);
  return runs.reduce((most, run) => (lettersIn(run) > lettersIn(most) ? run : most)).language;
}

/** For texts that name no language. */
export const usualLanguage = 'en-US';
