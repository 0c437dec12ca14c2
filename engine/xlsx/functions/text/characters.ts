// Texts by characters: LEFT, MID, LEN and what takes texts apart or puts them together.
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { has, int, num, scalar, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { CpText } from './code-points.ts';

/** The longest text that a cell holds. */
const longestCellText = 32_767;

/**
 * For results that may outgrow their inputs. The length counts places in the string, so an emoji
 * takes two; exactly 32,767 still passes.
 */
export function cellText(value: string): string {
  if (value.length > longestCellText) throw ERR.value;
  return value;
}

/**
 * Zero is a valid count and gives an empty piece; only negative ones are refused. `fallback`
 * stands in for an argument left out.
 */
function count(args: readonly FunctionArgument[], index: number, fallback?: number): number {
  const value = int(args, index, fallback);
  if (value < 0) throw ERR.value;
  return value;
}

/** Every occurrence of a part replaced, or only the one of that number. */
function substitute(args: readonly FunctionArgument[]): string {
  const [whole, part, by] = [text(args, 0), text(args, 1), text(args, 2)];
  const number = has(args, 3) ? num(args, 3) : undefined;
  // Written as a negation so that NaN is refused too. Fractions pass and are cut later: 2.9 means
  // the second occurrence.
  if (number !== undefined && !(number >= 1)) throw ERR.value;
  // An empty part would match between all characters, so it must leave before the search.
  if (part === '') return whole;
  // A function as replacement keeps signs such as $& in the new text literal.
  if (number === undefined) return cellText(whole.replaceAll(part, () => by));
  let at = whole.indexOf(part);
  // Goes on behind the occurrence just found, so they don't overlap: the second "aa" in "aaaa" is
  // at 2, not 1. Ends early at -1 when there are too few.
  for (let left = Math.trunc(number); left > 1 && at >= 0; left--) at = whole.indexOf(part, at + part.length);
  // With fewer occurrences than asked for, the text stays as it is.
  return at < 0 ? whole : cellText(whole.slice(0, at) + by + whole.slice(at + part.length));
}

/** Windows' characters 128 to 159, which Unicode has elsewhere. */
const windows = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ';

/**
 * Outside 128 to 159 the code equals the Unicode number: 65 is A, while 128 is looked up and gives
 * €.
 */
function charOf(code: number): string {
  if (code < 1 || code > 255) throw ERR.value;
  return code >= 128 && code < 160 ? windows[code - 128] : String.fromCharCode(code);
}

/**
 * The way back from `charOf`: € gives 128. The table goes first, as most of its signs have Unicode
 * numbers above 255; a character found in neither range becomes 63, the question mark.
 */
function codeOf(character: string): number {
  const at = windows.indexOf(character);
  if (at >= 0) return at + 128;
  const code = character.charCodeAt(0);
  return code < 256 ? code : 63;
}

/** Each first letter large, all others small; a letter is first where none stands before it. */
function proper(value: string): string {
  // Digits and apostrophes aren't letters, so a new word begins behind them: "it's 2nd" becomes
  // "It'S 2Nd".
  return value.toLowerCase().replace(/(?<!\p{L})\p{L}/gu, letter => letter.toUpperCase());
}

/** Signs that mean something in some addresses. */
const escaped = (sign: string) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`;

/**
 * The functions that count characters pass the context to `CpText`, which decides whether an emoji
 * counts as one or two.
 */
export const characterFunctions: FunctionTable = {
  LEN: {
    args: 'text',
    purpose: 'How many characters a text has',
    family: 'text',
    german: 'LÄNGE',
    body: scalarFunction((args, context) => new CpText(text(args, 0), context).length),
  },
  LEFT: {
    args: 'text, [num_chars]',
    purpose: 'The first characters of a text',
    family: 'text',
    german: 'LINKS',
    body: scalarFunction((args, context) => new CpText(text(args, 0), context).slice(0, count(args, 1, 1))),
  },
  RIGHT: {
    args: 'text, [num_chars]',
    purpose: 'The last characters of a text',
    family: 'text',
    german: 'RECHTS',
    body: scalarFunction((args, context) => {
      const whole = new CpText(text(args, 0), context);
      // A count beyond the length would make the start negative; held at 0, it gives the whole
      // text.
      return whole.slice(Math.max(whole.length - count(args, 1, 1), 0));
    }),
  },
  MID: {
    args: 'text, start_num, num_chars',
    purpose: 'Characters from the middle of a text',
    family: 'text',
    german: 'TEIL',
    body: scalarFunction((args, context) => {
      const start = int(args, 1);
      if (start < 1) throw ERR.value;
      // From places counted from 1 to those counted from 0: start 3 and count 2 take slice(2, 4),
      // "cd" of "abcdef". A start behind the end gives an empty text.
      return new CpText(text(args, 0), context).slice(start - 1, start - 1 + count(args, 2));
    }),
  },
  REPLACE: {
    args: 'old_text, start_num, num_chars, new_text',
    purpose: 'A text with some characters replaced by their place',
    family: 'text',
    german: 'ERSETZEN',
    body: scalarFunction((args, context) => {
      const whole = new CpText(text(args, 0), context);
      const start = int(args, 1);
      if (start < 1) throw ERR.value;
      // For "abcdef" with start 3 and count 2 the rest is "ef", and "X" makes it "abXef". A start
      // behind the end leaves no rest, so the new text is appended.
      const rest = whole.slice(start - 1 + count(args, 2));
      return cellText(whole.slice(0, start - 1) + text(args, 3) + rest);
    }),
  },
  SUBSTITUTE: {
    args: 'text, old_text, new_text, [instance_num]',
    purpose: 'A text with one part replaced by another',
    family: 'text',
    german: 'WECHSELN',
    body: scalarFunction(substitute),
  },
  UPPER: {
    args: 'text',
    purpose: 'A text in capital letters',
    family: 'text',
    german: 'GROSS',
    body: scalarFunction(args => text(args, 0).toUpperCase()),
  },
  LOWER: {
    args: 'text',
    purpose: 'A text in small letters',
    family: 'text',
    german: 'KLEIN',
    body: scalarFunction(args => text(args, 0).toLowerCase()),
  },
  PROPER: {
    args: 'text',
    purpose: 'A text with capital initials',
    family: 'text',
    german: 'GROSS2',
    body: scalarFunction(args => proper(text(args, 0))),
  },
  TRIM: {
    args: 'text',
    purpose: 'A text without extra blanks',
    family: 'text',
    german: 'GLÄTTEN',
    body: scalarFunction(args => text(args, 0).replace(/ +/g, ' ').replace(/^ | $/g, '')),
  },
  // Control characters, which older programs left in texts.
  CLEAN: {
    args: 'text',
    purpose: 'A text without control characters',
    family: 'text',
    german: 'SÄUBERN',
    body: scalarFunction(args => text(args, 0).replace(/[\u0000-\u001f]/g, '')),
  },
  EXACT: {
    args: 'text1, text2',
    purpose: 'Whether two texts are the same, letter for letter',
    family: 'text',
    german: 'IDENTISCH',
    body: scalarFunction(args => text(args, 0) === text(args, 1)),
  },
  REPT: {
    args: 'text, number_times',
    purpose: 'A text repeated',
    family: 'text',
    german: 'WIEDERHOLEN',
    body: scalarFunction(args => {
      const part = text(args, 0);
      const times = count(args, 1);
      // Checked before repeating, so that a huge count never builds its text.
      if (part.length * times > longestCellText) throw ERR.value;
      return part.repeat(times);
    }),
  },
  CHAR: {
    args: 'number',
    purpose: 'The character with a code',
    family: 'text',
    german: 'ZEICHEN',
    body: scalarFunction(args => charOf(int(args, 0))),
  },
  CODE: {
    args: 'text',
    purpose: "The code of a text's first character",
    family: 'text',
    body: scalarFunction(args => {
      const value = text(args, 0);
      if (value === '') throw ERR.value;
      // Takes one place of the string: of an emoji that is half a pair, for which `codeOf` gives
      // 63.
      return codeOf(value[0]);
    }),
  },
  UNICHAR: {
    args: 'number',
    purpose: 'The character with a Unicode number',
    family: 'text',
    german: 'UNIZEICHEN',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const code = int(args, 0);
      // Without this check `String.fromCodePoint` would throw an error of its own, a RangeError,
      // for numbers beyond the last code point.
      if (code < 1 || code > 0x10ffff) throw ERR.value;
      // These numbers are halves of pairs and no characters by themselves, hence #N/A instead of
      // #VALUE!.
      if (code >= 0xd800 && code <= 0xdfff) throw ERR.na;
      return String.fromCodePoint(code);
    }),
  },
  UNICODE: {
    args: 'text',
    purpose: "The Unicode number of a text's first character",
    family: 'text',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const value = text(args, 0);
      if (value === '') throw ERR.value;
      // Reads a whole pair, unlike CODE, so an emoji gives its full number. The check for an empty
      // text is what makes the `!` hold.
      return value.codePointAt(0)!;
    }),
  },
  T: {
    args: 'value',
    purpose: 'A value when it is text, else nothing',
    family: 'text',
    body: rangeFunction(args => {
      const value = scalar(args, 0);
      return typeof value === 'string' ? value : '';
    }),
  },
  ENCODEURL: {
    args: 'text',
    purpose: 'A text as it stands in a web address',
    family: 'text',
    german: 'URLCODIEREN',
    stored: '_xlfn.',
    body: scalarFunction(args =>
      cellText(encodeURIComponent(text(args, 0).toWellFormed()).replace(/[!'()*]/g, escaped)),
    ),
  },
  CONCATENATE: {
    args: 'text1, [text2], …',
    purpose: 'Texts joined',
    family: 'compatibility',
    german: 'VERKETTEN',
    body: scalarFunction(args => cellText(args.map(({ value }) => toText(value)).join(''))),
  },
};
