// Rules and checks have their formulas as the first of their cells reads them.
import type { LosslessNode } from '#core/lossless/node.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { changeFormulas } from './stored-formulas.ts';

/** Writes the formulas of an element anew that gets other ranges, where another cell is the first one then. */
export function followFirstCell(
  element: LosslessNode,
  before: readonly Range[],
  after: readonly Range[],
): void {
  const [from, to] = [firstCell(before), firstCell(after)];
  const [rows, columns] = [to.row - from.row, to.column - from.column];
  if (rows === 0 && columns === 0) return;
  changeFormulas(element, formula => formulaTranslator(formula)(rows, columns));
}
