// Lengths as people read and type them, in one unit everywhere: that of their region, unless they chose another one.

import { Store } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';

export type LengthUnit = 'cm' | 'in';

/** Countries that measure in inches; all others do in centimeters. */
const inInches = ['US', 'PR', 'LR', 'MM'];

/** By a language tag such as `en-CA`. */
export const regionalUnit = (locale: string): LengthUnit =>
  inInches.includes(new Intl.Locale(locale).maximize().region ?? '') ? 'in' : 'cm';

/** The unit in force. */
export const lengthUnit = new Store<LengthUnit>(regionalUnit(globalThis.navigator?.language ?? 'en'));

/** The sign before decimals, as the region writes numbers. */
export const decimalSign = new Store<'.' | ','>('.');

/** A number as fields show it, with two decimals at most. */
export const decimalText = (value: number): string =>
  String(Math.round(value * 100) / 100).replace('.', decimalSign.state());

/** A typed number, with thousands marked as the region does; either sign stands before decimals otherwise. */
export function readDecimal(text: string): number | undefined {
  const [groups, decimal] = decimalSign.state() === ',' ? ['.', ','] : [',', '\\.'];
  const grouped = new RegExp(`^\\s*[+-]?[1-9]\\d{0,2}(?:[${groups}’\\s]\\d{3})+(?:${decimal}\\d*)?\\s*$`);
  const digits = grouped.test(text) ? text.replace(new RegExp(`[${groups}’\\s]`, 'g'), '') : text;
  const value = Number(digits.replace(',', '.'));
  return text.trim() !== '' && Number.isFinite(value) ? value : undefined;
}

/** Such as `0.5 pt`: lines and letters are measured in points everywhere. */
export const pointsText = (points: number): string => tr('{points} pt', { points: decimalText(points) });

const pointsIn: Readonly<Record<string, number>> = {
  pt: 1,
  px: 0.75,
  mm: 72 / 25.4,
  cm: 72 / 2.54,
  in: 72,
  '"': 72,
  '″': 72,
};

export const pointsPerUnit = (): number => pointsIn[lengthUnit.state()]!;

/** Such as `2.5 cm`, or `1″`. */
export function lengthText(points: number): string {
  const value = decimalText(points / pointsPerUnit());
  return lengthUnit.state() === 'in' ? `${value}″` : `${value} cm`;
}

/** A typed length in points: in the unit in force, unless another one stands behind it. Nothing for other text. */
export function readLength(text: string): number | undefined {
  const [, number, unit] = /^\s*(-?\d*[.,]?\d+)\s*(pt|px|mm|cm|in|"|″)?\s*$/i.exec(text) ?? [];
  if (number === undefined) return undefined;
  return Number(number.replace(',', '.')) * (unit ? pointsIn[unit.toLowerCase()]! : pointsPerUnit());
}

/** What a ribbon offers to choose from; other lengths are typed. */
export const usualLengths = (): readonly string[] =>
  (lengthUnit.state() === 'in' ? [0.25, 0.5, 0.75, 1, 1.5, 2, 3] : [0.5, 1, 1.5, 2, 3, 5, 8]).map(length =>
    lengthText(length * pointsPerUnit()),
  );
