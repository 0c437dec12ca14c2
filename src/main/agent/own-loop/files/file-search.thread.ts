// Looks for a pattern in the text files of a folder. The model wrote the pattern: one that never ends must not hold the
// application up, so it runs in a thread that can be ended.
import { lstat, readFile } from 'node:fs/promises';
import { relative, sep } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import { textInFile } from '#main/files/stores/file-text.ts';
import { isDocumentFile } from '#shared/documents/file-kind.ts';
import { globMatcher } from './globs.ts';
import { walk } from './walk.ts';

export interface FileSearch {
  readonly root: string;
  readonly folder: string;
  readonly pattern: string;
  readonly glob?: string;
  readonly maxMatches: number;
}

const largestFile = 2_000_000;
const longestLine = 300;

async function search({ root, folder, pattern, glob, maxMatches }: FileSearch): Promise<readonly string[]> {
  const wanted = glob ? globMatcher(glob, folder) : () => true;
  const expression = new RegExp(pattern, 'i');
  const found: string[] = [];
  for await (const path of walk(folder)) {
    if (path.endsWith(sep) || isDocumentFile(path) || !wanted(path)) continue;
    const name = relative(root, path).split(sep).join('/');
    for (const [at, line] of (await linesOf(path)).entries()) {
      if (!expression.test(line)) continue;
      found.push(`${name}:${at + 1}: ${line.slice(0, longestLine)}`);
      if (found.length >= maxMatches) return found;
    }
  }
  return found;
}

/** None of what is no text, is too long, or can't be read. */
async function linesOf(path: string): Promise<readonly string[]> {
  try {
    const file = await lstat(path);
    if (!file.isFile() || file.size > largestFile) return [];
    return textInFile(await readFile(path))?.text.split(/\r?\n/) ?? [];
  } catch {
    return [];
  }
}

const answer = await search(workerData as FileSearch).then(
  lines => ({ lines }),
  (error: Error) => ({ error: error.message }),
);
parentPort!.postMessage(answer);
