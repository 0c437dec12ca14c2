// Looks for a file below a folder, the nearest first.
import type { BigIntStats } from 'node:fs';
import { lstat, opendir, realpath, stat } from 'node:fs/promises';
import { extname, join, sep } from 'node:path';
import { isIgnoredName } from '#shared/agent/project-files.ts';

/** How many entries may still be looked at. Searches that share one share the limit. */
export interface SearchBudget {
  left: number;
}

export interface WantedFile {
  /** With its dot, in lower case. */
  readonly extension: string;
  /** This folder was looked through already. */
  readonly skip?: string;
  readonly matches: (file: BigIntStats, path: string) => boolean;
}

/** Links are not followed, and what projects never show is left out. Nothing when the budget is spent. */
export async function findInTree(
  root: string,
  { extension, skip, matches }: WantedFile,
  budget: SearchBudget,
): Promise<string | undefined> {
  const realRoot = await realpath(root).catch(() => undefined);
  if (realRoot === undefined) return undefined;
  const folders = [realRoot];
  for (const folder of folders) {
    if (folder !== realRoot && !(await lstat(folder).catch(() => undefined))?.isDirectory()) continue;
    const entries = await opendir(folder).catch(() => undefined);
    if (!entries) continue;
    for await (const entry of entries) {
      if (budget.left-- <= 0) return undefined;
      const path = join(folder, entry.name);
      if (isIgnoredName(entry.name)) continue;
      if (entry.isDirectory()) folders.push(path);
      if (!entry.isFile() || folder === skip || extname(entry.name).toLowerCase() !== extension) continue;
      const file = await stat(path, { bigint: true }).catch(() => undefined);
      if (!file?.isFile() || !matches(file, path)) continue;
      if ((await realpath(path).catch(() => '')).startsWith(realRoot + sep)) return path;
    }
  }
  return undefined;
}
