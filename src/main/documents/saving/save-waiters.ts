// Waits for saves that the main process asked a page for.
import type { WindowId } from '#shell/shell.ts';

/** No editor: the tab was brought back at the launch and hasn't been shown since. */
export type PageAnswer = 'saved' | 'not-saved' | 'no-editor';

interface Waiting {
  /** The window that was asked. */
  readonly window: WindowId | undefined;
  readonly answer: Promise<PageAnswer>;
  readonly resolve: (answer: PageAnswer) => void;
}

export class SaveWaiters {
  readonly #waiting = new Map<string, Waiting>();

  /** Calls `request` unless a save of the document was asked for already; both then get the one answer. */
  join(docId: string, window: WindowId | undefined, request: () => void): Promise<PageAnswer> {
    const before = this.#waiting.get(docId);
    if (before) return before.answer;
    const { promise: answer, resolve } = Promise.withResolvers<PageAnswer>();
    this.#waiting.set(docId, { window, answer, resolve });
    request();
    return answer;
  }

  settle(docId: string, answer: PageAnswer): void {
    const waiting = this.#waiting.get(docId);
    this.#waiting.delete(docId);
    waiting?.resolve(answer);
  }

  /** What a window says counts only where it was asked. */
  answer(docId: string, answer: PageAnswer, window: WindowId): void {
    if (this.#waiting.get(docId)?.window === window) this.settle(docId, answer);
  }

  /** The page that would answer is gone. */
  abandon(docIds: readonly string[]): void {
    for (const docId of docIds) this.settle(docId, 'not-saved');
  }

  abandonAll(): void {
    this.abandon([...this.#waiting.keys()]);
  }
}
