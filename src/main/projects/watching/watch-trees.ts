// Watches the folders of projects, from a thread that runs while there is one.
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';
import type { WatchNews } from './watch-trees.thread.ts';

export interface TreeWatch {
  /** The names of what changed, relative to the folder; none when that isn't known. */
  readonly changed: (names: readonly string[]) => void;
  /** The watch ended by itself. */
  readonly failed: () => void;
}

export class TreeWatches {
  readonly #watches = new Map<number, TreeWatch>();
  #thread: Worker | undefined;
  #last = 0;

  /** Answers the call that ends the watch. */
  watch(folder: string, watch: TreeWatch): () => void {
    const id = ++this.#last;
    this.#watches.set(id, watch);
    this.#thread ??= this.#start();
    this.#thread.postMessage({ id, folder });
    return () => this.#end(id);
  }

  #start(): Worker {
    const thread = startThread(new URL('./watch-trees.thread.ts', import.meta.url));
    thread.unref();
    thread.on('message', ({ id, names, failed }: WatchNews) => {
      const watch = this.#watches.get(id);
      if (failed) this.#watches.delete(id);
      if (failed) watch?.failed();
      else watch?.changed(names);
    });
    thread.on('error', error => {
      console.warn('[workspaces] folders are no longer watched:', error);
      const watches = [...this.#watches.values()];
      this.#watches.clear();
      this.#thread = undefined;
      for (const { failed } of watches) failed();
    });
    return thread;
  }

  #end(id: number): void {
    if (!this.#watches.delete(id)) return;
    this.#thread?.postMessage({ id });
    if (this.#watches.size > 0) return;
    void this.#thread?.terminate();
    this.#thread = undefined;
  }
}
