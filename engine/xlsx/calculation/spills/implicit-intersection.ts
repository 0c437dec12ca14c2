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

/**
 * What is made of a part with several values: only one of them counts; each counts, though of a range still one cell; the
 * range stays as it is; or all its cells count one by one.
 */
type Context = 'one' | 'each' | 'range' | 'array';

/**
 * A formula that is stored without an array mark, in the form that a typed one with the same meaning has:
 * `_xlfn.SINGLE` stands around each range of which only one cell counts.
 */
export function withIntersections(plain: string, place: FormulaPlace): string {
  if (!spillsArray(plain, place)) return plain;
  const several = severalAt(place);
  const { tree, spans } = parseWithSpans(plain);
  const cut = crossed(tree, 'one', several);
  const marked = wrapped(
    plain,
    cut.map(node => spans.get(node)!),
  );
  const saysOne = cut.includes(tree) || givesOne(tree) || !spillsArray(marked, place);
  return saysOne ? marked : `${single}${marked})`;
}

/** Whether the result is one value, however many it is made of: that of SUM(IF(FREQUENCY(…)>0,1)). */
function givesOne(node: FormulaNode): boolean {
  if (node.k === 'paren') return givesOne(node.e);
  if (node.k !== 'call' || arrayResultFunctions.has(node.name)) return false;
  const spec = lookup(node.name);
  return spec !== undefined && !node.args.some((_, index) => isScalarArg(spec, index));
}

/** The plain formula that means the same as a typed one with "@"; nothing where there is none. */
export function plainEquivalent(typed: string, place: FormulaPlace): string | undefined {
  if (!/SINGLE\(/i.test(typed)) return undefined;
  const plain = withoutSingle(typed);
  return withIntersections(plain, place) === typed ? plain : undefined;
}

/** Whether a formula without array mark may take one cell out of a range. */
export function takesIntersection(tree: FormulaNode): boolean {
  return crossed(tree, 'one', () => true).length > 0;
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
  const forValue = context === 'range' ? 'each' : context;
  switch (node.k) {
    case 'ref':
    case 'name':
    case 'struct':
      return context !== 'range' && isArray(node, several) ? [node] : [];
    case 'paren':
      return inside(node.e, context);
    case 'un':
      if (node.op === '#') return context === 'range' ? [] : [node];
      return node.op === '@' ? [] : inside(node.e, forValue);
    case 'bin':
      if (node.op === ':' || node.op === ',' || node.op === ' ') return context === 'range' ? [] : [node];
      return [...inside(node.a, forValue), ...inside(node.b, forValue)];
    case 'call': {
      const args = node.args.flatMap((arg, index) => inside(arg, argumentContext(node.name, index, context)));
      return context !== 'range' && isCut(node, context, several) ? [node, ...args] : args;
    }
    default:
      return [];
  }
}

const givingReferences = new Set(['INDEX', 'OFFSET', 'INDIRECT', 'XLOOKUP']);

/** Whether one value is taken of what the function gives: of a range always, of an array only where one counts. */
function isCut(node: CallNode, context: 'one' | 'each', several: SeveralTest): boolean {
  const { name } = node;
  const mayBeRange = givingReferences.has(name) || !knownFunctions.has(name);
  const givesArray = arrayResultFunctions.has(name) || name === 'ROW' || name === 'COLUMN';
  return (mayBeRange || (givesArray && context === 'one')) && isArray(node, several);
}

/** Functions that ask where a range is, or read it whole. */
const referring = new Set(
  'ROW COLUMN ROWS COLUMNS AREAS ISREF SHEET SHEETS FORMULATEXT ISFORMULA'.split(' '),
);

function argumentContext(name: string, index: number, own: Context): Context {
  if (arrayContextFunctions.has(name)) return 'array';
  const forValue = own === 'range' ? 'each' : own;
  // What these choose stands in their place.
  if (name === 'IFERROR' || name === 'IFNA') return index === 0 ? forValue : own;
  if (name === 'IF' || name === 'CHOOSE') {
    if (index > 0) return own;
    return own === 'range' ? 'each' : 'one';
  }
  if (name === 'INDIRECT') return 'one';
  if (name === 'INDEX') return index === 0 ? 'array' : forValue;
  if (name === 'OFFSET') return index === 0 ? 'range' : 'one';
  if (name === 'SUBTOTAL' || name === 'AGGREGATE' || name === 'CELL') return index === 0 ? 'one' : 'range';
  if (referring.has(name)) return 'range';
  const spec = lookup(name);
  if (!spec) return 'array';
  return isScalarArg(spec, index) ? forValue : 'range';
}
