// What the person is writing in each chat. A page's own storage is written late: it would be lost with the power.
import { writeAtomically } from '#main/files/atomic/write.ts';
import { isTextList, readJsonState } from '#main/files/stores/json-state.ts';
import type { HeldMessage } from '#shared/chat/events.ts';
import { Turns } from '#shared/turns.ts';

/** Nobody writes a sentence in that time. */
const restMs = 1000;

const isDraftList = (value: unknown): value is readonly (readonly [string, HeldMessage])[] =>
  Array.isArray(value) &&
  value.every(
    entry => Array.isArray(entry) && typeof entry[1]?.text === 'string' && isTextList(entry[1].files),
  );

export class KeptDrafts {
  readonly #path: string;
  readonly #drafts: Map<string, HeldMessage>;
  readonly #writes = new Turns();
  #rest: NodeJS.Timeout | undefined;

  private constructor(path: string, drafts: Map<string, HeldMessage>) {
    this.#path = path;
    this.#drafts = drafts;
  }

  /** Without those of chats that are gone. */
  static async open(path: string, isChat: (chatId: string) => boolean): Promise<KeptDrafts> {
    const kept = (await readJsonState(path, isDraftList)) ?? [];
    return new KeptDrafts(path, new Map(kept.filter(([chatId]) => isChat(chatId))));
  }

  of(chatId: string): HeldMessage | undefined {
    return this.#drafts.get(chatId);
  }

  keep(chatId: string, { text, files }: HeldMessage): void {
    if (text || files.length > 0) this.#drafts.set(chatId, { text, files });
    else if (!this.#drafts.delete(chatId)) return;
    this.#rest ??= setTimeout(() => void this.write(), restMs).unref();
  }

  /** What isn't on disk yet. */
  async write(): Promise<void> {
    if (this.#rest) {
      clearTimeout(this.#rest);
      this.#rest = undefined;
      void this.#writes
        .run('drafts', () => writeAtomically(this.#path, JSON.stringify([...this.#drafts]), { mode: 0o600 }))
        .catch(error => console.warn('[agent] what is being written is not kept:', error));
    }
    await this.#writes.allIdle();
  }
}
