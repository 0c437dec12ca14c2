// When the pieces of a reply are drawn: a few times a second, and less often while the person types, here or in the
// document, so that no letter waits for them.
import type { ChatEvent } from '#shared/chat/events.ts';

const restingMs = 100;
const typingMs = 1000;
/** Who stopped for so long reads again. */
const typingEndsMs = 1000;

export class ReplyPace {
  readonly #draw: (pieces: readonly ChatEvent[]) => void;
  #pieces: ChatEvent[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #typedAt = Number.NEGATIVE_INFINITY;

  constructor(draw: (pieces: readonly ChatEvent[]) => void) {
    this.#draw = draw;
  }

  /** Answers the call that ends it. */
  start(): () => void {
    const typed = () => {
      this.#typedAt = performance.now();
    };
    addEventListener('keydown', typed, true);
    return () => {
      removeEventListener('keydown', typed, true);
      this.drop();
    };
  }

  add(piece: ChatEvent): void {
    this.#pieces.push(piece);
    const isTyping = performance.now() - this.#typedAt < typingEndsMs;
    this.#timer ??= setTimeout(() => this.drawNow(), isTyping ? typingMs : restingMs);
  }

  /** What comes next builds on it. */
  drawNow(): void {
    const pieces = this.#pieces;
    this.drop();
    if (pieces.length > 0) this.#draw(pieces);
  }

  /** The chat was read anew, with all that they say. */
  drop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#pieces = [];
  }
}
