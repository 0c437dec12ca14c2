// REGEXTEST, REGEXEXTRACT and REGEXREPLACE.
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { cellText } from '#xlsx/functions/text/characters.ts';
import { LinearRegex, RegexBudgetError, type RegexMatch } from './engine/linear-regex.ts';
import { RegexSyntaxError } from './engine/tree.ts';
import { expand } from './replacement.ts';
import { RegexTranslator } from './translator/regex-translator.ts';

type Args = readonly FunctionArgument[];

interface Compiled {
  readonly regex: LinearRegex;
  readonly names: ReadonlyMap<string, number>;
}

/**
 * Counted in UTF-16 units, as `length` counts them. A longer pattern is refused before any of it
 * is read.
 */
const longestPattern = 32_767;
const mostKept = 512;
const mostMatches = 1_000_000;
/**
 * Shared by all three functions, so a pattern that is used again is translated once. An entry
 * holds for any text, since the state of a search is in the matcher that `matchAll` or REGEXTEST
 * asks for.
 */
const compiled = new Map<string, Compiled>();

/**
 * Looks in `compiled` first and translates when nothing is there. A pattern that throws on the way
 * is never stored, so it is read and refused again at the next call.
 */
function buildRegex(pattern: string, anyCase: boolean): Compiled {
  // The digit stands in front so that keys can't collide: "a" in any case becomes "1a", while the
  // pattern "1a" with case told apart becomes "01a".
  const key = `${anyCase ? 1 : 0}${pattern}`;
  const known = compiled.get(key);
  if (known) return known;
  if (pattern.length > longestPattern) throw ERR.value;
  const translator = new RegexTranslator(pattern);
  // `translate` has to run before `groups` is read, because it counts the groups while it reads.
  // The arguments are evaluated from left to right, which gives this order; read earlier, the
  // count would be 0.
  const regex = new LinearRegex(translator.translate(anyCase), translator.groups);
  const made = { regex, names: translator.names };
  // A full map is emptied as a whole instead of entry by entry. Results that callers already hold
  // stay usable.
  if (compiled.size >= mostKept) compiled.clear();
  compiled.set(key, made);
  return made;
}

/** All matches from left to right. An empty one right behind another doesn't count. */
function* matchAll({ regex }: Compiled, whole: string): Generator<RegexMatch> {
  const matcher = regex.matcher(whole);
  // Where the match before ended; -1 lets an empty match at 0 count.
  let last = -1;
  for (let from = 0; from <= whole.length; ) {
    const match = matcher.exec(from);
    if (!match) return;
    const end = match.index + match.groups[0]!.length;
    if (end === match.index && end === last) {
      // Steps over one whole character, two units for a surrogate pair, so that no search starts
      // in its middle. At the end of the text the step is 1, which ends the loop. With "a*" on
      // "aaa" the match 0 to 3 is given, the empty one at 3 is skipped, and 4 is beyond the text.
      from = end + ((whole.codePointAt(end) ?? 0) > 0xffff ? 2 : 1);
      continue;
    }
    yield match;
    last = end;
    from = end;
  }
}

/** 0, or left out, tells small letters from large ones; 1 doesn't. */
function caseArg(args: Args, index: number): boolean {
  const mode = int(args, index, 0);
  if (mode !== 0 && mode !== 1) throw ERR.value;
  return mode === 1;
}

function extract(args: Args): FormulaValue {
  const [whole, mode] = [text(args, 0), int(args, 2, 0)];
  if (mode < 0 || mode > 2) throw ERR.value;
  const pattern = buildRegex(text(args, 1), caseArg(args, 3));
  const matches = matchAll(pattern, whole);
  const first = matches.next();
  if (first.done) throw ERR.na;
  const { groups } = first.value;
  // Without groups of its own a pattern has `groups.length` 1, the whole match, and mode 2 then
  // gives the same as mode 0.
  if (mode === 0 || (mode === 2 && groups.length === 1)) return groups[0]!;
  if (mode === 2) return Arr.row(groups.slice(1).map(group => group ?? ''));
  // `matches` goes on behind the first match, which was taken from it already; hence one less than
  // `mostMatches`. The rest are searched for here and not in the other modes.
  return Arr.column([groups[0]!, ...matches.take(mostMatches - 1).map(match => match.groups[0]!)]);
}

function replace(args: Args): string {
  const [whole, by, occurrence] = [text(args, 0), text(args, 2), int(args, 3, 0)];
  const pattern = buildRegex(text(args, 1), caseArg(args, 4));
  const all = [...matchAll(pattern, whole)];
  // 2 picks the second match, at index 1; -1 picks the last. An occurrence that doesn't exist
  // gives undefined, and the loop then returns the text as it was. With 0 and no matches the loop
  // doesn't run at all.
  const chosen = occurrence === 0 ? all : [all.at(occurrence > 0 ? occurrence - 1 : occurrence)];
  let result = '';
  let from = 0;
  for (const match of chosen) {
    // `at` counts a number beyond the first match from the front again.
    if (!match || Math.abs(occurrence) > all.length) return whole;
    result += whole.slice(from, match.index) + expand(by, match, pattern.names);
    from = match.index + match.groups[0]!.length;
  }
  return cellText(result + whole.slice(from));
}

/** A pattern with a mistake, and a search that would take too long, are #VALUE!. */
const refusing =
  (run: (args: Args) => FormulaValue) =>
  (args: Args): FormulaValue => {
    try {
      return run(args);
    } catch (error) {
      // Errors that `run` throws itself, such as `ERR.na` for no match, pass through unchanged.
      if (error instanceof RegexSyntaxError || error instanceof RegexBudgetError) throw ERR.value;
      throw error;
    }
  };

export const regularExpressionFunctions: FunctionTable = {
  REGEXTEST: {
    args: 'text, pattern, [case_sensitivity]',
    purpose: 'Whether a text matches a pattern',
    family: 'text',
    stored: '_xlfn.',
    body: scalarFunction(
      refusing(args => {
        const { regex } = buildRegex(text(args, 1), caseArg(args, 2));
        // One search from the start is enough, and an empty match counts as one.
        return regex.matcher(text(args, 0)).exec(0) !== undefined;
      }),
    ),
  },
  REGEXEXTRACT: {
    args: 'text, pattern, [return_mode], [case_sensitivity]',
    purpose: 'The parts of a text that match a pattern',
    family: 'text',
    stored: '_xlfn.',
    givesArray: true,
    body: scalarFunction(refusing(extract)),
  },
  REGEXREPLACE: {
    args: 'text, pattern, replacement, [occurrence], [case_sensitivity]',
    purpose: 'A text with the matches of a pattern replaced',
    family: 'text',
    stored: '_xlfn.',
    body: scalarFunction(refusing(replace)),
  },
};
