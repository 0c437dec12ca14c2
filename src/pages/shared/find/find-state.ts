// A search in progress, as an editor gives it and the find bar shows it.

export interface FindQuery {
  readonly text: string;
  readonly matchCase: boolean;
  readonly wholeWords: boolean;
}

export interface FindChoice {
  readonly label: string;
  readonly checked: boolean;
  toggle(): void;
}

/** A match as the list of them shows it. */
export interface ListedMatch {
  readonly place: string;
  readonly text: string;
}

/** A new record at each change. */
export interface FindState {
  readonly query: FindQuery;
  readonly matches: number;
  /** Counts from 1; 0 while no match is chosen. */
  readonly current: number;
  /** The bar also has its line for a replacement. */
  readonly replaces: boolean;
  /** How often the person asked for the bar: each time it gets the keys, also when it was open. */
  readonly asked?: number;
  /** What else this kind of document can be asked. */
  readonly choices?: readonly FindChoice[];
  /** The first matches, while the person wants to see them in a list. */
  readonly list?: readonly ListedMatch[];
  search(query: FindQuery): void;
  /** Goes to the next match, or back; from the last one on to the first. */
  step(by: 1 | -1): void;
  /** Goes to a match of the list. */
  choose?(index: number): void;
  replace(replacement: string): void;
  replaceAll(replacement: string): void;
  /** The person is done; the match in front stays selected. */
  close(): void;
}

export const emptyQuery: FindQuery = { text: '', matchCase: false, wholeWords: false };

/**
 * Every match of the query in the text, as start offsets; overlapping ones don't count. `loosened` gets the searched text
 * as a regular expression, for what it may also stand for.
 */
export function findAll(
  text: string,
  { text: wanted, matchCase, wholeWords }: FindQuery,
  loosened = (pattern: string) => pattern,
): readonly number[] {
  if (wanted === '') return [];
  const escaped = wanted.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const edge = (character: string, side: '<!' | '!') =>
    wholeWords && /[\p{L}\p{N}_]/u.test(character) ? `(?${side}[\\p{L}\\p{N}_])` : '';
  const pattern = `${edge(wanted[0], '<!')}${loosened(escaped)}${edge(wanted.at(-1)!, '!')}`;
  return Array.from(text.matchAll(new RegExp(pattern, matchCase ? 'gu' : 'giu')), match => match.index);
}
