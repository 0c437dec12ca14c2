// Runs what moves for a while.

/**
 * Has frames drawn, each with the milliseconds that have passed, and the last one in any case: at once when the signal
 * ends it early.
 */
export function playFrames(
  durationMs: number,
  draw: (ms: number) => void,
  signal: AbortSignal,
): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  if (durationMs <= 0 || signal.aborted) {
    draw(durationMs);
    resolve();
    return promise;
  }
  const begun = performance.now();
  let isOver = false;
  const end = () => {
    if (isOver) return;
    isOver = true;
    draw(durationMs);
    resolve();
  };
  const next = () => {
    if (isOver) return;
    const ms = performance.now() - begun;
    if (ms >= durationMs) {
      end();
      return;
    }
    draw(ms);
    requestAnimationFrame(next);
  };
  signal.addEventListener('abort', end, { once: true });
  next();
  return promise;
}
