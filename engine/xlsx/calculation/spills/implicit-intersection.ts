// Formulas of before arrays could spill take the cell in their own row or column where a range stands for one value.
// Shown and typed, an "@" says so; files hold them without one, as all programs can read them.

import { isScalarArg } from '#xlsx/formula/evaluate/call.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-names.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import type { CallNode, FormulaNode } from '#xlsx/formula/parser/node.ts';
import { parseWithSpans, type Span } from '#xlsx/formula/parser/parse.ts';
import {
  arrayContextFunctions,
  arrayResultFunctions,
  knownFunctions,
  lookup,
} from '#xlsx/functions/registry.ts';
import { type FormulaPlace, isArray, type SeveralTest, severalAt, spillsArray } from './returns-array.ts';

/** What is made of a range: one of its cells, the range as it is, or all cells one by one. */
type Context = 'scalar' | 'range' | 'array';

/**
 * A formula that is stored without an array mark, in the form that a typed one with the same meaning has:
 * `_xlfn.SINGLE` stands around each range of which only one cell counts.
 */
export function withIntersections(plain: string, place: FormulaPlace): string {
  if (!spillsArray(plain, place)) return plain;
  const several = severalAt(place);
  const { tree, spans } = parseWithSpans(plain);
  const marked = wrapped(
    plain,
    crossed(tree, 'scalar', several).map(node => spans.get(node)!),
  );
  return spillsArray(marked, place) ? `${single}${plain})` : marked;
}

/** The plain formula that means the same as a typed one with "@"; nothing where there is none. */
export function plainEquivalent(typed: string, place: FormulaPlace): string | undefined {
  if (!/SINGLE\(/i.test(typed)) return undefined;
  const plain = withoutSingle(typed);
  return withIntersections(plain, place) === typed ? plain : undefined;
}

/** Whether a formula without array mark may take one cell out of a range. */
export function takesIntersection(tree: FormulaNode): boolean {
  return crossed(tree, 'scalar', () => true).length > 0;
}

const single = '_xlfn.SINGLE(';

function wrapped(formula: string, spans: readonly Span[]): string {
  const marks = spans.flatMap(({ from, to }) => [
    { at: from, text: single },
    { at: to, text: ')' },
  ]);
  let text = '';
  let copied = 0;
  for (const { at, text: mark } of marks.sort((one, other) => one.at - other.at)) {
    text += formula.slice(copied, at) + mark;
    copied = at;
  }
  return text + formula.slice(copied);
}

function withoutSingle(formula: string): string {
  const dropped: boolean[] = [];
  let text = '';
  let isSingle = false;
  for (const token of tokenize(formula)) {
    const isOpen = token.type === 'paren' && token.text === '(';
    if (isOpen) dropped.push(isSingle);
    const isDropped = isOpen ? isSingle : token.text === ')' && token.type === 'paren' && dropped.pop();
    isSingle = token.type === 'function' && normalizeFunctionName(token.text) === 'SINGLE';
    if (!isSingle && !isDropped) text += token.text;
  }
  return text;
}

/** The operands of which the formula takes one cell, or the first value. */
function crossed(node: FormulaNode, context: Context, several: SeveralTest): FormulaNode[] {
  if (context === 'array') return [];
  const inside = (part: FormulaNode, own: Context) => crossed(part, own, several);
  switch (node.k) {
    case 'ref':
    case 'name':
    case 'struct':
      return context === 'scalar' && isArray(node, several) ? [node] : [];
    case 'paren':
      return inside(node.e, context);
    case 'un':
      if (node.op === '#') return context === 'scalar' ? [node] : [];
      return node.op === '@' ? [] : inside(node.e, 'scalar');
    case 'bin':
      if (node.op === ':' || node.op === ',' || node.op === ' ') return context === 'scalar' ? [node] : [];
      return [...inside(node.a, 'scalar'), ...inside(node.b, 'scalar')];
    case 'call': {
      const args = node.args.flatMap((arg, index) => inside(arg, argumentContext(node.name, index, context)));
      return context === 'scalar' && givesSeveral(node, several) ? [node, ...args] : args;
    }
    default:
      return [];
  }
}

function givesSeveral(node: CallNode, several: SeveralTest): boolean {
  const mayGive =
    arrayResultFunctions.has(node.name) ||
    !knownFunctions.has(node.name) ||
    ['INDEX', 'OFFSET', 'INDIRECT', 'ROW', 'COLUMN', 'XLOOKUP'].includes(node.name);
  return mayGive && isArray(node, several);
}

/** Functions that ask where a range is, or read it whole. */
const referring = new Set(
  'ROW COLUMN ROWS COLUMNS AREAS ISREF SHEET SHEETS FORMULATEXT ISFORMULA'.split(' '),
);

function argumentContext(name: string, index: number, own: Context): Context {
  if (arrayContextFunctions.has(name)) return 'array';
  // The argument that these choose stands in their place.
  if (name === 'IFERROR' || name === 'IFNA') return own;
  if (name === 'IF' || name === 'CHOOSE') return index === 0 ? 'scalar' : own;
  if (name === 'INDIRECT') return 'scalar';
  if (name === 'OFFSET' || name === 'INDEX') return index === 0 ? 'range' : 'scalar';
  if (name === 'SUBTOTAL' || name === 'AGGREGATE' || name === 'CELL') return index === 0 ? 'scalar' : 'range';
  if (referring.has(name)) return 'range';
  const spec = lookup(name);
  if (!spec) return 'array';
  return isScalarArg(spec, index) ? 'scalar' : 'range';
}
