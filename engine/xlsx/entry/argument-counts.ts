// Tells a person who enters a formula that a function in it has too few or too many arguments.
import { tr } from '#types/tr.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { lookup } from '#xlsx/functions/registry.ts';

/** What functions of the language itself need, which have no entry in the registry. */
const leastOfBuiltIns: Readonly<Record<string, number>> = {
  AGGREGATE: 3,
  AREAS: 1,
  CELL: 1,
  CHOOSE: 2,
  COLUMNS: 1,
  FORMULATEXT: 1,
  IF: 2,
  IFERROR: 2,
  IFNA: 2,
  IFS: 2,
  INDEX: 2,
  INDIRECT: 1,
  INFO: 1,
  ISFORMULA: 1,
  ISREF: 1,
  OFFSET: 3,
  ROWS: 1,
  SUBTOTAL: 2,
  SWITCH: 3,
};

/** The first fault in words; nothing when all functions can be called so. */
export function argumentFault(formula: FormulaNode): string | undefined {
  // Long sums are deep trees, so they are walked in a loop.
  const waiting = [formula];
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    const fault = node.k === 'call' && faultOfCall(node);
    if (fault) return fault;
    waiting.push(...partsOf(node).toReversed());
  }
  return undefined;
}

function faultOfCall({ name, args }: CallNode): string | undefined {
  const { min = leastOfBuiltIns[name] ?? 0, max = Number.POSITIVE_INFINITY } = lookup(name) ?? {};
  if (args.length < min) return tr('{name} needs more arguments between its brackets', { name });
  return args.length > max ? tr('{name} takes fewer arguments', { name }) : undefined;
}
