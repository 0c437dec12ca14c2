// Remembers whose window was told that its file is gone or can't be read, so that it hears when the file is back.
import type { DiskOutcome } from '#main/documents/registry/disk-checks.ts';

export class GoneOnDisk {
  readonly #gone = new Map<string, DiskOutcome>();

  /** True when the window must hear that what it was told last is over. */
  settle(docId: string, outcome: DiskOutcome): boolean {
    const before = this.#gone.get(docId);
    if (outcome === 'deleted' || outcome === 'unreadable') this.#gone.set(docId, outcome);
    else this.#gone.delete(docId);
    return before !== undefined && before !== outcome;
  }

  has(docId: string): boolean {
    return this.#gone.has(docId);
  }

  /** Forgets documents that are no longer open. */
  retain(open: (docId: string) => boolean): void {
    for (const docId of this.#gone.keys()) if (!open(docId)) this.#gone.delete(docId);
  }
}
