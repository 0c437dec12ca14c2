// A thread that has worked and now waits gives its garbage back.
import { collectAllGarbage, collectGarbage, heapFootprint } from './collect-garbage.ts';
import { isSmallBudget, memoryBudgetBytes } from './memory-budget.ts';

const IDLE_GC_DELAY_MS = 1000;
const smallDeviceDelayMs = 50;
const enoughNoted = 32 * 1024 ** 2;
const enoughGrown = 48 * 1024 ** 2;

export interface IdleGcOptions {
  readonly memoryBytes?: number;
  readonly isBusy?: () => boolean;
  readonly collect?: () => void;
  readonly delayMs?: number;
  readonly enabled?: boolean;
  readonly footprint?: () => number;
}

export interface IdleGc {
  /** Call after work that took about this many bytes. */
  note(bytes: number): void;
}

export function createIdleGc({
  memoryBytes = memoryBudgetBytes(),
  isBusy = () => false,
  collect = isSmallBudget(memoryBytes) ? collectAllGarbage : collectGarbage,
  delayMs = isSmallBudget(memoryBytes) ? smallDeviceDelayMs : IDLE_GC_DELAY_MS,
  enabled = true,
  footprint = heapFootprint,
}: IdleGcOptions = {}): IdleGc {
  if (!enabled) return { note() {} };
  let collectedAt = footprint();
  let noted = 0;
  let timer: NodeJS.Timeout | undefined;

  // Each call starts the wait anew, so a collection comes only after `delayMs` without another
  // call. The timer doesn't keep the thread alive.
  const arm = () => {
    clearTimeout(timer);
    timer = setTimeout(fire, delayMs).unref();
  };
  const fire = () => {
    // `noted` stays as it is while the thread is busy, so the collection is put off, not dropped.
    if (isBusy()) return arm();
    collect();
    noted = 0;
    // Measured after collecting, so that growth counts from what survived.
    collectedAt = footprint();
  };
  return {
    note(bytes) {
      noted += Math.max(0, bytes);
      // On a steady heap, three notes of 10 MiB make 30 and arm nothing; a fourth makes 40 and
      // does. Past a limit, each further note postpones the collection.
      if (noted >= enoughNoted || footprint() - collectedAt >= enoughGrown) arm();
    },
  };
}
