// Looks for files by their names: with a hundred thousand of them that takes a while, in which windows are answered.
import { parentPort } from 'node:worker_threads';
import type { ListedFile } from './list-files.ts';
import { matchingFiles, ProjectFileIndex } from './project-file-index.ts';

/** Without a query, the files of the project have changed. */
export interface FileOrder {
  readonly id: string;
  readonly search?: {
    readonly number: number;
    readonly root: string;
    readonly query: string;
    readonly limit: number;
  };
}

export interface FoundFiles {
  readonly number: number;
  readonly files: readonly ListedFile[];
}

const port = parentPort!;
const index = new ProjectFileIndex();

port.on('message', async ({ id, search }: FileOrder) => {
  if (!search) return index.invalidate(id);
  const { number, root, query, limit } = search;
  const files = matchingFiles(await index.files(id, root), query, limit);
  port.postMessage({ number, files } satisfies FoundFiles);
});
