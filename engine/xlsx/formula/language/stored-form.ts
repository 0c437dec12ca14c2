// From the formula that is typed to the one that is stored, and back.

import { numberToText } from '#formats/number-format/general-text.ts';
import { knownFunctions } from '#xlsx/functions/registry.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { boundName, boundNames, functionValues } from './bound-names.ts';
import { normalizeFunctionName, storedFunctionName } from './function-names.ts';
import { prefixSheets } from './sheet-prefix.ts';
import type { FormulaToken } from './token.ts';
import { tokenize } from './tokenize.ts';

/** The stored form of a typed formula, both without their equals sign. Throws `FormulaSyntaxError` on unreadable text. */
export function enteredFormula(text: string): string {
  const tokens = tokenize(text);
  const values = functionValues(tokens);
  const marked = tokens.map(token =>
    values.has(token) ? { ...token, text: `_xleta.${token.text.toUpperCase()}` } : token,
  );
  return storedTokens(marked, boundNames(tokens));
}

/** The formula as it is shown and typed: without prefixes of storage, with "@" and "#" for their functions. */
export function displayFormula(stored: string): string {
  if (!/_xl/i.test(stored)) return stored;
  try {
    return displayedTokens(tokenize(stored));
  } catch {
    return stored;
  }
}

function isMark(token: FormulaToken | undefined, text: string): boolean {
  return token?.text === text && token.type !== 'string';
}

/** The index of the bracket that closes the one at the index, or -1. */
function closing(tokens: readonly FormulaToken[], from: number): number {
  let depth = 0;
  for (let at = from; at < tokens.length; at++) {
    if (isMark(tokens[at], '(')) depth++;
    else if (isMark(tokens[at], ')') && --depth === 0) return at;
  }
  return -1;
}

/** The index of the last token of the operand that starts at the index, or -1 when none does. */
function operandEnd(tokens: readonly FormulaToken[], from: number): number {
  const token = tokens[from];
  if (token?.type === 'ref') return isMark(tokens[from + 1], '#') ? from + 1 : from;
  if (token?.type === 'function') return isMark(tokens[from + 1], '(') ? closing(tokens, from + 1) : -1;
  if (token?.type === 'name') return from;
  return isMark(token, '(') ? closing(tokens, from) : -1;
}

/** The same for an operand whose corners may be calculated, such as A1:INDEX(A:A,9). */
function rangeEnd(tokens: readonly FormulaToken[], from: number): number {
  let end = operandEnd(tokens, from);
  while (end >= 0 && isMark(tokens[end + 1], ':')) {
    const next = operandEnd(tokens, end + 2);
    if (next < 0) break;
    end = next;
  }
  return end;
}

function caseNormalized(token: FormulaToken): FormulaToken {
  switch (token.type) {
    case 'function':
      // Functions of macros, of other workbooks and of names are written as they were named.
      return knownFunctions.has(normalizeFunctionName(token.text)) && !/^_xl/i.test(token.text)
        ? { ...token, text: token.text.toUpperCase() }
        : token;
    case 'bool':
      return { ...token, text: token.text.toUpperCase() };
    case 'number': {
      const value = Number(token.text);
      return Number.isFinite(value) ? { ...token, text: numberToText(value) } : token;
    }
    case 'ref': {
      const mark = token.text.lastIndexOf('!');
      const prefix = mark < 0 ? '' : `${storedPrefix(token.text.slice(0, mark))}!`;
      return { ...token, text: prefix + token.text.slice(mark + 1).toUpperCase() };
    }
    default:
      return token;
  }
}

/** Quotes stay only where the sheet's name needs them. */
function storedPrefix(prefix: string): string {
  const [first, last] = prefixSheets(prefix);
  return first === undefined ? prefix : sheetPrefixText(first, last);
}

function storedTokens(tokens: readonly FormulaToken[], bound: ReadonlySet<string>): string {
  let text = '';
  for (let at = 0; at < tokens.length; at++) {
    const token = caseNormalized(tokens[at]);
    if (isMark(token, '@')) {
      const end = rangeEnd(tokens, at + 1);
      if (end < 0) {
        text += token.text;
        continue;
      }
      const grouped = isMark(tokens[at + 1], '(') && closing(tokens, at + 1) === end;
      const operand = grouped ? tokens.slice(at + 2, end) : tokens.slice(at + 1, end + 1);
      text += `_xlfn.SINGLE(${storedTokens(operand, bound)})`;
      at = end;
    } else if (token.type === 'ref' && isMark(tokens[at + 1], '#')) {
      text += `_xlfn.ANCHORARRAY(${token.text})`;
      at++;
    } else if (bound.has(boundName(token)?.toLowerCase() ?? '')) {
      text += token.text.replace(/^(\[?)(?:_xlpm\.)?/i, '$1_xlpm.');
    } else text += token.type === 'function' ? storedFunctionName(token.text) : token.text;
  }
  return text;
}

function displayedTokens(tokens: readonly FormulaToken[]): string {
  let text = '';
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at];
    if (token.type === 'name') {
      text += token.text.replace(/^(\[?)_xl(?:pm|eta)\./i, '$1');
      continue;
    }
    if (token.type !== 'function') {
      text += token.text;
      continue;
    }
    const name = normalizeFunctionName(token.text);
    const end = isMark(tokens[at + 1], '(') ? closing(tokens, at + 1) : -1;
    const inside = tokens.slice(at + 2, end);
    if (name === 'ANCHORARRAY' && inside.length === 1 && inside[0].type === 'ref') {
      text += `${inside[0].text}#`;
      at = end;
    } else if (name === 'SINGLE' && end > at + 2) {
      text += intersected(displayedTokens(inside));
      at = end;
    } else text += token.text.replace(/^(?:_xlfn\.|_xlws\.)+/i, '');
  }
  return text;
}

function intersected(operand: string): string {
  const tokens = tokenize(operand).filter(token => token.type !== 'space');
  return rangeEnd(tokens, 0) === tokens.length - 1 ? `@${operand}` : `@(${operand})`;
}
