// Error values. They are values like any other: operators and functions pass them on.

export class FormulaError {
  /** As the cell shows it: "#N/A". Errors of one code are the same error. */
  readonly code: string;

  constructor(code: string) {
    this.code = code;
  }
}

export const ERR = {
  null: new FormulaError('#NULL!'),
  div0: new FormulaError('#DIV/0!'),
  value: new FormulaError('#VALUE!'),
  ref: new FormulaError('#REF!'),
  name: new FormulaError('#NAME?'),
  num: new FormulaError('#NUM!'),
  na: new FormulaError('#N/A'),
  spill: new FormulaError('#SPILL!'),
  calc: new FormulaError('#CALC!'),
} as const;

/** The formula can't be calculated here; its cell keeps the result that it has, and shows the error without one. */
export class UnsupportedFormula extends Error {
  override name = 'UnsupportedFormula';
  readonly shown: FormulaError;

  constructor(message: string, shown: FormulaError = ERR.na) {
    super(message);
    this.shown = shown;
  }
}

const byCode = new Map<string, FormulaError>(Object.values(ERR).map(error => [error.code, error]));
const order = [...byCode.keys()];

/** The error that a cell stores by its text. Codes that only newer programs know are kept too. */
export function storedError(code: string): FormulaError {
  const known = byCode.get(code);
  if (known) return known;
  const made = new FormulaError(code);
  byCode.set(code, made);
  return made;
}

/** The error that a text spells, in any case; nothing for other text. */
export function parseError(text: string): FormulaError | undefined {
  return byCode.get(text.toUpperCase());
}

/** The number that ERROR.TYPE gives, and by which errors are sorted. */
export function errorNumber({ code }: FormulaError): number {
  const index = order.indexOf(code);
  if (index < 0) return order.length + 1;
  return code === '#SPILL!' ? 9 : code === '#CALC!' ? 14 : index + 1;
}
