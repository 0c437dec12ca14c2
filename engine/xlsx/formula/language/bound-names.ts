// The names that LET and LAMBDA bind within a formula.
import { normalizeFunctionName } from './function-names.ts';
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
  const names = new Set<string>();
  if (!tokens.some(token => token.type === 'function' && /(?:let|lambda)$/i.test(token.text))) return names;
  const open: Group[] = [];
  const add = (token: FormulaToken) => open.at(-1)?.parts.at(-1)?.push(token);
  let caller = '';
  for (const token of tokens) {
    if (token.type === 'space') continue;
    if (token.text === '(' && token.type === 'paren') open.push({ caller, parts: [[]] });
    else if (token.text === ')' && token.type === 'paren') {
      const group = open.pop();
      if (group) for (const name of namesBoundBy(group)) names.add(name);
      // What stands in the brackets is no bare name for the call around them.
      add(token);
    } else if (token.type === 'comma') open.at(-1)?.parts.push([]);
    else add(token);
    caller = token.type === 'function' ? normalizeFunctionName(token.text) : '';
  }
  return names;
}

function namesBoundBy({ caller, parts }: Group): string[] {
  const binds = (index: number) =>
    index < parts.length - 1 && (caller === 'LAMBDA' || (caller === 'LET' && index % 2 === 0));
  return parts.flatMap((part, index) => {
    const name = binds(index) && part.length === 1 ? boundName(part[0]) : undefined;
    return name === undefined ? [] : [name.toLowerCase()];
  });
}
