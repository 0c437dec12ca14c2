// The value of a formula in a line of text, for lists and previews.
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { Arr, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';

const longest = 60;

/** Cut short; empty for a stored formula that can't be calculated. */
export function shownResult(
  { book, editor }: SheetSession,
  formula: string,
  site: { readonly sheet: number; readonly row: number; readonly column: number },
): string {
  try {
    const text = valueText(evaluateFormulaValue(formula, new WorkbookHost(book, editor.options), site));
    return text.length > longest ? `${text.slice(0, longest)}...` : text;
  } catch (error) {
    if (error instanceof UnsupportedFormula) return '';
    throw error;
  }
}

function valueText(value: FormulaValue): string {
  if (!(value instanceof Arr)) return scalarText(value);
  const rows = Array.from({ length: Math.min(value.rows, longest) }, (_, row) =>
    value.rowAt(row).slice(0, longest).map(scalarText).join(','),
  );
  return `{${rows.join(';')}}`;
}

/** An empty cell counts as 0 wherever a formula reads it. */
function scalarText(value: Scalar): string {
  if (value === null) return '0';
  if (value instanceof FormulaError) return value.code;
  if (typeof value === 'string') return `"${value}"`;
  return withoutMarks(formatNumberValueWithFill(value, 'General'));
}
