// The words of a text that a dictionary can judge.
import { isDictionaryWord } from '#shared/channels/spelling.ts';

export interface CheckedWord {
  readonly word: string;
  readonly start: number;
  readonly end: number;
}

/** Addresses and paths, up to the next blank. */
const addresses = /\S*(?:@|:\/\/|www\.|\\|\/\w+\/)\S*/giu;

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

const isCapitals = (word: string) => word.length > 1 && word === word.toUpperCase();

/** Leaves out numbers, addresses, names of files and words in capitals, which are mostly abbreviations. */
export function checkedWords(text: string, language: string): readonly CheckedWord[] {
  const skipped = [...text.matchAll(addresses)].map(found => [found.index, found.index + found[0].length]);
  const words: CheckedWord[] = [];
  for (const { segment: word, index: start, isWordLike } of segmenterOf(language).segment(text)) {
    const end = start + word.length;
    const isName = /\.|\d/.test(word) || /[\p{N}_]/u.test((text[start - 1] ?? '') + (text[end] ?? ''));
    if (!isWordLike || isName || isCapitals(word) || !isDictionaryWord(word)) continue;
    if (!skipped.some(([from, to]) => start < to! && end > from!)) words.push({ word, start, end });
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

/** The words of a paragraph whose runs follow each other; a word may change its look in the middle. */
export function wordsOfRuns(runs: readonly SpelledText[]): readonly WordInLanguage[] {
  const pieces: SpelledText[] = [];
  for (const run of runs) {
    const last = pieces.at(-1);
    const goesOn = last?.language === run.language && last.start + last.text.length === run.start;
    if (goesOn) pieces[pieces.length - 1] = { ...last, text: last.text + run.text };
    else pieces.push(run);
  }
  return pieces.flatMap(({ text, start, language }) =>
    checkedWords(text, language).map(({ word, ...at }) => ({
      word,
      start: at.start + start,
      end: at.end + start,
      language,
    })),
  );
}

/** For texts that name no language. */
export const usualLanguage = 'en-US';
