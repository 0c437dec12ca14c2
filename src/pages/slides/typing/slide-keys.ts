// Letters and keys for the slide in front. Those that come before an inserted shape or slide is there are for what it
// brings, and none goes into a text before the slide shows what was done to it. Whatever a person does behind them, such
// as a press of the pointer or a command, waits with them.
import { pressShapeKey } from '#pages/slides/shapes/shape-keys.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { waitingPlaceholder } from './next-placeholder.ts';
import { TextKeys } from './text-keys.ts';
import { holdsText } from './text-target.ts';

export class SlideKeys {
  readonly #view: SlideTools;
  readonly #text: TextKeys;
  /** Settles when what was inserted can be typed into. */
  #arriving: Promise<void> | undefined;
  /** What a person did before the slide was ready for it, in its order. */
  readonly #waiting: (() => void)[] = [];
  /** Of what waited, what is being done right now; it holds what that has to wait for in turn. */
  #turn: (() => void)[] | undefined;
  #caughtUp: Promise<void> | undefined;

  constructor(view: SlideTools) {
    this.#view = view;
    this.#text = new TextKeys(view);
  }

  /** Whether something that was inserted is on its way, and letters wait for it. */
  get isWaiting(): boolean {
    return this.#arriving !== undefined;
  }

  /** Letters and keys that come before the work is done are for what it brings. */
  async waitFor(work: Promise<unknown>): Promise<void> {
    // What is typed arrives even if the work fails. Work may be part of other work, which goes on behind it.
    const arriving = Promise.allSettled([this.#arriving, work]).then(() => {
      if (this.#arriving === arriving) this.#arriving = undefined;
    });
    this.#arriving = arriving;
    await work;
  }

  /** Whether letters wait, or what they are for is on its way: whatever a person does now comes behind them. */
  get isLate(): boolean {
    return (this.#turn ?? this.#waiting).length > 0 || this.#arriving !== undefined;
  }

  /** Settles when everything that was typed until now is in its text; nothing when it is. */
  get caughtUp(): Promise<void> | undefined {
    return this.#caughtUp ?? this.#arriving;
  }

  get #isBehind(): boolean {
    return this.isLate || !this.#view.editor.isForeseen;
  }

  /** Does it at once, or in its turn when the slide shows what was done before: until then texts may stand elsewhere. */
  inTurn(work: () => void): void {
    if (!this.#isBehind) {
      work();
      return;
    }
    (this.#turn ?? this.#waiting).push(work);
    this.#caughtUp ??= this.#catchUp();
  }

  /** Does it once all letters that wait are in their texts; at once where none do. */
  behindTyped<Result>(work: () => Result | Promise<Result>): Result | Promise<Result> {
    if (!this.isLate) return work();
    return new Promise(done => this.inTurn(() => done((async () => work())())));
  }

  async #catchUp(): Promise<void> {
    while (this.#waiting.length > 0) {
      while (this.#arriving) await this.#arriving;
      if (!this.#view.editor.isForeseen) await this.#view.editor.foreseen();
      // What the last one told the window is drawn by then.
      await undefined;
      const turn: (() => void)[] = [];
      this.#turn = turn;
      try {
        this.#waiting[0]!();
      } catch (error) {
        void this.#view.host.showError(error);
      }
      this.#turn = undefined;
      this.#waiting.splice(0, 1, ...turn);
    }
    this.#caughtUp = undefined;
  }

  insert(text: string): void {
    this.inTurn(() => this.#insert(text));
  }

  /** Typing with a selected shape writes its text anew. */
  #insert(text: string): void {
    const view = this.#view;
    const [shape = waitingPlaceholder(view), ...others] = view.selected;
    if (!view.selection.text) {
      if (!shape || others.length > 0 || !holdsText({ shape })) return;
      view.openText({ shape });
    }
    view.typing.type(text);
  }

  /** `true` when the key was meant for the slide. */
  press(event: KeyboardEvent): boolean {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    // Letters come as text, and function keys are commands.
    const isNamed = !/^(?:.|F\d+)$/u.test(event.key) && (!isShortcut || event.key === 'Enter');
    const isForText = this.isLate || this.#view.selection.text !== undefined;
    if (isNamed && isForText && this.#isBehind) {
      this.inTurn(() => void this.#press(event));
      return true;
    }
    return this.#press(event);
  }

  #press(event: KeyboardEvent): boolean {
    const { painter, typing } = this.#view;
    if (painter.isOn && event.key === 'Escape') {
      painter.putDown();
      return true;
    }
    const { open } = typing;
    return open ? this.#text.press(event, open) : pressShapeKey(this.#view, event);
  }
}
