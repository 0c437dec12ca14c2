// Tells a person who enters a formula that a function in it has too few or too many arguments.
import { tr } from '#types/tr.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { countsOf } from '#xlsx/functions/registry.ts';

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
  const counts = countsOf(name);
  if (!counts) return undefined;
  const { min, max } = counts;
  if (args.length < min) return tr('{name} needs more arguments between its brackets', { name });
  return args.length > max ? tr('{name} takes fewer arguments', { name }) : undefined;
}
