// By which an engine of others finds again what was said in a chat.
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { ChatPlace } from '#shared/chat/events.ts';

interface Kept {
  readonly source: string;
  readonly session: string;
}

export class EngineSessions {
  readonly #files: ChatFiles;
  /** Whose sessions these are: another login doesn't know them. */
  readonly #source: string;

  constructor(files: ChatFiles, source: string) {
    this.#files = files;
    this.#source = source;
  }

  async of({ workspaceId, chatId }: ChatPlace): Promise<string | undefined> {
    const { source, session } = ((await this.#files.readHistory(workspaceId, chatId)) ?? {}) as Partial<Kept>;
    return source === this.#source ? session : undefined;
  }

  async keep({ workspaceId, chatId }: ChatPlace, session: string): Promise<void> {
    await this.#files
      .writeHistory(workspaceId, chatId, { source: this.#source, session } satisfies Kept)
      .catch(error => console.warn('[agent] the session was not kept:', error.message));
  }
}
