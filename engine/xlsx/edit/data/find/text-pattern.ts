// What somebody searches for in cells: "*" stands for any text, "?" for one character, "~" takes away their meaning.
// However many asterisks there are, a text is gone through once.

import { asTyped, typesetLike } from '#types/typed-signs.ts';

const any = Symbol('any character');
type Part = readonly (string | typeof any)[];

export interface SearchOptions {
  readonly matchCase: boolean;
  readonly wholeWords: boolean;
  /** The text has to match from its first character to the last. */
  readonly wholeCell: boolean;
  /** Quotation marks, dashes and blanks match those of their kind, and what replaces them is written with the same. */
  readonly asTyped?: boolean;
}

/** From the first character of a match to the one behind it, counted in characters. */
type Span = readonly [from: number, to: number];

export class TextPattern {
  readonly #parts: readonly Part[];
  readonly #options: SearchOptions;
  /** Must be in every text that matches. */
  readonly #needed: string;

  constructor(text: string, options: SearchOptions) {
    this.#options = options;
    this.#parts = partsOf(text, character => this.#fold(character));
    this.#needed = this.#parts.every(part => !part.includes(any))
      ? this.#parts.reduce((longest, part) => (part.length > longest.length ? part.join('') : longest), '')
      : '';
  }

  matches(text: string): boolean {
    if (text === '' || !this.#fold(text).includes(this.#needed)) return false;
    return this.#spans([...text]).next().value !== undefined;
  }

  /** With every match replaced by the text as it stands. */
  replaced(text: string, replacement: string): string {
    const characters = [...text];
    let result = '';
    let done = 0;
    for (const [from, to] of this.#spans(characters)) {
      const put = this.#options.asTyped
        ? typesetLike(replacement, characters.slice(from, to).join(''))
        : replacement;
      result += characters.slice(done, from).join('') + put;
      done = to;
    }
    return result + characters.slice(done).join('');
  }

  #fold(text: string): string {
    const signs = this.#options.asTyped ? asTyped(text) : text;
    return this.#options.matchCase ? signs : signs.toLowerCase();
  }

  *#spans(original: readonly string[]): Generator<Span> {
    const { matchCase, asTyped: isLoose } = this.#options;
    const characters = matchCase && !isLoose ? original : original.map(each => this.#fold(each));
    for (let from = 0; from < characters.length; ) {
      const span = this.#next(characters, from);
      if (!span) return;
      const [start, end] = span;
      if (this.#options.wholeWords && !isWord(characters, span)) from = start + 1;
      else {
        yield span;
        from = Math.max(end, start + 1);
      }
    }
  }

  /** The first match from a place on; the last part lies as far back as it can. */
  #next(characters: readonly string[], from: number): Span | undefined {
    const parts = this.#parts;
    const { wholeCell } = this.#options;
    const [first, last] = [parts[0], parts.at(-1)!];
    const start = wholeCell ? (matchesAt(first, characters, 0) ? 0 : -1) : indexOf(first, characters, from);
    if (start < 0 || (wholeCell && from > 0)) return undefined;
    let at = start + first.length;
    if (parts.length === 1) return wholeCell && at !== characters.length ? undefined : [start, at];
    for (const part of parts.slice(1, -1)) {
      const found = indexOf(part, characters, at);
      if (found < 0) return undefined;
      at = found + part.length;
    }
    for (let end = characters.length - last.length; end >= at; end--) {
      if (matchesAt(last, characters, end)) return [start, end + last.length];
      if (wholeCell) return undefined;
    }
    return undefined;
  }
}

/** Characters are folded one by one, as those of the searched text are. */
function partsOf(text: string, fold: (character: string) => string): readonly Part[] {
  const parts: (string | typeof any)[][] = [[]];
  const characters = [...text];
  for (let at = 0; at < characters.length; at++) {
    const character = characters[at];
    if (character === '*') parts.push([]);
    else if (character === '?') parts.at(-1)!.push(any);
    else {
      const isMark = character === '~' && at + 1 < characters.length;
      parts.at(-1)!.push(fold(isMark ? characters[++at] : character));
    }
  }
  return parts;
}

const matchesAt = (part: Part, characters: readonly string[], at: number): boolean =>
  at >= 0 &&
  at + part.length <= characters.length &&
  part.every((each, index) => each === any || each === characters[at + index]);

function indexOf(part: Part, characters: readonly string[], from: number): number {
  for (let at = from; at + part.length <= characters.length; at++) {
    if (matchesAt(part, characters, at)) return at;
  }
  return -1;
}

function isWord(characters: readonly string[], [from, to]: Span): boolean {
  const letter = (at: number) => /[\p{L}\p{N}_]/u.test(characters[at] ?? '');
  return !(letter(from) && letter(from - 1)) && !(letter(to - 1) && letter(to));
}
