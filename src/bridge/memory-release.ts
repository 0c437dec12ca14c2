// When a page gives memory back: once on each turn to critical pressure, and after closed documents left much.
import type { DeviceBudgets } from '#shared/device-budgets.ts';

const pressureDelayMs = 100;
const megabyte = 1024 * 1024;

/** Clearing a page's caches costs much, so it follows only a real transition. */
export function createPressureMemoryRelease(release: () => unknown): {
  changed(budgets: DeviceBudgets): void;
  stop(): void;
} {
  let wasCritical = false;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const run = async () => {
    waiting = undefined;
    const begun = performance.now();
    try {
      await release();
      console.info('[kestro] renderer pressure release', Math.round(performance.now() - begun));
    } catch (error) {
      console.warn('[kestro] renderer pressure release failed', error);
    }
  };
  return {
    changed({ pressure }) {
      const isCritical = pressure === 'critical';
      if (isCritical && !wasCritical) waiting ??= setTimeout(run, pressureDelayMs);
      wasCritical = isCritical;
    },
    stop: () => clearTimeout(waiting),
  };
}

export interface ResourceRelease {
  /** The bytes that the page's process holds. */
  readonly measure: () => Promise<number>;
  /** Growth over the lowest reading that may stay. */
  readonly budgetBytes: () => number;
  readonly release: () => unknown;
  /** The first call releases at once. */
  readonly purgeFirst?: boolean;
}

/** Call the answer after each closed document; `force` releases whatever the reading. Calls run one after another. */
export function createResourceRelease({
  measure,
  budgetBytes,
  release,
  purgeFirst = true,
}: ResourceRelease): (force?: boolean) => Promise<void> {
  let lowest: number | undefined;
  let last: Promise<void> = Promise.resolve();
  const reading = async () => {
    const bytes = await measure().catch(() => Number.NaN);
    return bytes >= 0 ? bytes : undefined;
  };
  const run = async (force: boolean) => {
    const before = await reading();
    if (before === undefined) {
      lowest = undefined;
      await release();
      return;
    }
    if (lowest === undefined && !force && !purgeFirst) {
      lowest = before;
      return;
    }
    if (lowest !== undefined) {
      lowest = Math.min(lowest, before);
      if (!force && before - lowest < budgetBytes()) return;
    }
    await release();
    lowest = Math.min(lowest ?? Number.POSITIVE_INFINITY, (await reading()) ?? before);
  };
  return (force = false) => {
    const running = last.then(() => run(force));
    last = running.catch(() => {});
    return running;
  };
}

/** Pictures, fonts and compiled code that a page may keep after documents were closed. */
export function nativeCacheBytes({ deviceClass, pressure, bitmapCacheMb }: DeviceBudgets): number {
  const scale = { office2020: 4, workstation: 2, legacy2017: 1, nogpu: 1 }[deviceClass];
  const megabytes = pressure === 'critical' ? bitmapCacheMb : Math.min(1024, bitmapCacheMb * scale);
  return megabytes * megabyte;
}
