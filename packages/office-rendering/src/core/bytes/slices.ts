// Long work in slices, between which the event loop gets its turn.

export interface SliceOptions {
  /** Cancels the work. */
  readonly signal?: AbortSignal;
  /** Milliseconds of work between two turns of the event loop; 8 when not given. */
  readonly budgetMs?: number;
  /** Waits for a turn of the event loop. */
  readonly yield?: () => Promise<void>;
}

/** Calls `step` until it gives false, pausing whenever a slice's time is used up. */
export async function inSlices(step: () => boolean, options: SliceOptions = {}): Promise<void> {
  const { signal, budgetMs = 8, yield: pause = eventLoopTurn } = options;
  let began = performance.now();
  for (;;) {
    if (signal?.aborted) throw new DOMException('Opening cancelled', 'AbortError');
    if (!step()) return;
    if (performance.now() - began < budgetMs) continue;
    await pause();
    began = performance.now();
  }
}

/** Settles after one trip through the event loop's queue; a message channel isn't slowed down as timers are. */
export function eventLoopTurn(): Promise<void> {
  return new Promise(done => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      done();
    };
    port2.postMessage(undefined);
  });
}
