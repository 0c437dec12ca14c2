// Asks a window's page for a password to open, and takes its answer from that window alone.
import { randomUUID } from 'node:crypto';
import type { Senders } from '#main/windows/send.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';

const longestPassword = 255;

export type PasswordAnswer =
  | { readonly status: 'answered'; readonly password: string }
  | { readonly status: 'cancelled' | 'unavailable' };

interface Pending {
  readonly window: WindowId | null;
  readonly settle: (answer: PasswordAnswer) => void;
}

export const isPassword = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= longestPassword;

export class PasswordPrompts {
  readonly #senders: Pick<Senders, 'sendTo'>;
  readonly #pending = new Map<string, Pending>();

  constructor(senders: Pick<Senders, 'sendTo'>) {
    this.#senders = senders;
  }

  /** `incorrect`: the password typed last didn't open the file. */
  askPasswordAnswer(name: string, incorrect: boolean, window: WindowId): Promise<PasswordAnswer> {
    const requestId = randomUUID();
    const { promise, resolve } = Promise.withResolvers<PasswordAnswer>();
    const asked = this.#senders.sendTo(window, IPC.passwordPromptRequest, { requestId, name, incorrect });
    if (asked === null) return Promise.resolve({ status: 'unavailable' });
    this.#pending.set(requestId, { window: asked, settle: resolve });
    return promise;
  }

  /** The password, or null when none came. */
  async ask(name: string, incorrect: boolean, window: WindowId): Promise<string | null> {
    const answer = await this.askPasswordAnswer(name, incorrect, window);
    return answer.status === 'answered' ? answer.password : null;
  }

  /** What isn't a password counts as a cancel; an answer from another window as none. */
  receivePassword(requestId: string, password: unknown, window: WindowId): void {
    const pending = this.#pending.get(requestId);
    if (!pending || pending.window !== window) return;
    this.#pending.delete(requestId);
    pending.settle(isPassword(password) ? { status: 'answered', password } : { status: 'cancelled' });
  }

  /** The window's page can no longer answer. */
  cancelPasswordPrompts(window: WindowId): void {
    for (const [requestId, pending] of this.#pending) {
      if (pending.window !== window) continue;
      this.#pending.delete(requestId);
      pending.settle({ status: 'cancelled' });
    }
  }
}
