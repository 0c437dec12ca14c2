// State that components watch: one record, replaced at each change.
import { useSyncExternalStore } from 'react';

export class Store<State> {
  #state: State;
  readonly #listeners = new Set<() => void>();

  constructor(state: State) {
    this.#state = state;
  }

  /** The same record until something changes. */
  readonly state = (): State => this.#state;

  /** Answers the call that ends the subscription. */
  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  set(state: State): void {
    if (state === this.#state) return;
    this.#state = state;
    for (const changed of this.#listeners) changed();
  }

  update(change: Partial<State>): void {
    this.set({ ...this.#state, ...change });
  }
}

/** A component's view of a store, or of a `DocumentView`. */
export function useStore<State>(store: {
  state(): State;
  subscribe(changed: () => void): () => void;
}): State {
  return useSyncExternalStore(
    changed => store.subscribe(changed),
    () => store.state(),
  );
}
