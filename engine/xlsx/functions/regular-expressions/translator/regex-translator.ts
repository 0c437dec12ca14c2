// Reads a pattern into a tree by going down its grammar. Whatever could make a search slow (looking around, references back)
// isn't part of it and is refused.
import {
  assertion,
  character,
  choice,
  group,
  type RegexNode,
  repeat,
  sequence,
} from '#xlsx/functions/regular-expressions/engine/tree.ts';
import { endsLine, escapedAssertion, lineEnd, lineStart } from './assertions.ts';
import { bracketClass } from './brackets.ts';
import { not, only } from './characters.ts';
import { escapedItem } from './escapes.ts';
import { type Flags, fail, PatternReader } from './reader.ts';

/**
 * With `u` on, "\d", "\w" and "\b" go by Unicode until a pattern says "(?-u)".
 */
const plainFlags: Flags = { i: false, m: false, s: false, U: false, u: true, x: false, R: false };
const mostRepetitions = 4_294_967_295;
/**
 * Bounds the recursion while reading, before there are nodes whose height could be checked.
 */
const deepest = 250;

/**
 * Reads one pattern once, by recursive descent: `#alternation` collects items from `#atom`, which
 * comes back to it through `#group` for whatever stands in brackets. All methods move the same
 * reader forward, and `groups` and `names` fill up on the way, so they are complete only after
 * `translate` has returned.
 */
export class RegexTranslator {
  /** How many groups remember what they matched. */
  groups = 0;
  /** The numbers of the groups that have names. */
  readonly names = new Map<string, number>();
  readonly #reader: PatternReader;
  #depth = 0;

  constructor(pattern: string) {
    this.#reader = new PatternReader(pattern);
  }

  /** The tree of the whole pattern. Throws `RegexSyntaxError` for a pattern that has a mistake or is too large. */
  translate(anyCase: boolean): RegexNode {
    // `anyCase` is just the flag to begin with; "(?-i)" in the pattern can switch it off.
    return this.#alternation({ ...plainFlags, i: anyCase }, false);
  }

  /** Flags that are set within a group hold to its end. */
  #alternation(given: Flags, inGroup: boolean): RegexNode {
    if (++this.#depth > deepest) fail();
    const reader = this.#reader;
    // A change holds across "|" too, so "(?i)a|b" matches "B". The caller's `given` stays as it
    // was, which is why "((?i)a)b" doesn't match "AB".
    let flags = given;
    const branches: RegexNode[] = [];
    let items: RegexNode[] = [];
    // Whether there is an item for a repetition to apply to: not at the start, behind "|" or
    // behind flags, so "*a", "a|?b" and "(?i)*" are refused. It stays true after a repetition,
    // which may be repeated in turn.
    let mayRepeat = false;
    for (;;) {
      reader.skipSpace(flags);
      const next = reader.peek();
      if (next === undefined || next === ')') {
        // Refuses both a group that the end of the pattern leaves open and a ")" that closes
        // nothing.
        if (inGroup !== (next === ')')) fail();
        if (inGroup) reader.next();
        break;
      }
      if (reader.take('|')) {
        // `items` may be empty; the branch then matches the empty text.
        branches.push(sequence(items));
        items = [];
        mayRepeat = false;
      } else if (/^[*+?{]$/.test(next)) {
        if (!mayRepeat) fail();
        items.push(this.#repetition(items.pop()!, flags));
      } else {
        const read = this.#atom(flags);
        // Nodes have a `kind` and flags don't, which tells the two results of `#atom` apart.
        mayRepeat = 'kind' in read;
        if ('kind' in read) items.push(read);
        else flags = read;
      }
    }
    this.#depth--;
    return choice([...branches, sequence(items)]);
  }

  #repetition(body: RegexNode, flags: Flags): RegexNode {
    const reader = this.#reader;
    const [min, max] = this.#bounds(reader.next(), flags);
    reader.skipSpace(flags);
    const lazy = reader.take('?');
    // Greedy when exactly none or both of "?" and `U` are there: "a+" and "(?U)a+?" are greedy,
    // "a+?" and "(?U)a+" are not.
    return repeat(body, min, max, lazy === flags.U);
  }

  #bounds(sign: string, flags: Flags): readonly [min: number, max: number] {
    if (sign === '*') return [0, Number.POSITIVE_INFINITY];
    if (sign === '+') return [1, Number.POSITIVE_INFINITY];
    if (sign === '?') return [0, 1];
    // Takes "{2}", "{2,}" and "{2,3}", with blanks around the parts. "{,3}" lacks the lower number
    // and fails; a missing "}" already fails in `until`.
    const found = /^\s*(\d+)\s*(?:(,)\s*(\d+)?\s*)?$/.exec(this.#reader.until('}')) ?? fail();
    const min = Number(found[1]);
    // "{2,3}" gives 2 and 3, "{2,}" gives 2 and infinity, "{2}" gives 2 twice. The infinite one is
    // exempt from the limit below.
    const max = found[3] ? Number(found[3]) : found[2] ? Number.POSITIVE_INFINITY : min;
    if (min > max || min > mostRepetitions || (found[3] && max > mostRepetitions)) fail();
    this.#reader.skipSpace(flags);
    return [min, max];
  }

  /** One item of a sequence, or the flags that hold from here on. */
  #atom(flags: Flags): RegexNode | Flags {
    const reader = this.#reader;
    const next = reader.next();
    switch (next) {
      case '.':
        return character(flags.s ? () => true : not(endsLine(flags)));
      case '^':
        return assertion(lineStart(flags));
      case '$':
        return assertion(lineEnd(flags));
      case '[':
        return character(bracketClass(reader, flags));
      case '(':
        return this.#group(flags);
      case '\\': {
        // Assertions are tried first. When there is none the reader still stands at the letter
        // behind the backslash, where `escapedItem` begins.
        const holds = escapedAssertion(reader, flags);
        if (holds) return assertion(holds);
        const item = escapedItem(reader, flags);
        return character('accepts' in item ? item.accepts : only(item.code, flags.i));
      }
      default:
        // Signs with a meaning of their own were dealt with before, here or in `#alternation`; a
        // lone "]" or "}" arrives here and stands for itself.
        return character(only(next.codePointAt(0)!, flags.i));
    }
  }

  #group(flags: Flags): RegexNode | Flags {
    const reader = this.#reader;
    if (!reader.take('?')) return this.#remembered(flags);
    // "(?<=" and "(?<!" mustn't be read as the start of a name. They have no flag letters either,
    // so they fail at the end of this method.
    const looksBehind = reader.peek() === '<' && /^[=!]$/.test(reader.peek(1) ?? '');
    if (reader.take('P<') || (!looksBehind && reader.take('<'))) {
      const name = reader.until('>');
      const isName = /^[_\p{Alphabetic}][_.[\]\p{Alphabetic}\p{N}]*$/u.test(name);
      if (!isName || this.names.has(name)) fail();
      // `#remembered` raises the count right afterwards, so the name gets the number its group is
      // about to have. It is set before the body is read, so a group inside can't reuse it.
      this.names.set(name, this.groups + 1);
      return this.#remembered(flags);
    }
    let letters = '';
    while (/^[imsUuxR-]$/.test(reader.peek() ?? '')) letters += reader.next();
    const changed = changedFlags(flags, letters);
    if (reader.take(':')) return this.#alternation(changed, true);
    // "(?i)" gives flags for the rest of the surrounding group. "(?)" has no letters and is
    // refused, whereas "(?:a)" needs none.
    return letters !== '' && reader.take(')') ? changed : fail();
  }

  #remembered(flags: Flags): RegexNode {
    // Numbered before the body is read, so groups count by their opening brackets: in "((a)b)" the
    // outer one is 1 and the inner one 2.
    const number = ++this.groups;
    return group(number, this.#alternation(flags, true));
  }
}

/** Letters behind a "-" are switched off; each may come once. */
function changedFlags(flags: Flags, letters: string): Flags {
  // "i-s" gives "i" and "s"; "i" alone leaves `off` undefined. A "-" with nothing behind it makes
  // `off` empty, and a second "-" fills `more`; both are refused, as is a letter on both sides.
  const [on, off, more] = letters.split('-');
  const all = on + (off ?? '');
  if (more !== undefined || off === '' || new Set(all).size !== all.length) fail();
  const set = (names: string, value: boolean) => Object.fromEntries([...names].map(name => [name, value]));
  return { ...flags, ...set(on, true), ...set(off ?? '', false) };
}
