// The region in which formulas turn text into numbers and numbers into text while they are calculated.
import type { DateSystem } from '#formats/dates/serials.ts';

export interface FormulaLocale {
  /** A BCP 47 tag; nothing stands for en-US. */
  readonly tag?: string;
  readonly system: DateSystem;
}

let active: FormulaLocale = { system: 1900 };

export function formulaLocale(): FormulaLocale {
  return active;
}

/** Runs a calculation in that region and date system. */
export function inFormulaLocale<T>(locale: FormulaLocale, run: () => T): T {
  const before = active;
  active = locale;
  try {
    return run();
  } finally {
    active = before;
  }
}
