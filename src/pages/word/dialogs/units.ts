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

export const inUnits = (points: number): number => points / pointsPerUnit;
export const inPoints = (length: number): number => length * pointsPerUnit;
