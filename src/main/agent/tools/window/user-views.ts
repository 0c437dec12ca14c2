// Asks all windows what the person looks at. One that is slow or gone hides nothing of the others.
import { randomUUID } from 'node:crypto';
import { liesInside } from '#main/agent/guard/project-paths.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import type { SeenDocument, UserView } from '#shared/agent/user-view.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, WindowId } from '#shell/shell.ts';

/**
 * The longest that a silent window can hold up the agent.
 */
const answerWithinMs = 2000;

/**
 * One open question: the windows that were asked, their replies so far and the function that ends
 * the wait.
 */
interface Waiting {
  readonly windows: readonly WindowId[];
  readonly replies: Map<WindowId, readonly SeenDocument[]>;
  readonly done: () => void;
}

export class UserViews {
  readonly #senders: Pick<Senders, 'sendTo'>;
  readonly #workbench: Pick<Workbench, 'ids' | 'frontId'>;
  readonly #waiting = new Map<string, Waiting>();

  constructor(
    messages: Pick<Messages, 'listen'>,
    senders: Pick<Senders, 'sendTo'>,
    workbench: Pick<Workbench, 'ids' | 'frontId'>,
  ) {
    this.#senders = senders;
    this.#workbench = workbench;
    // One listener serves all questions, and the request id tells them apart.
    messages.listen(IPC.userViewReply, ({ requestId, documents }, { window }) => {
      const waiting = this.#waiting.get(requestId);
      // Drops replies to questions that are over, replies from windows that weren't asked and
      // those without a list.
      if (!waiting?.windows.includes(window) || !Array.isArray(documents)) return;
      waiting.replies.set(window, documents);
      // Replies are kept by window, so a second one from the same window replaces the first and
      // can't end the wait early.
      if (waiting.replies.size === waiting.windows.length) waiting.done();
    });
  }

  /** Null when no window answers. `root` is the project's real folder. */
  async ask(root: string, withinMs = answerWithinMs): Promise<UserView | null> {
    const requestId = randomUUID();
    const windows = this.#workbench.ids();
    const replies = new Map<WindowId, readonly SeenDocument[]>();
    const { promise, resolve } = Promise.withResolvers<void>();
    if (windows.length === 0) return null;
    // Must come before the requests are sent, or a quick reply would find no entry and be lost.
    this.#waiting.set(requestId, { windows, replies, done: resolve });
    // The timer and the last reply settle the same promise; whichever comes second has no effect.
    const tooLate = setTimeout(resolve, withinMs);
    for (const window of windows) this.#senders.sendTo(window, IPC.userViewRequest, { requestId });
    await promise;
    clearTimeout(tooLate);
    this.#waiting.delete(requestId);
    // No reply at all gives null, whereas windows that answer with empty lists give a view without
    // documents.
    if (replies.size === 0) return null;
    const front = this.#workbench.frontId();
    // Keeps the order of the windows, not that of the replies. Each window knows only its own
    // focus, so it counts only for the window in front.
    const documents = windows.flatMap(window =>
      (replies.get(window) ?? []).map(each => ({ ...each, focused: each.focused && window === front })),
    );
    // One document of the project in any window is enough for `projectShown`. An unsaved one has
    // no path and doesn't count.
    const isInProject = ({ filePath }: SeenDocument) => filePath !== null && liesInside(root, filePath);
    return { projectShown: documents.some(isInProject), documents };
  }
}
