// Replacement texts: "$1" and "${name}" stand for what groups matched, "$$" for a dollar sign.
import type { RegexMatch } from './engine/linear-regex.ts';

const reference = /\$(?:(\$)|\{([^}]*)\}|(\w+))/g;

export function expand(replacement: string, match: RegexMatch, names: ReadonlyMap<string, number>): string {
  return replacement.replace(reference, (_, dollar?: string, braced?: string, bare?: string) => {
    if (dollar) return '$';
    const name = braced ?? bare ?? '';
    const isNumber = braced === undefined ? /^\d+$/.test(name) : /^\+?\d+$/.test(name);
    const group = isNumber ? Number(name) : names.get(name);
    return (group === undefined ? undefined : match.groups[group]) ?? '';
  });
}
