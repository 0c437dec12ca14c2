// The place at which a pattern is read, and the flags that hold there.
import { RegexSyntaxError } from '#xlsx/functions/regular-expressions/engine/tree.ts';

/** By their letters in patterns. */
export interface Flags {
  /** Letters match in any case. */
  readonly i: boolean;
  /** "^" and "$" match at the ends of lines too. */
  readonly m: boolean;
  /** "." matches line ends too. */
  readonly s: boolean;
  /** Repetitions are short unless a "?" makes them long. */
  readonly U: boolean;
  /** Digits, blanks and words of all scripts. */
  readonly u: boolean;
  /** White space and comments don't count. */
  readonly x: boolean;
  /** A carriage return ends a line too. */
  readonly R: boolean;
}

export function fail(): never {
  throw new RegexSyntaxError('The pattern has a mistake');
}

export class PatternReader {
  readonly #characters: readonly string[];
  #at = 0;

  constructor(pattern: string) {
    this.#characters = [...pattern];
  }

  /** The next character, or one further on; nothing at the end. */
  peek(ahead = 0): string | undefined {
    return this.#characters[this.#at + ahead];
  }

  /** Whether that text comes next; then it is read. */
  take(text: string): boolean {
    const characters = [...text];
    if (!characters.every((character, index) => character === this.peek(index))) return false;
    this.#at += characters.length;
    return true;
  }

  /** Reads one character; the end is a mistake. */
  next(): string {
    return this.#characters[this.#at++] ?? fail();
  }

  /** Reads up to a character and over it; without one it is a mistake. */
  until(end: string): string {
    let text = '';
    for (let character = this.next(); character !== end; character = this.next()) text += character;
    return text;
  }

  /** Where white space doesn't count, passes over it and over comments. */
  skipSpace({ x }: Flags): void {
    while (x && /^[\s#]$/.test(this.peek() ?? '')) {
      if (this.next() !== '#') continue;
      while (this.peek() !== undefined && this.next() !== '\n');
    }
  }

  /** Goes back to where `run` began when it gives nothing. */
  attempt<T>(run: () => T | undefined): T | undefined {
    const start = this.#at;
    const result = run();
    if (result === undefined) this.#at = start;
    return result;
  }
}
