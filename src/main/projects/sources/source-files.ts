// Finds the files of a project that are sources, without going through folders that can hold none.
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isIgnoredName, roleOf } from '#shared/agent/project-files.ts';

export async function sourceFiles(
  root: string,
  roleOverrides: Readonly<Record<string, string>>,
): Promise<readonly string[]> {
  const isSource = (path: string) => roleOf(path, roleOverrides) === 'source';
  const chosen = Object.keys(roleOverrides).filter(path => roleOverrides[path] === 'source');
  // A folder that is no source itself is still opened when a file chosen by hand lies below it: an
  // override for "docs/a.md" opens "docs".
  const mayHoldSome = (path: string) =>
    isSource(path) || chosen.some(other => other.replace(/^\/+/, '').startsWith(`${path}/`));
  const files: string[] = [];
  const open = [''];
  while (open.length > 0) {
    const folder = open.pop()!;
    // A folder that can't be read counts as empty. Symbolic links are neither directory nor file
    // here, so they aren't followed.
    for (const entry of await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])) {
      if (isIgnoredName(entry.name)) continue;
      const path = folder ? `${folder}/${entry.name}` : entry.name;
      // Paths stay relative to the root with "/", as in the overrides; the answer holds full
      // paths.
      if (entry.isDirectory() && mayHoldSome(path)) open.push(path);
      if (entry.isFile() && isSource(path)) files.push(join(root, path));
    }
  }
  return files;
}
