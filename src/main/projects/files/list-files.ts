// Walks over project folders, which may hold anything up to a whole home folder: each one is bounded, reads no file's
// content and follows no link.
import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isIgnoredName } from '#shared/agent/project-files.ts';

export interface WalkLimits {
  /** The deepest level of folders that is read; the project's folder is level 0. */
  readonly maxDepth: number;
  readonly maxDirs: number;
  readonly maxFiles: number;
}

export const WALK_LIMITS: WalkLimits = { maxDepth: 12, maxDirs: 5000, maxFiles: 20_000 };

export interface ListedFile {
  readonly name: string;
  readonly path: string;
  /** Below the project's folder, with "/". */
  readonly relPath: string;
}

export interface FileListing {
  readonly files: readonly ListedFile[];
  /** There are more than were listed. */
  readonly truncated: boolean;
}

/** Folder by folder, the nearest first. */
export async function listProjectFiles(root: string, limits = WALK_LIMITS): Promise<FileListing> {
  const files: ListedFile[] = [];
  let level = [''];
  let read = 0;
  for (let depth = 0; depth <= limits.maxDepth && level.length > 0; depth++) {
    const deeper: string[] = [];
    for (const folder of level) {
      if (read++ >= limits.maxDirs) return { files, truncated: true };
      for (const entry of await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])) {
        if (isIgnoredName(entry.name)) continue;
        const relPath = folder ? `${folder}/${entry.name}` : entry.name;
        if (entry.isDirectory()) deeper.push(relPath);
        else if (entry.isFile()) {
          if (files.length >= limits.maxFiles) return { files, truncated: true };
          files.push({ name: entry.name, path: join(root, relPath), relPath });
        }
      }
    }
    level = deeper;
  }
  return { files, truncated: level.length > 0 };
}

/** When anything in the tree was written last, as far as a short look tells; 0 without any file. */
export async function newestFileMtime(
  root: string,
  { maxEntries = 2048, maxDepth = 8, budgetMs = 100 } = {},
): Promise<number> {
  const until = performance.now() + budgetMs;
  const folders = [{ path: root, depth: 0 }];
  let left = maxEntries;
  let newest = 0;
  const isOver = () => left <= 0 || performance.now() > until;
  for (const { path, depth } of folders) {
    if (isOver()) break;
    for (const entry of await readdir(path, { withFileTypes: true }).catch(() => [])) {
      if (isOver()) break;
      left -= 1;
      if (isIgnoredName(entry.name)) continue;
      const inner = join(path, entry.name);
      if (entry.isDirectory() && depth < maxDepth) folders.push({ path: inner, depth: depth + 1 });
      if (!entry.isFile()) continue;
      const mtime = await lstat(inner).then(
        ({ mtimeMs }) => mtimeMs,
        () => 0,
      );
      newest = Math.max(newest, Math.min(mtime, Date.now()));
    }
  }
  return newest;
}
