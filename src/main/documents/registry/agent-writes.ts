// Knows the agent's writes again: the window that shows such a file follows without speaking of another program.
import type { DocumentRecord } from './document-record.ts';
import { digestOf } from './own-writes.ts';

/** As many files as a long turn may write before their windows have followed. */
const mostKept = 500;

export interface AgentWrite {
  /** What gives back a turn's files belongs to none. */
  readonly turn: string | undefined;
}

export class AgentWrites {
  /** Of whole files, with the turn that wrote them; the last written one comes last. */
  readonly #digests = new Map<string, string | undefined>();

  /** To be called before the file is written, since a watch may be faster than the writer. */
  note(digest: string, turn?: string): void {
    this.#digests.delete(digest);
    this.#digests.set(digest, turn);
    if (this.#digests.size > mostKept) this.#digests.delete(this.#digests.keys().next().value!);
  }

  /** The agent's write that this content is; nothing for that of anybody else. */
  writeOf({ fileBytes, bytes }: Pick<DocumentRecord, 'fileBytes' | 'bytes'>): AgentWrite | undefined {
    const digest = this.#digests.size > 0 ? digestOf(fileBytes ?? bytes) : '';
    return this.#digests.has(digest) ? { turn: this.#digests.get(digest) } : undefined;
  }

  /** Whether the agent wrote what the document holds now, or what it is in conflict with. */
  isSource({ conflictDigest, fileBytes, bytes }: DocumentRecord): boolean {
    if (this.#digests.size === 0) return false;
    return this.#digests.has(conflictDigest ?? digestOf(fileBytes ?? bytes));
  }
}
