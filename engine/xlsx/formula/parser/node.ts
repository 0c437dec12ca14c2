// The tree of a formula. Trees never change, so all cells with the same formula share one.

import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import type { StructuredReference } from '#xlsx/formula/language/structured.ts';
import type { Arr } from '#xlsx/formula/values/arr.ts';
import type { FormulaError } from '#xlsx/formula/values/errors.ts';
import type { BinaryOperator } from '#xlsx/formula/values/operators.ts';

export type FormulaNode =
  | { readonly k: 'num'; readonly v: number }
  | { readonly k: 'str'; readonly v: string }
  | { readonly k: 'bool'; readonly v: boolean }
  | { readonly k: 'err'; readonly v: FormulaError }
  /** An argument left empty. */
  | { readonly k: 'missing' }
  | { readonly k: 'paren'; readonly e: FormulaNode }
  /** An array constant. */
  | { readonly k: 'array'; readonly v: Arr }
  | ReferenceNode
  /** A defined name, a parameter, or a table. */
  | { readonly k: 'name'; readonly name: string }
  | { readonly k: 'struct'; readonly ref: StructuredReference; readonly book?: string }
  | { readonly k: 'un'; readonly op: '-' | '+' | '@' | '%' | '#'; readonly e: FormulaNode }
  | { readonly k: 'bin'; readonly op: BinaryOperator; readonly a: FormulaNode; readonly b: FormulaNode }
  | CallNode
  /** A LAMBDA that is called at once. */
  | { readonly k: 'invoke'; readonly callee: FormulaNode; readonly args: readonly FormulaNode[] };

export interface ReferenceNode {
  readonly k: 'ref';
  readonly ref: FormulaReference;
}

export interface CallNode {
  readonly k: 'call';
  /** In capitals, without prefixes of storage. */
  readonly name: string;
  readonly args: readonly FormulaNode[];
  /** A newer function that was stored without its prefix: other programs don't know it so either. */
  readonly unprefixed: boolean;
}

/** The nodes directly below one. */
export function partsOf(node: FormulaNode): readonly FormulaNode[] {
  switch (node.k) {
    case 'paren':
    case 'un':
      return [node.e];
    case 'bin':
      return [node.a, node.b];
    case 'call':
      return node.args;
    case 'invoke':
      return [node.callee, ...node.args];
    default:
      return [];
  }
}
