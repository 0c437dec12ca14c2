// Reads the stored form of a formula into its tree.

import { parameterPrefix } from '#xlsx/formula/language/bound-names.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-names.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { parseStruct } from '#xlsx/formula/language/structured.ts';
import type { FormulaToken } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, lex } from '#xlsx/formula/language/tokenize.ts';
import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR, parseError } from '#xlsx/formula/values/errors.ts';
import type { BinaryOperator } from '#xlsx/formula/values/operators.ts';
import { functionRecords } from '#xlsx/functions/registry.ts';
import type { FormulaNode } from './node.ts';

/**
 * A higher number binds tighter. The reference operators stand above arithmetic, so a range or an
 * intersection is complete before a sign, a percent or a sum applies to it.
 */
const precedence: Readonly<Record<string, number>> = {
  '=': 10,
  '<>': 10,
  '<': 10,
  '>': 10,
  '<=': 10,
  '>=': 10,
  '&': 20,
  '+': 30,
  '-': 30,
  '*': 40,
  '/': 40,
  '^': 50,
  ',': 80,
  ' ': 90,
  ':': 100,
};
/** Signs before a number bind tighter than powers: -2^2 is 4. */
const prefixPower = 60;
/**
 * Above the prefix signs, so -5% is the negative of 5%, and above powers, so 2^3% raises 2 to 3%.
 */
const percentPower = 70;
const mostArguments = 255;
/**
 * Counts expressions open inside each other, not operators: in 1+1+1 each right side returns
 * before the next begins, so a long sum stays shallow. The limit turns extreme nesting into a
 * syntax error before the recursion can exhaust the stack.
 */
const deepest = 400;

const signs: Readonly<Record<string, string>> = {
  ',': 'a comma',
  ';': 'a semicolon',
  ')': 'a closing bracket',
};

const unexpected = (text: string) =>
  new FormulaSyntaxError(`${signs[text] ?? `“${text}”`} isn’t expected here`);

/** The tree of a formula, with or without its equals sign. Throws `FormulaSyntaxError`. */
export function parse(formula: string): FormulaNode {
  const text = formula.startsWith('=') ? formula.slice(1) : formula;
  const parser = new Parser(text);
  return parser.whole();
}

/** The same for what a name stands for: several areas need no parentheses there. */
export const parseNamed = (formula: string): FormulaNode => new Parser(formula).whole(true);

/** Where an operand stands in its formula's text. */
export interface Span {
  /**
   * Offsets in the text that was passed in, with `to` just after the last character: in 1+A1*2 the
   * operand A1 is 2 to 4 and the product 2 to 6.
   */
  readonly from: number;
  readonly to: number;
}

/** The tree of a formula without its equals sign, and where each of its operands stands. */
export function parseWithSpans(formula: string): {
  tree: FormulaNode;
  spans: ReadonlyMap<FormulaNode, Span>;
} {
  const spans = new Map<FormulaNode, Span>();
  const tree = new Parser(formula, spans).whole();
  return { tree, spans };
}

interface Item {
  readonly token: FormulaToken;
  readonly from: number;
  readonly reference: FormulaReference | undefined;
}

/**
 * An error counts as an operand on both sides, since a reference may have turned into one.
 */
const endsOperand = (token: FormulaToken) =>
  ['ref', 'name', 'error'].includes(token.type) || token.text === ')';
const beginsOperand = (token: FormulaToken) =>
  ['ref', 'name', 'function', 'error'].includes(token.type) || token.text === '(';

/** Without the spaces that only set things apart; one between two references is the operator of their common cells. */
function significantItems(text: string): Item[] {
  const { tokens, references } = lex(text);
  const items: Item[] = [];
  let from = 0;
  tokens.forEach((token, index) => {
    // `references` runs parallel to the tokens with spaces included, so it has to be read by the
    // token's own index, not by the position in `items`.
    if (token.type !== 'space') items.push({ token, from, reference: references[index] });
    else {
      const before = items.at(-1)?.token;
      const after = tokens[index + 1];
      if (before && after && endsOperand(before) && beginsOperand(after)) {
        // A space in A1 (B1) becomes an operator, while those in A1 + B1 vanish because a plus
        // sign neither ends nor begins an operand. Spaces at either end of the text vanish too.
        items.push({ token: { type: 'operator', text: ' ' }, from, reference: undefined });
      }
    }
    // Dropped spaces advance the offset as well; otherwise spans after them would point too far
    // left.
    from += token.text.length;
  });
  return items;
}

class Parser {
  readonly #items: readonly Item[];
  readonly #spans: Map<FormulaNode, Span> | undefined;
  #at = 0;
  #depth = 0;

  constructor(text: string, spans?: Map<FormulaNode, Span>) {
    this.#items = significantItems(text);
    this.#spans = spans;
  }

  whole(union = false): FormulaNode {
    if (this.#items.length === 0) throw new FormulaSyntaxError('empty formula');
    const node = this.#expression(0, union);
    const rest = this.#token;
    // An expression stops at the first token it can't use, so a leftover such as the bracket in
    // A1) shows up here rather than in #expression.
    if (rest) throw unexpected(rest.text);
    return node;
  }

  get #token(): FormulaToken | undefined {
    return this.#items[this.#at]?.token;
  }

  #is(text: string): boolean {
    const token = this.#token;
    return token?.text === text && token.type !== 'string';
  }

  #take(text: string): boolean {
    if (!this.#is(text)) return false;
    this.#at++;
    return true;
  }

  /**
   * Precedence climbing: reads an operand, then extends it to the right for as long as the
   * operators bind at least as tightly as `least`. With `union` a comma joins areas; without it
   * the comma is left for the caller, which separates arguments by it.
   */
  #expression(least: number, union: boolean): FormulaNode {
    if (++this.#depth > deepest) throw new FormulaSyntaxError('formula is nested too deeply');
    const first = this.#at;
    let left = this.#primary(union);
    for (;;) {
      // Runs again after each extension, so the operand and every larger node built on it get
      // spans with the same start. Empty arguments don't pass through here and have none.
      this.#spans?.set(left, this.#spanFrom(first));
      if (this.#is('%')) {
        if (percentPower < least) break;
        this.#at++;
        left = { k: 'un', op: '%', e: left };
      } else if (this.#is('(') && ['call', 'invoke', 'paren', 'name'].includes(left.k)) {
        // Brackets after a finished operand call its result, as in LAMBDA(x,x+1)(2). No power is
        // compared, so this binds tighter than any operator.
        this.#at++;
        left = { k: 'invoke', callee: left, args: this.#arguments() };
      } else {
        const token = this.#token;
        const isOperator = token?.type === 'operator' || (union && token?.type === 'comma');
        const power = isOperator ? precedence[token!.text] : undefined;
        if (power === undefined || power < least) break;
        this.#at++;
        // The right side must bind tighter than this operator, which groups equal ones from the
        // left: 2^3^2 reads its right side with 51, stops at the second ^, and is (2^3)^2 = 64.
        left = {
          k: 'bin',
          op: token!.text as BinaryOperator,
          a: left,
          b: this.#expression(power + 1, union),
        };
      }
    }
    this.#depth--;
    return left;
  }

  #spanFrom(first: number): Span {
    // The last item consumed, so this must be called before anything further is taken.
    const last = this.#items[this.#at - 1];
    return { from: this.#items[first].from, to: last.from + last.token.text.length };
  }

  /**
   * Expects the opening bracket to be taken already and consumes the closing one.
   */
  #arguments(): FormulaNode[] {
    const args: FormulaNode[] = [];
    if (this.#take(')')) return args;
    for (;;) {
      // Neither sign is consumed here, so F(,) has two missing arguments and F(1,) has a missing
      // second one, whereas F() returned above with none.
      args.push(this.#is(',') || this.#is(')') ? { k: 'missing' } : this.#expression(0, false));
      if (this.#take(')')) break;
      if (!this.#take(',')) throw new FormulaSyntaxError('expected `,` or `)`');
    }
    if (args.length > mostArguments) throw new FormulaSyntaxError('too many arguments');
    return args;
  }

  #primary(union: boolean): FormulaNode {
    const item = this.#items[this.#at++];
    if (!item) throw new FormulaSyntaxError('the formula ends too early');
    const { type, text } = item.token;
    switch (type) {
      case 'number':
        return { k: 'num', v: Number(text) };
      case 'string':
        return { k: 'str', v: text.slice(1, -1).replaceAll('""', '"') };
      case 'bool':
        // TRUE has four letters and FALSE five.
        return { k: 'bool', v: text.length === 4 };
      case 'error':
        // Cuts off a sheet before the error. The search starts one character before the end to
        // pass over the error's own "!": Sheet1!#REF! gives #REF!, and #N/A, without any "!",
        // stays whole.
        return { k: 'err', v: parseError(text.slice(text.lastIndexOf('!', text.length - 2) + 1)) ?? ERR.ref };
      case 'ref': {
        if (!item.reference) throw unexpected(text);
        const reference: FormulaNode = { k: 'ref', ref: item.reference };
        return this.#take('#') ? { k: 'un', op: '#', e: reference } : reference;
      }
      case 'name':
        return nameNode(text);
      case 'function':
        return this.#call(text);
      case 'operator':
        if (text === '-' || text === '+' || text === '@') {
          return { k: 'un', op: text, e: this.#expression(text === '@' ? 80 : prefixPower, union) };
        }
        break;
      case 'paren':
        if (text === '(') {
          // Brackets allow unions even inside arguments: SUM((A1,B1),C1) has two arguments, the
          // first of them a union.
          const inside = this.#expression(0, true);
          if (!this.#take(')')) throw new FormulaSyntaxError('expected `)`');
          return { k: 'paren', e: inside };
        }
        break;
      case 'brace':
        if (text === '{') return this.#arrayConstant();
    }
    throw unexpected(text);
  }

  #call(text: string): FormulaNode {
    if (!this.#take('(')) throw new FormulaSyntaxError(`expected \`(\` after ${text}`);
    const args = this.#arguments();
    const name = normalizeFunctionName(text);
    // The stored function forms become the same nodes as the signs @ and #, so later steps meet
    // one shape. With another number of arguments they stay ordinary calls.
    if (name === 'SINGLE' && args.length === 1) return { k: 'un', op: '@', e: args[0] };
    if (name === 'ANCHORARRAY' && args.length === 1) return { k: 'un', op: '#', e: args[0] };
    // Newer programs have functions that nobody knows here.
    const isNewer = /^_xlfn\./i.test(text) && !functionRecords.has(name);
    // An unknown newer function keeps its prefix in the name, which tells it apart from a function
    // that is merely misspelt.
    return {
      k: 'call',
      name: isNewer ? text.toUpperCase() : name,
      args,
      unprefixed: !/^_xl/i.test(text) && functionRecords.get(name)?.stored !== undefined,
    };
  }

  #arrayConstant(): FormulaNode {
    // Begins with one open row, and a semicolon opens the next: {1,2;3,4} gives [[1,2],[3,4]]. An
    // empty {} fails in #constant, since a value must come first.
    const rows: Scalar[][] = [[]];
    for (;;) {
      rows.at(-1)?.push(this.#constant());
      if (this.#take(',')) continue;
      if (this.#take(';')) rows.push([]);
      else if (this.#take('}')) break;
      else throw new FormulaSyntaxError('expected `,`, `;` or `}`');
    }
    const array = Arr.fromRows(rows);
    if (!array) throw new FormulaSyntaxError('array rows must have the same length');
    return { k: 'array', v: array };
  }

  #constant(): Scalar {
    // Signs aren't operators here but part of the number; 0 means that none was written. {-1} is
    // read, {-"a"} is refused.
    const sign = this.#take('-') ? -1 : this.#take('+') ? 1 : 0;
    const token = this.#token;
    this.#at++;
    if (sign !== 0 && token?.type !== 'number') throw new FormulaSyntaxError('expected a number in array');
    switch (token?.type) {
      case 'number':
        return Number(token.text) * (sign || 1);
      case 'string':
        return token.text.slice(1, -1).replaceAll('""', '"');
      case 'bool':
        return token.text.length === 4;
      case 'error': {
        // An error that parseError doesn't know leaves the switch and is refused below, unlike in
        // #primary, which falls back to a reference error.
        const error = parseError(token.text);
        if (error) return error;
      }
    }
    throw new FormulaSyntaxError('array constants may only contain constants');
  }
}

function nameNode(text: string): FormulaNode {
  const bracket = text.indexOf('[');
  // The number of another workbook, kept with its brackets and "!". [1]!Table1[Qty] becomes a
  // table reference with the book [1]!, while [1]!Total stays a name with its full text. This must
  // come before the general bracket test, which would take the book's bracket for that of the
  // columns.
  const book = /^\[\d+\]!/.exec(text)?.[0];
  if (book) {
    const rest = text.slice(book.length);
    if (!rest.includes('[')) return { k: 'name', name: text };
    if (!rest.endsWith(']')) throw new FormulaSyntaxError('unclosed `[` in structured reference');
    const start = rest.indexOf('[');
    return { k: 'struct', ref: parseStruct(rest.slice(0, start), rest.slice(start + 1, -1)), book };
  }
  if (bracket >= 0 && text.endsWith(']')) {
    return { k: 'struct', ref: parseStruct(text.slice(0, bracket), text.slice(bracket + 1, -1)) };
  }
  // Parameters lose their storage prefix here, so they carry the plain name in the tree.
  return { k: 'name', name: text.replace(parameterPrefix, '') };
}
