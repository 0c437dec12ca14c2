// Edits that somebody asked for right before a window closes: a busy page may not have told of them yet.
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Desk } from '#main/documents/registry/desk.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';

/** A page that hangs may be closed, too. */
const longestWaitMs = 3000;

interface Waiting {
  readonly window: WindowId;
  readonly settle: () => void;
}

export class LastEdits {
  readonly #senders: Desk['senders'];
  readonly #waiting = new Map<string, Waiting>();

  constructor({ senders }: Pick<Desk, 'senders'>) {
    this.#senders = senders;
  }

  /** Settles once the pages of these windows have told of all edits. */
  async known(windows: Iterable<WindowId>): Promise<void> {
    await Promise.all(Array.from(new Set(windows), window => this.#ask(window)));
  }

  async #ask(window: WindowId): Promise<void> {
    const requestId = randomUUID();
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#waiting.set(requestId, { window, settle: resolve });
    const isAsked = this.#senders.sendTo(window, IPC.editsAsked, { requestId }) !== null;
    if (isAsked) await Promise.race([promise, sleep(longestWaitMs, undefined, { ref: false })]);
    this.#waiting.delete(requestId);
  }

  told({ requestId }: { readonly requestId: string }, window: WindowId): void {
    const waiting = this.#waiting.get(requestId);
    if (waiting?.window === window) waiting.settle();
  }

  /** The page that would answer is gone. */
  pageLeft(window: WindowId): void {
    for (const waiting of this.#waiting.values()) if (waiting.window === window) waiting.settle();
  }
}
