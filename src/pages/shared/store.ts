// State that components watch: one record, replaced at each change.
import { useRef, useSyncExternalStore } from 'react';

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

/** A component's view of some of a store: whatever else changes there doesn't draw it anew. */
export function useParts<State, Parts extends object>(
  store: Pick<Store<State>, 'state' | 'subscribe'>,
  pick: (state: State) => Parts,
): Parts {
  const picked = useRef<Parts>(undefined);
  return useSyncExternalStore(store.subscribe, () => {
    const parts = pick(store.state());
    picked.current = picked.current && holdsTheSame(picked.current, parts) ? picked.current : parts;
    return picked.current;
  });
}

function holdsTheSame<Parts extends object>(one: Parts, other: Parts): boolean {
  const keys = Object.keys(one) as (keyof Parts)[];
  return keys.length === Object.keys(other).length && keys.every(key => Object.is(one[key], other[key]));
}
