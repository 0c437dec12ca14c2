// Where the paths that a model writes lead: they stay in the project's folder, also through links.
import { lstat, readlink, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { windowsNameProblem } from './windows-names.ts';

/** As many as systems themselves follow. */
const MAX_LINK_HOPS = 40;

/** The notes that the project's people and its agent keep together: the one hidden file that belongs to the project. */
export const projectBrief = '.kestro/project.md';

const isMissing = (error: unknown) =>
  ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');

/** A folder lies inside itself. */
export function liesInside(folder: string, path: string): boolean {
  const below = relative(folder, path);
  return below !== '..' && !below.startsWith(`..${sep}`) && !isAbsolute(below);
}

/** Where a write to the path would go: through all links, also those to what doesn't exist yet. */
export async function realTarget(absolute: string): Promise<string> {
  const missing: string[] = [];
  let hops = 0;
  for (let path = absolute; ; ) {
    try {
      return join(await realpath(path), ...missing);
    } catch (error) {
      if (!isMissing(error)) throw error;
    }
    const found = await lstat(path).catch(() => undefined);
    if (found?.isSymbolicLink()) {
      if (++hops > MAX_LINK_HOPS) throw new Error(`Too many symbolic links at ${absolute}.`);
      path = resolve(dirname(path), await readlink(path));
    } else if (dirname(path) === path) {
      return join(path, ...missing);
    } else {
      missing.unshift(basename(path));
      path = dirname(path);
    }
  }
}

/** The absolute path of a project path, as it is written. Fails with `message` for one that leads out of the project. */
export async function insideWorkspace(
  root: string,
  path: string,
  message = `${path} is outside the project folder.`,
  platform: NodeJS.Platform = process.platform,
): Promise<string> {
  const written = resolve(root, path || '.');
  if (path.includes('\0') || !liesInside(root, written)) throw new Error(message);
  const problem = platform === 'win32' ? windowsNameProblem(relative(root, written)) : null;
  if (problem) throw new Error(`${problem} Choose another name for ${path}.`);
  const [realRoot, target] = await Promise.all([realpath(root), realTarget(written)]);
  if (!liesInside(realRoot, target)) throw new Error(message);
  return written;
}

/**
 * The project path in the letter case and through the links that the disk has. Null for the project's folder itself,
 * for what lies outside, and below names that `skipped` accepts.
 */
export async function diskRelative(
  root: string,
  absolute: string,
  skipped: (name: string) => boolean,
): Promise<string | null> {
  const realRoot = await realpath(root).catch(() => root);
  const missing: string[] = [];
  let path = absolute;
  let real: string | undefined;
  while ((real = await realpath(path).catch(() => undefined)) === undefined) {
    if (dirname(path) === path) return null;
    missing.unshift(basename(path));
    path = dirname(path);
  }
  const found = join(real, ...missing);
  if (found === realRoot || !liesInside(realRoot, found)) return null;
  const names = relative(realRoot, found).split(sep);
  const projectPath = names.join('/');
  return projectPath !== projectBrief && names.some(skipped) ? null : projectPath;
}
