// A formula's result as its cell holds it.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { type Cell, isPlainFormula, plainFormula } from '#xlsx/model/cell.ts';

/** The cell with a calculated value; the same record when it already shows that value. */
export function withResult(cell: Cell, result: Scalar): Cell {
  const value = result instanceof FormulaError ? result.code : (result ?? 0);
  const valueType =
    result instanceof FormulaError
      ? 'e'
      : typeof value === 'string'
        ? 'str'
        : typeof value === 'boolean'
          ? 'b'
          : 'n';
  if (cell.value === value && cell.valueType === valueType && !cell.uncached) return cell;
  if (isPlainFormula(cell)) return plainFormula(cell, value, valueType);
  const { uncached, valueMetadata, ...kept } = cell;
  return { ...kept, value, valueType };
}
