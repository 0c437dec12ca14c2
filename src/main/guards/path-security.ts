// Keeps paths that come from a page, a tool or a stored record inside the folder that they are meant for.
import { lstatSync, realpathSync } from 'node:fs';
import { dirname, isAbsolute, relative, resolve, sep } from 'node:path';

const maxPathLength = 4096;

function assertPath(path: unknown): asserts path is string {
  const valid =
    typeof path === 'string' &&
    path.length <= maxPathLength &&
    !path.includes('\0') &&
    !path.split(/[/\\]/).includes('..');
  if (!valid) throw new Error('Invalid file path.');
}

/** The absolute path, which leaves `root` neither by its name nor through a symbolic link. */
export function confinedPath(root: string, path: unknown): string {
  assertPath(path);
  const base = resolve(root);
  const full = resolve(base, path);
  const below = relative(base, full);
  if (below === '..' || below.startsWith(`..${sep}`) || isAbsolute(below))
    throw new Error('Path outside allowed root.');
  realpathSync(base);
  for (let entry = full; entry !== base; entry = dirname(entry))
    if (isLink(entry)) throw new Error('Symbolic links are not allowed here.');
  return full;
}

/** What doesn't exist yet is no link: a file that is about to be written. */
const isLink = (entry: string) => lstatSync(entry, { throwIfNoEntry: false })?.isSymbolicLink() ?? false;
