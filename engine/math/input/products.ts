// What stands together on one line, without an operator between: that is what a fraction takes in on both sides.
import { closerFrom, closers, openers, type Token } from './brackets.ts';
import { isLargeOperator } from './symbols.ts';

/** Signs that count among operators elsewhere, but stand for something or belong to what is behind them. */
const things = '∞∂∇∆∅△∠⋯√∛∜⏞⏟⟡';
const apart = /^[\p{Sm}\p{Pd}\p{Z}←-⇿*∙•.,;:?&@#▒│¦⒞/‖]$/u;

/** Whether a sign parts what stands around it: operators, relations, arrows, blanks. */
export const isApart = (sign: string): boolean => apart.test(sign) && !things.includes(sign);

/** Whether a sign stands between the two sides of an equation, or of what is like one. */
export const isRelation = (sign: string): boolean => /^[=<>∈-∍∝∣∥∼-⊋⊏-⊒⊢-⊨←-⇿⟵-⟿⩽⩾]$/u.test(sign);

/** A point between digits is part of their number, and a comma where it stands before decimals. */
export const isDecimalSign = (signs: readonly Token[], at: number, hasComma: boolean): boolean =>
  (signs[at] === '.' || (hasComma && signs[at] === ',')) && isDigit(signs[at - 1]) && isDigit(signs[at + 1]);

export const isDigit = (sign: Token | undefined): boolean =>
  typeof sign === 'string' && /^\p{N}$/u.test(sign);

/** The end of a text that belongs together. */
export function productAtEnd(text: string, hasComma = true): string {
  const signs = Array.from(text);
  const isIn = (at: number) =>
    isDecimalSign(signs, at, hasComma) ||
    !(isApart(signs[at]!) || `${openers}${closers}"`.includes(signs[at]!));
  let from = signs.length;
  while (from > 0 && isIn(from - 1)) from--;
  return signs.slice(from).join('');
}

/** Whether what begins there is the upper part of a fraction. */
export function leadsToFraction(
  tokens: readonly Token[],
  from: number,
  isFraction: (sign: string) => boolean,
  hasComma: boolean,
): boolean {
  for (let at = from; at < tokens.length; at++) {
    const token = tokens[at]!;
    if (typeof token !== 'string') continue;
    if (isFraction(token)) return at > from;
    if (token === '"') at = Math.max(at, tokens.indexOf('"', at + 1));
    else if (openers.includes(token)) {
      const end = closerFrom(tokens, at + 1);
      if (end === undefined) return false;
      at = end;
    } else if ((token === '^' || token === '_') && /^[+\-−±∓]$/.test(String(tokens[at + 1]))) at++;
    else if (closers.includes(token) || isLargeOperator(token)) return false;
    else if (isApart(token) && !isDecimalSign(tokens, at, hasComma)) return false;
  }
  return false;
}
