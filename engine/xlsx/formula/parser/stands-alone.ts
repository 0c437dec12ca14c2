// Whether a formula can leave its workbook.
import { type FormulaNode, partsOf } from './node.ts';
import { parse } from './parse.ts';

/** What another workbook has as well. */
export interface KnownThere {
  /** By what stands before the "!" of a reference. */
  sheet(prefix: string): boolean;
  name(name: string): boolean;
  /** A table; one without a name is that of the formula’s own cell. */
  table?(name: string): boolean;
}

const nothing: KnownThere = { sheet: () => false, name: () => false };

/** Whether the formula means the same elsewhere: it names only cells of its own sheet, and what is known there. */
export function standsAlone(formula: string, there = nothing): boolean {
  try {
    const tree = parse(formula);
    const own = new Set(parametersIn(tree));
    const isFree = (node: FormulaNode): boolean => {
      if (node.k === 'name') return own.has(node.name.toLowerCase()) || there.name(node.name);
      if (node.k === 'struct') return node.book === undefined && there.table?.(node.ref.table) === true;
      if (node.k === 'ref' && node.ref.sheet !== undefined) return there.sheet(node.ref.sheet);
      return partsOf(node).every(isFree);
    };
    return isFree(tree);
  } catch {
    // What can't be read here can't be looked through either.
    return false;
  }
}

/** The names that LET and LAMBDA give to values. */
function parametersIn(node: FormulaNode): readonly string[] {
  const below = partsOf(node).flatMap(parametersIn);
  if (node.k !== 'call' || !['LET', 'LAMBDA'].includes(node.name)) return below;
  const named = node.args.slice(0, -1).filter((_, at) => node.name === 'LAMBDA' || at % 2 === 0);
  return [...below, ...named.flatMap(each => (each.k === 'name' ? each.name.toLowerCase() : []))];
}
