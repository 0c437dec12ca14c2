// Splits the text of a formula (without its equals sign) into tokens.
import { endsReference, type FormulaReference, parseReference, plainReferenceAt } from './reference.ts';
import type { FormulaToken, TokenType } from './token.ts';

/** Tokens, and beside each "ref" token the reference that it is. */
export interface LexedFormula {
  readonly tokens: readonly FormulaToken[];
  readonly references: readonly (FormulaReference | undefined)[];
}

/** The text can't be split into tokens, or the tokens make no formula. */
export class FormulaSyntaxError extends Error {
  override name = 'FormulaSyntaxError';
}

/** The tokens of a formula; throws `FormulaSyntaxError` on text that can't be split. */
export function tokenize(formula: string): readonly FormulaToken[] {
  return lex(formula).tokens;
}

const space = /\s+/y;
const text = /"(?:[^"]|"")*"/y;
const quotedPrefix = /'(?:[^']|'')*'(?::(?:'(?:[^']|'')*'|[\p{L}\p{N}_.]+))?!/uy;
const barePrefix =
  /(?:\[[^[\]]+\])?(?:[\p{L}_\\][\p{L}\p{N}_.\\?]*(?::(?:[\p{L}_\\][\p{L}\p{N}_.\\?]*|'(?:[^']|'')*'))?)?!/uy;
const referenceBody =
  /\$?[A-Za-z]{1,3}\$?\d{1,7}(?::\$?[A-Za-z]{1,3}\$?\d{1,7})?|\$?[A-Za-z]{1,3}:\$?[A-Za-z]{1,3}|\$?\d{1,7}:\$?\d{1,7}/y;
const errorLiteral =
  /#(?:NULL!|DIV\/0!|VALUE!|REF!|NAME\?|NUM!|N\/A|SPILL!|CALC!|GETTING_DATA|FIELD!|BLOCKED!|CONNECT!|BUSY!|UNKNOWN!|EXTERNAL!|PYTHON!|TIMEOUT!)/iy;
/** What is left of a reference to a sheet that is gone, such as `#REF!$A$1`. */
const lostSheet = /(?:\[[^[\]@#]+\])?#REF!/iy;
const number = /(?:\d+\.?\d*|\.\d+)(?:[Ee][+-]?\d+)?/y;
const word = /[\p{L}\p{M}_\\][\p{L}\p{M}\p{N}_.\\?]*/uy;
const bookNumber = /\[[^[\]@#]+\](?=[\p{L}_'\\])/uy;
const longOperators = ['<=', '>=', '<>'];
const operators = '+-*/^&=<>%:@#';

/** As `tokenize`, with the references parsed. */
export function lex(formula: string): LexedFormula {
  const tokens: FormulaToken[] = [];
  const references: (FormulaReference | undefined)[] = [];
  let at = 0;
  const add = (type: TokenType, length: number, reference?: FormulaReference) => {
    tokens.push({ type, text: formula.slice(at, at + length) });
    references.push(reference);
    at += length;
  };
  while (at < formula.length) {
    const plain = plainReferenceAt(formula, at);
    if (plain) {
      add('ref', plain.text.length, plain.reference);
      continue;
    }
    const found = tokenAt(formula, at);
    if (!found) throw new FormulaSyntaxError(`The formula can't be read at "${formula.slice(at, at + 20)}"`);
    const isReference = found.type === 'ref';
    add(found.type, found.length, isReference ? parseReference(formula.substr(at, found.length)) : undefined);
  }
  return { tokens, references };
}

interface Found {
  readonly type: TokenType;
  readonly length: number;
}

/** The length of what the pattern finds exactly at the position, or 0. */
function lengthAt(pattern: RegExp, formula: string, at: number): number {
  pattern.lastIndex = at;
  return pattern.test(formula) ? pattern.lastIndex - at : 0;
}

function tokenAt(formula: string, at: number): Found | undefined {
  const first = formula[at];
  switch (first) {
    case '"':
      return found('string', lengthAt(text, formula, at));
    case '(':
    case ')':
      return { type: 'paren', length: 1 };
    case '{':
    case '}':
      return { type: 'brace', length: 1 };
    case ',':
      return { type: 'comma', length: 1 };
    case ';':
      return { type: 'semicolon', length: 1 };
    case '#':
      return (
        lostReference(formula, at) ??
        found('error', lengthAt(errorLiteral, formula, at)) ?? { type: 'operator', length: 1 }
      );
    case "'":
      return qualified(formula, at, lengthAt(quotedPrefix, formula, at));
  }
  const blank = lengthAt(space, formula, at);
  if (blank) return { type: 'space', length: blank };
  const prefix = lengthAt(barePrefix, formula, at);
  if (prefix) return qualified(formula, at, prefix);
  const reference = referenceAt(formula, at);
  if (reference) return { type: 'ref', length: reference };
  const digits = lengthAt(number, formula, at);
  if (digits) return { type: 'number', length: digits };
  if (first === '[') {
    const lost = lostReference(formula, at);
    if (lost) return lost;
    const book = lengthAt(bookNumber, formula, at);
    return found('name', book || bracketsEnd(formula, at) - at);
  }
  const letters = lengthAt(word, formula, at);
  if (letters) return wordAt(formula, at, letters);
  if (longOperators.includes(formula.substr(at, 2))) return { type: 'operator', length: 2 };
  return operators.includes(first) ? { type: 'operator', length: 1 } : undefined;
}

function lostReference(formula: string, at: number): Found | undefined {
  const sheet = lengthAt(lostSheet, formula, at);
  const place = sheet && (referenceAt(formula, at + sheet) || lengthAt(errorLiteral, formula, at + sheet));
  return place ? { type: 'error', length: sheet + place } : undefined;
}

function found(type: TokenType, length: number): Found | undefined {
  return length > 0 ? { type, length } : undefined;
}

/** A reference that may be whole columns or rows; 0 when a longer word, call or range goes on behind it. */
function referenceAt(formula: string, at: number): number {
  const length = lengthAt(referenceBody, formula, at);
  if (!length) return 0;
  const next = formula.charCodeAt(at + length);
  const body = formula.substr(at, length);
  // `A1:B2:C3` and `A1:INDEX(…)` are references joined by an operator.
  const ends = endsReference(next) || (next === 58 && /\d$/.test(body));
  if (ends && parseReference(body)) return length;
  const single = body.indexOf(':');
  return single > 0 && /\d$/.test(body.slice(0, single)) && parseReference(body.slice(0, single))
    ? single
    : 0;
}

/** What stands behind a sheet's or workbook's name: a reference, what is left of one, or a name. */
function qualified(formula: string, at: number, prefix: number): Found | undefined {
  if (!prefix) return undefined;
  const body = at + prefix;
  const reference = referenceAt(formula, body);
  if (reference) return { type: 'ref', length: prefix + reference };
  const error = lengthAt(errorLiteral, formula, body);
  if (error) return { type: 'error', length: prefix + error };
  const letters = lengthAt(word, formula, body);
  if (!letters) return undefined;
  const named = wordAt(formula, body, letters);
  return named && { type: named.type, length: prefix + named.length };
}

function wordAt(formula: string, at: number, length: number): Found | undefined {
  const next = formula[at + length];
  if (next === '(') return { type: 'function', length };
  if (next === '[') return found('name', bracketsEnd(formula, at + length) - at);
  const isBoolean = /^(?:true|false)$/i.test(formula.substr(at, length));
  return { type: isBoolean ? 'bool' : 'name', length };
}

/** The end of the brackets that open at the position; an apostrophe takes the next character with it. */
export function bracketsEnd(formula: string, from: number): number {
  let depth = 0;
  for (let at = from; at < formula.length; at++) {
    const character = formula[at];
    if (character === "'") at++;
    else if (character === '[') depth++;
    else if (character === ']' && --depth === 0) return at + 1;
  }
  throw new FormulaSyntaxError('A bracket of the formula is never closed');
}
