// Lengths as people of a region measure them.
import type { FormField } from './form-dialog.tsx';

export const lengthField = (id: string, label: string, points: number, least = 0): FormField => ({
  id,
  label,
  kind: 'number',
  value: inUnits(points),
  unit: lengthUnit,
  least,
  most: 60,
});

const inInches = /^(?:en-US|en-CA|es-US|en$)/.test(navigator.language);

export const lengthUnit = inInches ? '″' : 'cm';
const pointsPerUnit = inInches ? 72 : 72 / 2.54;
const suffix = inInches ? lengthUnit : ` ${lengthUnit}`;

export const inUnits = (points: number): number => points / pointsPerUnit;
export const inPoints = (length: number): number => length * pointsPerUnit;

/** As the ribbon shows lengths, and offers some. */
export const shownLength = (points: number): string => `${Math.round(inUnits(points) * 100) / 100}${suffix}`;
export const usualLengths: readonly string[] = (
  inInches ? [0.25, 0.5, 0.75, 1, 1.5, 2, 3] : [0.5, 1, 1.5, 2, 3, 5, 8]
).map(length => `${length}${suffix}`);

const units: Readonly<Record<string, number>> = {
  pt: 1,
  mm: 72 / 25.4,
  cm: 72 / 2.54,
  in: 72,
  '"': 72,
  '″': 72,
};

/** A length that a person typed, in points: in the region's unit, unless another one stands behind it. */
export function typedLength(text: string | undefined): number | undefined {
  const [, length, unit = ''] = /^\s*(\d*[.,]?\d+)\s*(pt|mm|cm|in|"|″)?\s*$/i.exec(text ?? '') ?? [];
  if (length === undefined) return undefined;
  return Number(length.replace(',', '.')) * (units[unit.toLowerCase()] ?? pointsPerUnit);
}
