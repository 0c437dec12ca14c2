// Notices changes in the folders of open documents. Its word is only a hint: each document is compared with its
// file before anything is told.
import { type FSWatcher, watch } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { folderNow } from '#main/files/atomic/folder-clock.ts';
import { removeStaleTempFiles } from '#main/files/atomic/sweep.ts';

const quietMs = 250;

export class FolderWatch {
  readonly #watchers = new Map<string, FSWatcher>();
  readonly #changed: (paths: readonly string[]) => void;
  readonly #touched = new Set<string>();
  readonly #swept = new Set<string>();
  #timer: NodeJS.Timeout | undefined;

  constructor(changed: (paths: readonly string[]) => void) {
    this.#changed = changed;
  }

  /** Watches the folders of these files, and no others any longer. */
  follow(paths: readonly string[]): void {
    const folders = new Set(paths.map(path => dirname(path)));
    for (const [folder, watcher] of this.#watchers) {
      if (folders.has(folder)) continue;
      watcher.close();
      this.#watchers.delete(folder);
    }
    for (const folder of folders) {
      if (!this.#watchers.has(folder)) this.#start(folder);
      this.#sweep(folder);
    }
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.follow([]);
  }

  /** A save that a crash cut off left its files beside the document: they go when the folder is used again. */
  #sweep(folder: string): void {
    if (this.#swept.has(folder)) return;
    this.#swept.add(folder);
    void removeStaleTempFiles(folder, { now: folderNow });
  }

  #start(folder: string): void {
    try {
      const watcher = watch(folder, { persistent: false }, (_event, name) => {
        if (!name?.startsWith('.kestro-')) this.#note(name ? join(folder, name) : folder);
        // The folder itself was renamed: systems tell it under its own name, as a file in it.
        if (name === basename(folder)) this.#note(folder);
      });
      watcher.on('error', () => {
        watcher.close();
        this.#watchers.delete(folder);
        this.#note(folder);
      });
      this.#watchers.set(folder, watcher);
    } catch {
      // A folder that can't be watched, as on some network drives: the check when a window comes to the front remains.
    }
  }

  #note(path: string): void {
    this.#touched.add(path);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      const paths = [...this.#touched];
      this.#touched.clear();
      this.#changed(paths);
    }, quietMs).unref();
  }
}
