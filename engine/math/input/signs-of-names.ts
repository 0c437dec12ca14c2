// Puts signs in the places of the names that people type for them behind a backslash.
import type { Token } from './brackets.ts';
import { symbolNamed } from './symbols.ts';

/** A sign means what it would mean if somebody had typed it instead of its name. A blank behind a name only ends that. */
export function withNamedSigns(tokens: readonly Token[]): readonly Token[] {
  const line: Token[] = [];
  for (let at = 0; at < tokens.length; ) {
    const token = tokens[at]!;
    let end = at + 1;
    let sign: string | undefined;
    if (token === '"') end = Math.max(end, tokens.indexOf('"', end) + 1);
    if (token === '\\') {
      while (/^[A-Za-z]$/.test(String(tokens[end] ?? ''))) end++;
      sign = symbolNamed(tokens.slice(at + 1, end).join(''));
      // Without a name, it takes the meaning from what stands behind it.
      if (end === at + 1) end++;
    }
    if (sign === undefined) line.push(...tokens.slice(at, end));
    else line.push(...(sign === '\\' ? ['\\', sign] : [sign]));
    at = end + Number(sign !== undefined && tokens[end] === ' ');
  }
  return line;
}
