// Patterns in criteria and searches: "*" stands for any text, "?" for one character, "~" takes away their meaning.

const ANY = Symbol('any character');
const STAR = Symbol('any text');

export type Pattern = readonly (string | typeof ANY | typeof STAR)[];

/** The characters of a text as patterns compare them: whole code points in small letters. */
export function foldedCharacters(text: string): string[] {
  return [...text.toLowerCase()];
}

export function patternOf(text: string): Pattern {
  const characters = foldedCharacters(text);
  const pattern: (string | typeof ANY | typeof STAR)[] = [];
  for (let at = 0; at < characters.length; at++) {
    const character = characters[at];
    if (character === '~' && at + 1 < characters.length) pattern.push(characters[++at]);
    else pattern.push(character === '*' ? STAR : character === '?' ? ANY : character);
  }
  return pattern;
}

/** How many characters match from the position on; nothing when they don't. With `whole`, all to the end must. */
export function matchFrom(
  pattern: Pattern,
  characters: readonly string[],
  from: number,
  whole: boolean,
): number | undefined {
  let at = from;
  let next = 0;
  let star = -1;
  let starAt = 0;
  for (;;) {
    if (next === pattern.length && (!whole || at === characters.length)) return at - from;
    const token = pattern[next];
    if (token === STAR) {
      star = ++next;
      starAt = at;
    } else if (at < characters.length && token !== undefined && (token === ANY || token === characters[at])) {
      at++;
      next++;
    } else if (star >= 0 && starAt < characters.length) {
      at = ++starAt;
      next = star;
    } else return undefined;
  }
}

export interface Matcher {
  /** Whether the whole text matches, whatever its case. */
  matches(text: string): boolean;
}

export function compilePattern(text: string): Matcher {
  const pattern = patternOf(text);
  if (pattern.every(token => typeof token === 'string')) {
    const plain = pattern.join('');
    return { matches: other => other.length === plain.length && other.toLowerCase() === plain };
  }
  return { matches: other => matchFrom(pattern, foldedCharacters(other), 0, true) !== undefined };
}
