// Long work in slices, between which the event loop gets its turn.

export interface SliceOptions {
  /** Cancels the work. */
  readonly signal?: AbortSignal;
  /** Milliseconds of work between two turns of the event loop; 8 when not given. */
  readonly budgetMs?: number;
  /** Waits for a turn of the event loop. */
  readonly yield?: () => Promise<void>;
}

/** Steps are made to take about a millisecond. */
const fewest = 32;
const most = 1 << 16;

/**
 * Calls `step` until it gives false, pausing whenever a slice's time is used up. A step is told how many of its units
 * (tokens, blocks, whatever it counts) to do.
 */
export async function inSlices(step: (units: number) => boolean, options: SliceOptions = {}): Promise<void> {
  const { signal, budgetMs = 8, yield: pause = eventLoopTurn } = options;
  let units = fewest;
  // A step may take as long as one shortly before. Of the first nothing is known, and code is slow when it first runs.
  let longest = budgetMs;
  let began = performance.now();
  let last = began;
  for (;;) {
    if (signal?.aborted) throw new DOMException('Opening cancelled', 'AbortError');
    if (!step(units)) return;
    const now = performance.now();
    const took = now - last;
    if (took < 0.5) units = Math.min(units * 2, most);
    else if (took > 1) units = Math.max(units / 2, fewest);
    longest = Math.max(took, longest * 0.8);
    last = now;
    if (now - began + longest < budgetMs) continue;
    await pause();
    last = began = performance.now();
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

/**
 * Settles after a pause in which a worker's frames are painted too: turns by message all go before them. Work that
 * nobody waits for takes it.
 */
export function unhurriedTurn(): Promise<void> {
  return new Promise(done => setTimeout(done));
}
