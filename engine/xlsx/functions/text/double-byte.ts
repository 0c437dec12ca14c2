// Texts by bytes, and the two widths of letters and kana. Only Japanese, Chinese and Korean regions know them; elsewhere
// every character counts as one byte and keeps its width.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { int, num, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { cellText, characterFunctions } from './characters.ts';
import { findFunctions, searchPattern } from './find.ts';
import { narrowKana, wideKana } from './kana.ts';

type Args = readonly FunctionArgument[];

/**
 * Asks for the locale at each call, so the answer follows the current one. The word boundary
 * accepts "ja" and "ja-JP" but no longer tag that merely begins alike; without a tag bytes don't
 * count.
 */
const countsBytes = () => /^(?:ja|zh|ko)\b/i.test(formulaLocale().tag ?? '');

/** Latin letters and narrow kana take one byte, all others two. */
const byteWidth = (character: string) => (/[\0-\x7f\uff61-\uff9f]/.test(character) ? 1 : 2);

/**
 * Goes by whole characters, so an emoji adds two bytes and not two for each half: "日本a" has 5.
 */
const byteLength = (value: string) => [...value].reduce((sum, character) => sum + byteWidth(character), 0);

/** So many bytes from a place on; of a character that is cut in half a blank remains. */
function byteSlice(value: string, start: number, count: number): string {
  let at = 0;
  let result = '';
  for (const character of value) {
    const end = at + byteWidth(character);
    // How many bytes of the character lie in the window. Of "日本" from byte 1 on, two bytes catch
    // one half of each character, so the result is two blanks.
    const inside = Math.min(end, start + count) - Math.max(at, start);
    if (inside > 0) result += inside === end - at ? character : ' '.repeat(inside);
    at = end;
    if (at >= start + count) break;
  }
  return result;
}

function count(args: Args, index: number, fallback?: number): number {
  const value = int(args, index, fallback);
  if (value < 0) throw ERR.value;
  return value;
}

/**
 * From a place counted from 1 to an offset counted from 0; unlike a count, 0 is refused.
 */
function place(args: Args, index: number): number {
  const value = int(args, index);
  if (value < 1) throw ERR.value;
  return value - 1;
}

/**
 * Turns the start from bytes into a character, searches by characters, and turns the find back
 * into bytes.
 */
function findByte(args: Args, wildcards: boolean): number {
  const [part, whole] = [text(args, 0), text(args, 1)];
  const start = num(args, 2, 1);
  // The `Math.max` lets a start of 1 pass in an empty text; the negation refuses NaN.
  if (!(start >= 1) || start > Math.max(byteLength(whole), 1)) throw ERR.value;
  if (part === '') return Math.trunc(start);
  const characters = [...whole];
  // Where each character begins in bytes, with the total at the end: "日a本" gives 0, 2, 3, 5.
  const offsets = [0];
  for (const character of characters) offsets.push(offsets.at(-1)! + byteWidth(character));
  // A start in the second half of a wide character moves on to the next: in "日a本" start 2 begins
  // at "a".
  const from = offsets.findIndex(offset => offset >= Math.trunc(start) - 1);
  const found = wildcards
    ? searchPattern(part, whole, from)
    : characters.findIndex((_, at) => at >= from && characters.slice(at).join('').startsWith(part));
  // The two searches report a miss differently, as undefined or -1. A match behind the last
  // character counts as a miss too.
  if (found === undefined || found < 0 || found >= characters.length) throw ERR.value;
  // "本" in "日a本" is character 2 at offset 3, so the answer is 4.
  return offsets[found] + 1;
}

const ideographicSpace = '\u3000';
/**
 * The wide forms of ! to ~ stand in Unicode in the same order, at this fixed distance: A is 0x41
 * and its wide form 0xff21. The blank doesn't follow the rule and is replaced by itself.
 */
const wideToNarrow = 0xfee0;

function narrow(value: string): string {
  const letters = value
    .replaceAll(ideographicSpace, ' ')
    .replace(/[\uff01-\uff5e]/g, letter => String.fromCharCode(letter.charCodeAt(0) - wideToNarrow));
  return narrowKana(letters);
}

/**
 * The reverse of `narrow`. The range begins at !, so the blank isn't shifted.
 */
function widen(value: string): string {
  const letters = value
    .replaceAll(' ', ideographicSpace)
    .replace(/[!-~]/g, letter => String.fromCharCode(letter.charCodeAt(0) + wideToNarrow));
  return wideKana(letters);
}

/** The function that counts bytes, where bytes count, and else its twin for characters. */
const byBytes = (run: (args: Args) => string | number, twin: string) =>
  scalarFunction((args, context) =>
    countsBytes() ? run(args) : (characterFunctions[twin] ?? findFunctions[twin]).body.run(args, context),
  );

/**
 * Each twin must be a name in `characterFunctions` or `findFunctions`, as it is looked up only
 * when the formula runs. ASC and DBCS have none and hand back the text unchanged where bytes don't
 * count.
 */
export const doubleByteFunctions: FunctionTable = {
  LENB: {
    args: 'text',
    purpose: 'How many bytes a text has',
    family: 'text',
    german: 'LÄNGEB',
    body: byBytes(args => byteLength(text(args, 0)), 'LEN'),
  },
  LEFTB: {
    args: 'text, [num_bytes]',
    purpose: 'The first bytes of a text',
    family: 'text',
    german: 'LINKSB',
    body: byBytes(args => byteSlice(text(args, 0), 0, count(args, 1, 1)), 'LEFT'),
  },
  RIGHTB: {
    args: 'text, [num_bytes]',
    purpose: 'The last bytes of a text',
    family: 'text',
    german: 'RECHTSB',
    body: byBytes(args => {
      const [whole, bytes] = [text(args, 0), count(args, 1, 1)];
      // The last 3 bytes of "日本" begin in the middle of the first character, so the result is a
      // blank and "本".
      return byteSlice(whole, Math.max(byteLength(whole) - bytes, 0), bytes);
    }, 'RIGHT'),
  },
  MIDB: {
    args: 'text, start_num, num_bytes',
    purpose: 'Bytes from the middle of a text',
    family: 'text',
    german: 'TEILB',
    body: byBytes(args => byteSlice(text(args, 0), place(args, 1), count(args, 2)), 'MID'),
  },
  REPLACEB: {
    args: 'old_text, start_num, num_bytes, new_text',
    purpose: 'A text with some bytes replaced by their place',
    family: 'text',
    german: 'ERSETZENB',
    body: byBytes(args => {
      const [whole, start, bytes] = [text(args, 0), place(args, 1), count(args, 2)];
      // The full length is more than remains, which is harmless, as the slice ends with the text.
      // Characters cut at either edge leave blanks: one byte at place 2 of "日本" replaced by "x"
      // gives " x本".
      const rest = byteSlice(whole, start + bytes, byteLength(whole));
      return cellText(byteSlice(whole, 0, start) + text(args, 3) + rest);
    }, 'REPLACE'),
  },
  FINDB: {
    args: 'find_text, within_text, [start_num]',
    purpose: 'Where a text stands in another, in bytes',
    family: 'text',
    german: 'FINDENB',
    body: byBytes(args => findByte(args, false), 'FIND'),
  },
  SEARCHB: {
    args: 'find_text, within_text, [start_num]',
    purpose: 'Where a text stands in another, in bytes, with ? and * for any',
    family: 'text',
    german: 'SUCHENB',
    body: byBytes(args => findByte(args, true), 'SEARCH'),
  },
  ASC: {
    args: 'text',
    purpose: 'Wide letters and kana made narrow',
    family: 'text',
    body: scalarFunction(args => (countsBytes() ? narrow(text(args, 0)) : text(args, 0))),
  },
  DBCS: {
    args: 'text',
    purpose: 'Narrow letters and kana made wide',
    family: 'text',
    body: scalarFunction(args => (countsBytes() ? widen(text(args, 0)) : text(args, 0))),
  },
};
