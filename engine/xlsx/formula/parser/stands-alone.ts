// Whether a formula can leave its workbook.
import { type FormulaNode, partsOf } from './node.ts';
import { parse } from './parse.ts';

/** Whether the formula means the same in every workbook: it names only cells of its own sheet. */
export function standsAlone(formula: string): boolean {
  const isFree = (node: FormulaNode): boolean => {
    if (node.k === 'name' || node.k === 'struct') return false;
    if (node.k === 'ref' && node.ref.sheet !== undefined) return false;
    return partsOf(node).every(isFree);
  };
  try {
    return isFree(parse(formula));
  } catch {
    // What can't be read here can't be looked through either.
    return false;
  }
}
