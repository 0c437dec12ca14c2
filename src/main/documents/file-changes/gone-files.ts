// Remembers whose window was told that its file is gone, so that it hears when the file is back.
import type { DiskOutcome } from '#main/documents/registry/disk-checks.ts';

export class GoneOnDisk {
  readonly #gone = new Set<string>();

  /** True when the window must hear that the file is back. */
  settle(docId: string, outcome: DiskOutcome): boolean {
    if (outcome !== 'deleted') return this.#gone.delete(docId);
    this.#gone.add(docId);
    return false;
  }

  has(docId: string): boolean {
    return this.#gone.has(docId);
  }

  /** Forgets documents that are no longer open. */
  retain(open: (docId: string) => boolean): void {
    for (const docId of this.#gone) if (!open(docId)) this.#gone.delete(docId);
  }
}
