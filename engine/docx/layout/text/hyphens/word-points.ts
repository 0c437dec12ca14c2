// Where a word may be divided at the end of a line: what its language's patterns say, with their mistakes mended.
import { capitalizedExceptions, exceptions, leastEnds, olderExceptions } from './exceptions.ts';

/** A language's patterns: the word with U+00AD at each place that they find. */
export type Hyphenate = (word: string) => string;

export const SOFT_HYPHEN = '\u00ad';

/** The places of a word of letters alone, counted in characters; `isOlder` asks for those of documents before 2013. */
export function wordPoints(
  word: string,
  key: string,
  hyphenate: Hyphenate,
  isOlder: boolean,
): readonly number[] {
  const found = placesOf(hyphenate(word), SOFT_HYPHEN);
  if (found.length === 0) return found;
  const divided = exceptionFor(word, key, isOlder);
  if (divided) return placesOf(divided, '-');
  const least = leastEnds[key] ?? 2;
  return found.filter(place => [...word.slice(place)].length >= least);
}

function exceptionFor(word: string, key: string, isOlder: boolean): string | undefined {
  const letters = word.toLowerCase();
  const isName = isOlder && key === 'en-us' && /^\p{Lu}\p{Ll}/u.test(word);
  return (
    (isOlder ? olderExceptions[key]?.get(letters) : undefined) ??
    (isName ? capitalizedExceptions.get(letters) : undefined) ??
    exceptions[key]?.get(letters)
  );
}

function placesOf(divided: string, mark: string): number[] {
  const places: number[] = [];
  let at = 0;
  for (const part of divided.split(mark).slice(0, -1)) places.push((at += part.length));
  return places;
}
