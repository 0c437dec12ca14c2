// Complex numbers are texts in cells: "3+4i".
import { numberToText } from '#formats/number-format/general-text.ts';
import { strictNumber } from '#formats/typed/plain-number.ts';
import type { FormulaValue } from '#xlsx/formula/values/arr.ts';
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';

export interface Complex {
  readonly re: number;
  readonly im: number;
}

/** The letter of the imaginary part; nothing where a text has none. */
export type Suffix = 'i' | 'j' | undefined;

function real(text: string): number {
  const value = strictNumber(text);
  if (value === undefined) throw ERR.num;
  return value;
}

function parseComplex(text: string): { readonly value: Complex; readonly suffix: Suffix } {
  if (text === '') return { value: { re: 0, im: 0 }, suffix: undefined };
  const last = text.at(-1);
  if (last !== 'i' && last !== 'j') return { value: { re: real(text), im: 0 }, suffix: undefined };
  const body = text.slice(0, -1);
  // The last sign that belongs to no exponent begins the imaginary part.
  const split = /^(.*[^eE+-])([+-].*)$/.exec(body) ?? [body, '', body];
  const [, first, second] = split;
  const im = second === '' || second === '+' ? 1 : second === '-' ? -1 : real(second);
  return { value: { re: first === '' ? 0 : real(first), im }, suffix: last };
}

/** With a point in every region: these functions read it back. */
export function fmtComplex({ re, im }: Complex, suffix: Suffix = 'i'): string {
  if (!Number.isFinite(re) || !Number.isFinite(im)) throw ERR.num;
  if (im === 0) return numberToText(re);
  const size = im === 1 ? '' : im === -1 ? '-' : numberToText(im);
  return `${re === 0 ? '' : numberToText(re)}${re !== 0 && im > 0 ? '+' : ''}${size}${suffix}`;
}

export const complexOf = (value: FormulaValue) => parseComplex(toText(value));
