// Times work and prints it beside what the machine itself needs.

export const median = (times: readonly number[]): number =>
  times.toSorted((one, other) => one - other)[times.length >> 1]!;

/** The median of several runs, in milliseconds. */
export function time(run: () => void, runs = 5): number {
  const times = Array.from({ length: runs }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  return median(times);
}

export function report(what: string, ours: number, floor: number, floorIs: string): void {
  const ratio = floor > 0 ? ours / floor : Number.POSITIVE_INFINITY;
  const peak = process.resourceUsage().maxRSS / 1024;
  console.log(
    `${what.padEnd(46)} ${ours.toFixed(1).padStart(8)} ms   ${floorIs} ${floor.toFixed(2)} ms (×${ratio.toFixed(1)})   peak ${peak.toFixed(0)} MB`,
  );
}
