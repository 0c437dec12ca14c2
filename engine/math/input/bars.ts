// Bars as brackets, such as those of |x|: they have no sides, so what stands around them tells which of them open.
import { closers, openers, type Token } from './brackets.ts';
import { isApart } from './products.ts';

export const isBar = (token: Token | undefined): boolean => token === '|' || token === '‖';

/** Where the bar closes that stands there; nothing where it doesn't open. */
export function barEnd(tokens: readonly Token[], open: number): number | undefined {
  // The bounds of an integral stand behind a bar that closes nothing.
  if (tokens[open + 1] === '^' || tokens[open + 1] === '_') return undefined;
  let depth = 0;
  for (let at = open + 1; at < tokens.length; at++) {
    const token = tokens[at]!;
    if (typeof token !== 'string') continue;
    if (token === '\\') at++;
    else if (token === '"') at = Math.max(at, tokens.indexOf('"', at + 1));
    else if (openers.includes(token)) depth++;
    else if (closers.includes(token) && --depth < 0) return undefined;
    else if (token === tokens[open] && depth === 0) {
      if (!opensBehind(tokens, at, open)) return at;
      const inner = barEnd(tokens, at);
      if (inner === undefined) return undefined;
      at = inner;
    }
  }
  return undefined;
}

/** Behind an operator or another opening bar, a bar opens. */
function opensBehind(tokens: readonly Token[], at: number, open: number): boolean {
  const before = tokens[at - 1];
  return (
    at === open + 1 || (typeof before === 'string' && before !== ' ' && !isBar(before) && isApart(before))
  );
}

/** The bars that close, each with the one that it closes. */
export function closedBars(tokens: readonly Token[]): ReadonlyMap<number, number> {
  const pairs = new Map<number, number>();
  for (let at = 0; at < tokens.length; at++) {
    const end = isBar(tokens[at]) && tokens[at - 1] !== '\\' ? barEnd(tokens, at) : undefined;
    if (end === undefined) continue;
    pairs.set(end, at);
    at = end;
  }
  return pairs;
}

/** Whether a bar at the end of these would close one of them. */
export function hasOpenBar(tokens: readonly Token[], sign: string): boolean {
  return closedBars([...tokens, sign]).has(tokens.length);
}
