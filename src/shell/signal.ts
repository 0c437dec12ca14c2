// Something that happens, and those who want to know of it.
import type { Subscribe } from './shell.ts';

export class Signal<Event = void> {
  readonly #handlers = new Set<(event: Event) => void>();

  readonly subscribe: Subscribe<Event> = handler => {
    // A function of its own for each subscription: the same handler may come twice.
    const own = (event: Event) => handler(event);
    this.#handlers.add(own);
    return () => this.#handlers.delete(own);
  };

  /** A handler that fails is logged, and the others are still called. */
  emit(event: Event): void {
    void this.settled(event);
  }

  /** As `emit`, and settles once all have done what they do about it. */
  async settled(event: Event): Promise<void> {
    const call = async (handler: (event: Event) => void) => {
      try {
        await handler(event);
      } catch (error) {
        console.error('[shell]', error);
      }
    };
    await Promise.all([...this.#handlers].map(call));
  }
}

/** Asks handlers in turn until one says no. */
export class Hold<Event = void> {
  readonly #handlers: ((event: Event) => boolean | Promise<boolean>)[] = [];

  readonly add = (handler: (event: Event) => boolean | Promise<boolean>): void => {
    this.#handlers.push(handler);
  };

  async allows(event: Event): Promise<boolean> {
    for (const handler of this.#handlers) if (!(await handler(event))) return false;
    return true;
  }
}
