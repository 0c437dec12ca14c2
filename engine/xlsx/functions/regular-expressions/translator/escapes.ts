// What stands behind a backslash, inside and outside of brackets.
import type { Accepts } from '#xlsx/functions/regular-expressions/engine/tree.ts';
import { inAnyCase, not, shortClasses, unicodeProperty } from './characters.ts';
import { type Flags, fail, type PatternReader } from './reader.ts';

/** One character, or a set of them. */
export type Item = { readonly code: number } | { readonly accepts: Accepts };

const controls: Readonly<Record<string, number>> = { a: 7, f: 12, t: 9, n: 10, r: 13, v: 11 };
const hexDigits: Readonly<Record<string, number>> = { x: 2, u: 4, U: 8 };

/** Digits of a fixed number, or one to eight in braces. */
function hexCode(reader: PatternReader, count: number): number {
  const braced = reader.take('{');
  const digits = braced ? reader.until('}') : Array.from({ length: count }, () => reader.next()).join('');
  if (!/^[0-9a-f]{1,8}$/i.test(digits)) fail();
  const code = Number.parseInt(digits, 16);
  return code > 0x10ffff || (code >= 0xd800 && code <= 0xdfff) ? fail() : code;
}

function propertyClass(reader: PatternReader, negated: boolean): Accepts {
  const first = reader.next();
  const body = first === '{' ? reader.until('}') : first;
  const [, name, sign, value] = /^([^:=!]*)(!=|[:=])?(.*)$/s.exec(body) ?? fail();
  const accepts = unicodeProperty(name, sign && value) ?? fail();
  return negated !== (sign === '!=') ? not(accepts) : accepts;
}

/** The item behind a backslash that was read. */
export function escapedItem(reader: PatternReader, flags: Flags): Item {
  const letter = reader.next();
  if (Object.hasOwn(controls, letter)) return { code: controls[letter] };
  if (Object.hasOwn(hexDigits, letter)) return { code: hexCode(reader, hexDigits[letter]) };
  if (letter === 'p' || letter === 'P') {
    const accepts = propertyClass(reader, letter === 'P');
    return { accepts: flags.i ? inAnyCase(accepts) : accepts };
  }
  if (/^[dsw]$/i.test(letter)) {
    const lower = letter.toLowerCase() as 'd' | 's' | 'w';
    const accepts = shortClasses[flags.u ? 'unicode' : 'ascii'][lower];
    return { accepts: letter === lower ? accepts : not(accepts) };
  }
  // Signs may always be escaped; letters and digits are kept for escapes of their own.
  return /^[!-/:;=?@[-`{-~\s]$/.test(letter) ? { code: letter.codePointAt(0)! } : fail();
}
