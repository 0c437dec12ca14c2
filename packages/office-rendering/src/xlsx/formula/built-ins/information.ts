// Functions that tell of a cell's formula.
import { type BuiltIn, Ref } from '#xlsx/formula/evaluate/context.ts';
import { displayFormula } from '#xlsx/formula/language/stored-form.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';

/**
 * Needs the reference itself, not its value. Of a range or several areas only the top left cell of
 * the first area counts; a cell without a formula gives #N/A.
 */
const FORMULATEXT: BuiltIn = (evaluation, [node]) => {
  const value = node && evaluation.eval(node);
  if (!(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.na;
  const [{ sheet, top, left }] = value.areas;
  const formula = evaluation.host.formula(sheet, top, left);
  return formula === undefined ? ERR.na : `=${displayFormula(formula)}`;
};

/**
 * Looks at the same one cell as FORMULATEXT, but a cell without a formula is a plain FALSE here,
 * and an argument that is no reference gives #VALUE!.
 */
const ISFORMULA: BuiltIn = (evaluation, [node]) => {
  const value = node && evaluation.eval(node);
  if (!(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.value;
  const [{ sheet, top, left }] = value.areas;
  return evaluation.host.formula(sheet, top, left) !== undefined;
};

export const informationFunctions: Readonly<Record<string, BuiltIn>> = { FORMULATEXT, ISFORMULA };
