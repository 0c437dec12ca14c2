// What open documents hold at this moment, asked of the pages that show them.
import { randomUUID } from 'node:crypto';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';

interface Waiting {
  readonly window: WindowId;
  readonly settle: (copy: DocumentCopy | undefined) => void;
}

export class PageCopies {
  readonly #desk: Pick<Desk, 'senders' | 'workbench'>;
  readonly #waiting = new Map<string, Waiting>();

  constructor(desk: Pick<Desk, 'senders' | 'workbench'>) {
    this.#desk = desk;
  }

  /** Nothing where no page has the document ready: it has no edits then. `withTyped` as for `DocumentView.copy`. */
  async of(docId: string, withTyped = false): Promise<DocumentCopy | undefined> {
    const window = this.#desk.workbench.ownerOf(docId);
    if (window === undefined) return undefined;
    const requestId = randomUUID();
    const { promise, resolve } = Promise.withResolvers<DocumentCopy | undefined>();
    this.#waiting.set(requestId, { window, settle: resolve });
    if (this.#desk.senders.sendTo(window, IPC.copyAsked, { requestId, docId, withTyped }) === null)
      this.given({ requestId }, window);
    return promise;
  }

  /** The page's answer; from another window it counts as none. */
  given(
    { requestId, copy }: { readonly requestId: string; readonly copy?: DocumentCopy },
    window: WindowId,
  ): void {
    const waiting = this.#waiting.get(requestId);
    if (waiting?.window !== window) return;
    this.#waiting.delete(requestId);
    waiting.settle(copy);
  }

  pageLeft(window: WindowId): void {
    for (const [requestId, waiting] of this.#waiting)
      if (waiting.window === window) this.given({ requestId }, window);
  }
}
