// Finds files of projects by their names, in a thread that keeps their lists while somebody searches.
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';
import type { ListedFile } from './list-files.ts';
import type { FileOrder, FoundFiles } from './project-files.thread.ts';

/** Who searched goes on within that, or the lists are let go. */
const restMs = 5 * 60_000;

export class FileFinder {
  readonly #searches = new Map<number, PromiseWithResolvers<readonly ListedFile[]>>();
  #thread: Worker | undefined;
  #rest: NodeJS.Timeout | undefined;
  #last = 0;

  /** The best `limit` files for a typed query. */
  async find(id: string, root: string, query: string, limit: number): Promise<readonly ListedFile[]> {
    const number = ++this.#last;
    const found = Promise.withResolvers<readonly ListedFile[]>();
    this.#searches.set(number, found);
    this.#thread ??= this.#start();
    this.#tell({ id, search: { number, root, query, limit } });
    try {
      return await found.promise;
    } finally {
      clearTimeout(this.#rest);
      this.#rest = setTimeout(() => this.close(), restMs).unref();
    }
  }

  /** The project's files have changed. */
  invalidate(id: string): void {
    this.#tell({ id });
  }

  #tell(order: FileOrder): void {
    this.#thread?.postMessage(order);
  }

  #start(): Worker {
    const thread = startThread(new URL('./project-files.thread.ts', import.meta.url));
    thread.unref();
    thread.on('message', ({ number, files }: FoundFiles) => {
      this.#searches.get(number)?.resolve(files);
      this.#searches.delete(number);
    });
    thread.on('error', error => {
      if (this.#thread === thread) this.#thread = undefined;
      this.#give(error);
    });
    return thread;
  }

  #give(reason: Error): void {
    for (const { reject } of this.#searches.values()) reject(reason);
    this.#searches.clear();
  }

  close(): void {
    clearTimeout(this.#rest);
    void this.#thread?.terminate();
    this.#thread = undefined;
    this.#give(new Error('The search was ended.'));
  }
}
