// The brackets of a formula on one line: where they end, and what stands between signs within them.
import type { LosslessNode } from '#core/lossless/node.ts';

/** A character, or a structure that was there before. */
export type Token = string | LosslessNode;

export const openers = '([{⟨⌈⌊〖├';
export const closers = ')]}⟩⌉⌋〗┤';
const fences = /^[()[\]{}⟨⟩⌈⌉⌊⌋|‖]$/u;

export function isFence(tokens: readonly Token[], at: number): boolean {
  const token = tokens[at];
  return typeof token === 'string' && fences.test(token);
}

/** How many brackets are open there. */
export const depthAt = (tokens: readonly Token[], end: number): number =>
  tokens
    .slice(0, end)
    .reduce<number>(
      (depth, token) =>
        typeof token !== 'string'
          ? depth
          : depth + Number(openers.includes(token)) - Number(closers.includes(token)),
      0,
    );

/** Where the bracket ends that began just before; nothing where it doesn't. */
export function closerFrom(tokens: readonly Token[], from: number): number | undefined {
  let depth = 1;
  for (let at = from; at < tokens.length; at++) {
    const token = tokens[at]!;
    if (typeof token !== 'string') continue;
    if (token === '\\') at++;
    else if (token === '"') at = Math.max(at, tokens.indexOf('"', at + 1));
    else if (token === '├' || token === '┤') {
      depth += token === '├' ? 1 : -1;
      if (depth === 0) return at;
      // The bracket behind it only says how it looks.
      if (isFence(tokens, at + 1)) at++;
    } else if (openers.includes(token)) depth++;
    else if (closers.includes(token) && --depth === 0) return at;
  }
  return undefined;
}

/** The pieces of a stretch between signs that are in no bracket. */
export function cellsBetween(
  tokens: readonly Token[],
  from: number,
  to: number,
  separator: string,
): readonly (readonly [from: number, to: number])[] {
  const cells: [number, number][] = [];
  let [start, depth] = [from, 0];
  for (let at = from; at < to; at++) {
    const token = tokens[at]!;
    if (typeof token !== 'string') continue;
    if (token === '\\') at++;
    else if (openers.includes(token)) depth++;
    else if (closers.includes(token)) depth--;
    else if (token === separator && depth === 0) {
      cells.push([start, at]);
      start = at + 1;
    }
  }
  return [...cells, [start, to]];
}
