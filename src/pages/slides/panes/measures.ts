// Lengths as a person reads and writes them.

/** In the deck's unit: pixels of 1/96 inch. */
const unitsPerInch = 96;

const usesInches = /-(?:US|LR|MM)$/i.test(globalThis.navigator?.language ?? '');

/** The unit in which panes show lengths. */
export const shownUnit = usesInches ? 'in' : 'cm';

const unitsIn: Readonly<Record<string, number>> = {
  cm: unitsPerInch / 2.54,
  mm: unitsPerInch / 25.4,
  in: unitsPerInch,
  '"': unitsPerInch,
  pt: unitsPerInch / 72,
  px: 1,
};

export function shownLength(units: number): string {
  return `${Math.round((units / unitsIn[shownUnit]!) * 100) / 100} ${shownUnit}`;
}

/** A typed length, also in another unit such as `12 pt`; nothing for any other text. */
export function readLength(text: string): number | undefined {
  const [, number, unit = shownUnit] = /^\s*(-?[\d.,]+)\s*([a-z"]+)?\s*$/i.exec(text) ?? [];
  const value = Number(number?.replace(',', '.') || Number.NaN);
  const scale = unitsIn[unit.toLowerCase()];
  return Number.isFinite(value) && scale ? value * scale : undefined;
}
