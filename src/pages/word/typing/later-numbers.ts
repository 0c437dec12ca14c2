// Behind a new item, the numbers of a long list follow when the person pauses, so that no key waits for them.
import type { WordEditorSession } from '#docx/editor/editor-session.ts';

const pauseMs = 100;

export class LaterNumbers {
  readonly #session: () => WordEditorSession;
  readonly #changed: () => void;
  #waiting: ReturnType<typeof setTimeout> | undefined;

  /** `changed` is told when items show other numbers. */
  constructor(session: () => WordEditorSession, changed: () => void) {
    this.#session = session;
    this.#changed = changed;
  }

  edited(): void {
    clearTimeout(this.#waiting);
    if (!this.#session().hasOldNumbers) return;
    this.#waiting = setTimeout(() => {
      if (this.#session().countLists()) this.#changed();
    }, pauseMs);
  }

  close(): void {
    clearTimeout(this.#waiting);
  }
}
