// What the agents of model makers have alike: each keeps a chat's talk by itself, and is told by which name it finds it.
import type { EngineTurn, TurnEngine } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { ChatPlace } from '#shared/chat/events.ts';

interface Kept {
  readonly source: string;
  readonly session: string;
}

export abstract class SessionEngine implements TurnEngine {
  readonly #files: ChatFiles;
  /** Another engine doesn't know these sessions. */
  readonly #source: string;

  constructor(files: ChatFiles, source: string) {
    this.#files = files;
    this.#source = source;
  }

  protected abstract runIn(session: string | undefined, turn: EngineTurn, text: string): Promise<void>;
  /** Whether it failed because its own files of the talk are gone, or belong to another login. */
  protected abstract isSessionGone(error: unknown): boolean;

  async hasSession(place: ChatPlace): Promise<boolean> {
    return (await this.#sessionOf(place)) !== undefined;
  }

  async run(turn: EngineTurn): Promise<void> {
    const session = await this.#sessionOf(turn);
    try {
      await this.runIn(session, turn, turn.text);
    } catch (error) {
      if (!session || !this.isSessionGone(error)) throw error;
      await this.runIn(undefined, turn, turn.textAnew);
    }
  }

  async #sessionOf({ workspaceId, chatId }: ChatPlace): Promise<string | undefined> {
    const { source, session } = ((await this.#files.readHistory(workspaceId, chatId)) ?? {}) as Partial<Kept>;
    return source === this.#source ? session : undefined;
  }

  protected async keepSession({ workspaceId, chatId }: ChatPlace, session: string): Promise<void> {
    await this.#files
      .writeHistory(workspaceId, chatId, { source: this.#source, session } satisfies Kept)
      .catch(error => console.warn('[agent] the session was not kept:', error.message));
  }
}
