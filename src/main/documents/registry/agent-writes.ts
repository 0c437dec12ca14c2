// Knows the agent's writes again: the window that shows such a file follows without speaking of another program.
import type { DocumentRecord } from './document-record.ts';
import { digestOf } from './own-writes.ts';

/** As many files as a long turn may write before their windows have followed. */
const mostKept = 500;

export class AgentWrites {
  /** Of whole files; the last written one comes last. */
  readonly #digests = new Set<string>();

  /** To be called before the file is written, since a watch may be faster than the writer. */
  note(digest: string): void {
    this.#digests.delete(digest);
    this.#digests.add(digest);
    if (this.#digests.size > mostKept) this.#digests.delete(this.#digests.values().next().value!);
  }

  /** Whether the agent wrote what the document holds now, or what it is in conflict with. */
  isSource({ conflictDigest, fileBytes, bytes }: DocumentRecord): boolean {
    if (this.#digests.size === 0) return false;
    return this.#digests.has(conflictDigest ?? digestOf(fileBytes ?? bytes));
  }
}
