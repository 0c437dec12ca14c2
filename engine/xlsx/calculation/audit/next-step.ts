// Which part of a formula is calculated next when a person watches, and the tree once its value has taken its place.

import { isScalarArg } from '#xlsx/formula/evaluate/call.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { lookup } from '#xlsx/functions/registry.ts';

/** Their parts mean something only within them, such as the names that LET gives. */
const undivided = new Set(['GROUPBY', 'LAMBDA', 'LET', 'PIVOTBY']);
/** The last argument is a function that they call themselves. */
const callers = new Set(['BYCOL', 'BYROW', 'MAKEARRAY', 'MAP', 'REDUCE', 'SCAN']);
/** Functions of the language itself that need only the values of their arguments. */
const choosers = new Set(['CHOOSE', 'IF', 'IFERROR', 'IFNA', 'IFS', 'SWITCH']);
const referring = new Set(['INDEX', 'INDIRECT', 'OFFSET', 'TRIMRANGE']);

/** Innermost first and from left to right; nothing when the node is a value. */
export function nextStep(node: FormulaNode): FormulaNode | undefined {
  if (isValue(node)) return undefined;
  if (isReference(node)) return node;
  for (const part of dividedParts(node)) {
    const next = nextStep(part);
    if (next) return next;
  }
  return node;
}

/** The tree with one node, found by identity, replaced. */
export function replaceNode(tree: FormulaNode, target: FormulaNode, by: FormulaNode): FormulaNode {
  const replaced = (node: FormulaNode) => replaceNode(node, target, by);
  if (tree === target) return by;
  switch (tree.k) {
    case 'paren':
    case 'un':
      return { ...tree, e: replaced(tree.e) };
    case 'bin':
      return { ...tree, a: replaced(tree.a), b: replaced(tree.b) };
    case 'call':
      return { ...tree, args: tree.args.map(replaced) };
    default:
      return tree;
  }
}

const isValue = ({ k }: FormulaNode) => ['num', 'str', 'bool', 'err', 'missing', 'array'].includes(k);

function isReference(node: FormulaNode): boolean {
  switch (node.k) {
    case 'ref':
    case 'struct':
    case 'name':
      return true;
    case 'paren':
      return isReference(node.e);
    case 'un':
      return node.op === '#';
    case 'bin':
      return [':', ' ', ','].includes(node.op);
    default:
      return false;
  }
}

/** The parts that have values of their own before the node has one. */
function dividedParts(node: FormulaNode): readonly FormulaNode[] {
  if (node.k === 'invoke') return [];
  if (node.k === 'un' && node.op === '@' && isReference(node.e)) return [];
  return node.k === 'call' ? dividedArguments(node) : partsOf(node);
}

function dividedArguments({ name, args }: CallNode): readonly FormulaNode[] {
  if (undivided.has(name)) return [];
  // Neither branch is calculated before it is chosen.
  if (name === 'IF') return args.slice(0, 1);
  const own = callers.has(name) ? args.slice(0, -1) : args;
  return own.filter((part, index) => {
    const refers = isReference(part) || (part.k === 'call' && referring.has(part.name));
    return !refers || takesValue(name, index);
  });
}

/** Other arguments see more of a reference than its values: where it is, or which of its cells hold texts. */
function takesValue(name: string, index: number): boolean {
  const spec = lookup(name);
  return spec ? isScalarArg(spec, index) : choosers.has(name);
}
