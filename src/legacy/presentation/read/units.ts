// Lengths in old presentations count in 576ths of an inch.

export const emuPerUnit = 914_400 / 576;

export const emuOf = (units: number): number => Math.round(units * emuPerUnit);
