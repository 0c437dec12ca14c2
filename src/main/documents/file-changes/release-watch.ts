// Waits until another program lets go of a file that a save found held.
import { open } from 'node:fs/promises';
import { lstatOrNone } from '#main/files/atomic/file-identity.ts';
import { removeDeadLock } from '#main/files/atomic/lock.ts';
import { lockPath } from '#main/files/atomic/names.ts';

const FIRST_LOOK_MS = 2_000;
const LONGEST_LOOK_MS = 60_000;

/** Whether a save can go over the file now. A program that keeps it for itself refuses to let it be opened. */
async function isFileFree(path: string): Promise<boolean> {
  const lock = lockPath(path);
  if ((await lstatOrNone(lock)) && !(await removeDeadLock(lock))) return false;
  try {
    await (await open(path, 'r+')).close();
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT';
  }
}

interface Watch {
  readonly path: string;
  /** How many saves in a row found the file held. */
  readonly heldSaves: number;
  readonly onReleased: () => void;
  timer: NodeJS.Timeout | undefined;
}

export class FileReleaseWatch {
  readonly #watches = new Map<string, Watch>();
  readonly #probe: (path: string) => Promise<boolean>;
  readonly #firstLookMs: number;
  readonly #longestLookMs: number;

  constructor(probe = isFileFree, firstLookMs = FIRST_LOOK_MS, longestLookMs = LONGEST_LOOK_MS) {
    this.#probe = probe;
    this.#firstLookMs = firstLookMs;
    this.#longestLookMs = longestLookMs;
  }

  /** Calls back once when the file is free. Each save that finds it held again doubles the time between looks. */
  watch(docId: string, path: string, onReleased: () => void): void {
    const before = this.#watches.get(docId);
    clearTimeout(before?.timer);
    const heldSaves = before?.path === path ? before.heldSaves + 1 : 0;
    const watch: Watch = { path, heldSaves, onReleased, timer: undefined };
    this.#watches.set(docId, watch);
    this.#schedule(docId, watch);
  }

  isWaiting(docId: string): boolean {
    return this.#watches.get(docId)?.timer !== undefined;
  }

  /** The document saved or closed. */
  stop(docId: string): void {
    clearTimeout(this.#watches.get(docId)?.timer);
    this.#watches.delete(docId);
  }

  #schedule(docId: string, watch: Watch): void {
    const wait = Math.min(this.#firstLookMs * 2 ** watch.heldSaves, this.#longestLookMs);
    watch.timer = setTimeout(() => this.#look(docId, watch), wait).unref();
  }

  async #look(docId: string, watch: Watch): Promise<void> {
    const free = await this.#probe(watch.path).catch(() => false);
    if (this.#watches.get(docId) !== watch) return;
    if (!free) return this.#schedule(docId, watch);
    watch.timer = undefined;
    watch.onReleased();
  }
}
