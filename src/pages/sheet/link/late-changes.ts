// Edits and entries are unsaved work from the moment they are asked for, also while a busy worker hasn't heard of them:
// who closes the workbook meanwhile would lose them without a question.
import { Store } from '#pages/shared/store.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';

const changes: ReadonlySet<ActionName> = new Set([
  'autoSum',
  'beginTyping',
  'changeObjects',
  'clearHere',
  'deleteHere',
  'edit',
  'enter',
  'insertHere',
  'paste',
  'pasteCopied',
  'pasteOwn',
  'pasteTable',
  'placeObjects',
  'typeText',
  'writeEquation',
]);

/** A worker at rest answers sooner, and its own state tells of the change. */
const lateAfterMs = 50;

export class LateChanges {
  /** Whether a change waits for the worker. */
  readonly wait = new Store(false);
  #onTheirWay = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  follow(action: ActionName, answer: Promise<unknown>): void {
    if (!changes.has(action)) return;
    if (this.#onTheirWay++ === 0) this.#timer = setTimeout(this.tellNow, lateAfterMs);
    const done = () => {
      if (--this.#onTheirWay > 0) return;
      clearTimeout(this.#timer);
      this.wait.set(false);
    };
    answer.then(done, done);
  }

  readonly tellNow = (): void => this.wait.set(this.#onTheirWay > 0);
}
