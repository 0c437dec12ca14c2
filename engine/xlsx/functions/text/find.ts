// FIND and SEARCH: where a text stands in another.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { foldedCharacters, matchFrom, patternOf } from '#xlsx/formula/values/wildcards.ts';
import { num, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { CpText } from './code-points.ts';

/** The first character from `from` on at which the pattern matches; nothing where it doesn't. */
export function searchPattern(pattern: string, whole: string, from: number): number | undefined {
  // `from` and the result count whole characters, not places in the string; callers must convert
  // both.
  const tokens = patternOf(pattern);
  const characters = foldedCharacters(whole);
  if (tokens.every(token => typeof token === 'string')) return searchPlain(tokens, characters, from);
  // Once a "*" was reached, what follows it isn't in the rest of the text, wherever the match begins.
  const star = tokens.findIndex(token => typeof token === 'symbol' && token.description === 'any text');
  // Goes one place beyond the last character, so that an empty text is tried as well.
  for (let at = from; at <= characters.length; at++) {
    if (matchFrom(tokens, characters, at, false) !== undefined) return at;
    // With "a*z" in "aaaa" the "a" fits at once but no "z" follows, so the search ends after one
    // start instead of trying them all.
    const reached = star >= 0 && matchFrom(tokens.slice(0, star), characters, at, false) !== undefined;
    if (reached) return undefined;
  }
  return undefined;
}

/**
 * For patterns without wildcards. The bound keeps each comparison inside the text, so a pattern
 * longer than the rest finds nothing.
 */
function searchPlain(wanted: readonly unknown[], characters: readonly string[], from: number) {
  for (let at = from; at + wanted.length <= characters.length; at++) {
    if (wanted.every((character, index) => character === characters[at + index])) return at;
  }
  return undefined;
}

function find(args: readonly FunctionArgument[], context: FunctionContext, wildcards: boolean): number {
  const [part, whole] = [text(args, 0), new CpText(text(args, 1), context)];
  const start = num(args, 2, 1);
  // A start behind the last character is an error, but 1 is allowed in an empty text.
  if (!(start >= 1) || start > Math.max(whole.length, 1)) throw ERR.value;
  const from = Math.trunc(start) - 1;
  // An empty part is found right at the start.
  if (part === '') return from + 1;
  if (wildcards) {
    // Patterns know whole characters alone.
    const characters = new CpText(whole.text, { wholeCharacters: true });
    const found = searchPattern(part, whole.text, Math.max(characters.characterAt(whole.offset(from)), 0));
    if (found === undefined) throw ERR.value;
    // The place in the string links the two ways of counting. In "😀b" the "b" is character 1 at
    // place 2, so the answer is 3 where an emoji counts as two and 2 where it counts as one.
    return whole.characterAt(characters.offset(found)) + 1;
  }
  // A miss stays -1 through `characterAt`, so one check below is enough.
  const found = whole.characterAt(whole.text.indexOf(part, whole.offset(from)));
  if (found < 0) throw ERR.value;
  return found + 1;
}

/**
 * Both share `find`; the flag alone decides whether the text is searched as it stands or as a
 * pattern.
 */
export const findFunctions: FunctionTable = {
  FIND: {
    args: 'find_text, within_text, [start_num]',
    purpose: 'Where a text stands in another; capitals count',
    family: 'text',
    german: 'FINDEN',
    body: scalarFunction((args, context) => find(args, context, false)),
  },
  SEARCH: {
    args: 'find_text, within_text, [start_num]',
    purpose: 'Where a text stands in another, with ? and * for any',
    family: 'text',
    german: 'SUCHEN',
    body: scalarFunction((args, context) => find(args, context, true)),
  },
};
