// Lengths as people of a region measure them.

const inInches = /^(?:en-US|en-CA|es-US|en$)/.test(navigator.language);

export const lengthUnit = inInches ? '″' : 'cm';
const pointsPerUnit = inInches ? 72 : 72 / 2.54;

export const inUnits = (points: number): number => points / pointsPerUnit;
export const inPoints = (length: number): number => length * pointsPerUnit;
