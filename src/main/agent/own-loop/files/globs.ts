// Patterns for names of files, as programmers write them: `*.md`, `reports/**`, `q?.txt`.
import { relative, sep } from 'node:path';

const special = /[.*+?^${}()|[\]\\]/g;

/** Matches whole texts, in letters of any case. */
function globToRegExp(glob: string): RegExp {
  const source = glob.replace(/\*\*\/|\*\*|\*|\?|[^*?]+/g, part => {
    if (part === '**/') return '(?:.*/)?';
    if (part === '**') return '.*';
    if (part === '*') return '[^/]*';
    return part === '?' ? '[^/]' : part.replace(special, '\\$&');
  });
  return new RegExp(`^${source}$`, 'is');
}

/** A pattern without "/" is about names, any other about paths below `base`. */
export function globMatcher(glob: string, base: string): (absolute: string) => boolean {
  const pattern = glob.replace(/^\.\//, '');
  const matches = globToRegExp(pattern);
  return absolute => {
    const path = relative(base, absolute).split(sep).join('/');
    return matches.test(pattern.includes('/') ? path : path.slice(path.lastIndexOf('/') + 1));
  };
}
