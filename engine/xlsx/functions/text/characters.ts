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
export const longestCellText = 32_767;

export function cellText(value: string): string {
  if (value.length > longestCellText) throw ERR.value;
  return value;
}

function count(args: readonly FunctionArgument[], index: number, fallback?: number): number {
  const value = int(args, index, fallback);
  if (value < 0) throw ERR.value;
  return value;
}

/** Every occurrence of a part replaced, or only the one of that number. */
function substitute(args: readonly FunctionArgument[]): string {
  const [whole, part, by] = [text(args, 0), text(args, 1), text(args, 2)];
  const number = has(args, 3) ? num(args, 3) : undefined;
  if (number !== undefined && !(number >= 1)) throw ERR.value;
  if (part === '') return whole;
  if (number === undefined) return cellText(whole.replaceAll(part, () => by));
  let at = whole.indexOf(part);
  for (let left = Math.trunc(number); left > 1 && at >= 0; left--) at = whole.indexOf(part, at + part.length);
  return at < 0 ? whole : cellText(whole.slice(0, at) + by + whole.slice(at + part.length));
}

/** Windows' characters 128 to 159, which Unicode has elsewhere. */
const windows = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ';

function charOf(code: number): string {
  if (code < 1 || code > 255) throw ERR.value;
  return code >= 128 && code < 160 ? windows[code - 128] : String.fromCharCode(code);
}

function codeOf(character: string): number {
  const at = windows.indexOf(character);
  if (at >= 0) return at + 128;
  const code = character.charCodeAt(0);
  return code < 256 ? code : 63;
}

/** Each first letter large, all others small; a letter is first where none stands before it. */
function proper(value: string): string {
  return value.toLowerCase().replace(/(?<!\p{L})\p{L}/gu, letter => letter.toUpperCase());
}

/** Signs that mean something in some addresses. */
const escaped = (sign: string) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`;

export const characterFunctions: FunctionTable = {
  LEN: scalarFunction(1, 1, (args, context) => new CpText(text(args, 0), context).length),
  LEFT: scalarFunction(1, 2, (args, context) =>
    new CpText(text(args, 0), context).slice(0, count(args, 1, 1)),
  ),
  RIGHT: scalarFunction(1, 2, (args, context) => {
    const whole = new CpText(text(args, 0), context);
    return whole.slice(Math.max(whole.length - count(args, 1, 1), 0));
  }),
  MID: scalarFunction(3, 3, (args, context) => {
    const start = int(args, 1);
    if (start < 1) throw ERR.value;
    return new CpText(text(args, 0), context).slice(start - 1, start - 1 + count(args, 2));
  }),
  REPLACE: scalarFunction(4, 4, (args, context) => {
    const whole = new CpText(text(args, 0), context);
    const start = int(args, 1);
    if (start < 1) throw ERR.value;
    const rest = whole.slice(start - 1 + count(args, 2));
    return cellText(whole.slice(0, start - 1) + text(args, 3) + rest);
  }),
  SUBSTITUTE: scalarFunction(3, 4, substitute),
  UPPER: scalarFunction(1, 1, args => text(args, 0).toUpperCase()),
  LOWER: scalarFunction(1, 1, args => text(args, 0).toLowerCase()),
  PROPER: scalarFunction(1, 1, args => proper(text(args, 0))),
  TRIM: scalarFunction(1, 1, args => text(args, 0).replace(/ +/g, ' ').replace(/^ | $/g, '')),
  // Control characters, which older programs left in texts.
  CLEAN: scalarFunction(1, 1, args => text(args, 0).replace(/[\u0000-\u001f]/g, '')),
  EXACT: scalarFunction(2, 2, args => text(args, 0) === text(args, 1)),
  REPT: scalarFunction(2, 2, args => {
    const part = text(args, 0);
    const times = count(args, 1);
    if (part.length * times > longestCellText) throw ERR.value;
    return part.repeat(times);
  }),
  CHAR: scalarFunction(1, 1, args => charOf(int(args, 0))),
  CODE: scalarFunction(1, 1, args => {
    const value = text(args, 0);
    if (value === '') throw ERR.value;
    return codeOf(value[0]);
  }),
  UNICHAR: scalarFunction(1, 1, args => {
    const code = int(args, 0);
    if (code < 1 || code > 0x10ffff) throw ERR.value;
    if (code >= 0xd800 && code <= 0xdfff) throw ERR.na;
    return String.fromCodePoint(code);
  }),
  UNICODE: scalarFunction(1, 1, args => {
    const value = text(args, 0);
    if (value === '') throw ERR.value;
    return value.codePointAt(0)!;
  }),
  T: rangeFunction(1, 1, args => {
    const value = scalar(args, 0);
    return typeof value === 'string' ? value : '';
  }),
  ENCODEURL: scalarFunction(1, 1, args =>
    cellText(encodeURIComponent(text(args, 0).toWellFormed()).replace(/[!'()*]/g, escaped)),
  ),
  CONCATENATE: scalarFunction(1, 255, args => cellText(args.map(({ value }) => toText(value)).join(''))),
};
