// The names that LET and LAMBDA bind within a formula, and functions that are handed over like values.
import { knownFunctions } from '#xlsx/functions/registry.ts';
import { normalizeFunctionName, takesFunctions } from './function-names.ts';
import type { FormulaToken } from './token.ts';

interface Group {
  readonly caller: string;
  readonly parts: FormulaToken[][];
}

export const parameterPrefix = /^_xlpm\./i;

/** A parameter that the caller may leave out stands in brackets: LAMBDA(x,[y],…). */
const optional = /^\[(?:_xlpm\.)?([^[\]@#]+)\]$/i;

/** The name of a parameter where it is bound; nothing for a token that binds none. */
export function boundName(token: FormulaToken): string | undefined {
  if (isBareName(token)) return token.text.replace(parameterPrefix, '');
  return token.type === 'name' ? optional.exec(token.text)?.[1] : undefined;
}

/** A name alone: no sheet before it, no brackets behind it. */
export function isBareName({ type, text }: FormulaToken): boolean {
  return type === 'name' && !/[![\]]/.test(text);
}

/** All names that the formula binds anywhere, in small letters and without the prefix of storage. */
export function boundNames(tokens: readonly FormulaToken[]): ReadonlySet<string> {
  if (!tokens.some(token => token.type === 'function' && /(?:let|lambda)$/i.test(token.text)))
    return new Set();
  return new Set(callsIn(tokens).flatMap(namesBoundBy));
}

/** The worksheet functions that a formula hands over by their names alone, as in BYROW(A1:B9,SUM). */
export function functionValues(tokens: readonly FormulaToken[]): ReadonlySet<FormulaToken> {
  if (!tokens.some(token => token.type === 'function' && takesFunctions(token.text))) return new Set();
  const bound = boundNames(tokens);
  const isFunction = (token: FormulaToken) =>
    isBareName(token) && !bound.has(token.text.toLowerCase()) && knownFunctions.has(token.text.toUpperCase());
  const handed = callsIn(tokens).flatMap(({ caller, parts }) =>
    takesFunctions(caller) ? parts.flatMap(part => (part.length === 1 ? part : [])) : [],
  );
  return new Set(handed.filter(isFunction));
}

/** Every call and every bracket of the formula, the inner ones first, with the tokens of its parts. */
function callsIn(tokens: readonly FormulaToken[]): readonly Group[] {
  const ended: Group[] = [];
  const open: Group[] = [];
  const add = (token: FormulaToken) => open.at(-1)?.parts.at(-1)?.push(token);
  let caller = '';
  for (const token of tokens) {
    if (token.type === 'space') continue;
    if (token.text === '(' && token.type === 'paren') open.push({ caller, parts: [[]] });
    else if (token.text === ')' && token.type === 'paren') {
      const group = open.pop();
      if (group) ended.push(group);
      // What stands in the brackets is no bare name for the call around them.
      add(token);
    } else if (token.type === 'comma') open.at(-1)?.parts.push([]);
    else add(token);
    caller = token.type === 'function' ? normalizeFunctionName(token.text) : '';
  }
  return ended;
}

function namesBoundBy({ caller, parts }: Group): string[] {
  const binds = (index: number) =>
    index < parts.length - 1 && (caller === 'LAMBDA' || (caller === 'LET' && index % 2 === 0));
  return parts.flatMap((part, index) => {
    const name = binds(index) && part.length === 1 ? boundName(part[0]) : undefined;
    return name === undefined ? [] : [name.toLowerCase()];
  });
}
