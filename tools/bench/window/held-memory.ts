// How much memory the application holds, all its processes together.
import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';

const everyMs = 20;

/** In bytes. What several processes share is counted once. */
export const heldMemory = (application: number): number =>
  processesOf(application).reduce((sum, id) => sum + memoryOf(id), 0);

/** The most that the application held at any moment of the work. */
export async function mostHeld(application: number, work: () => Promise<unknown>): Promise<number> {
  let most = 0;
  let isWorking = true;
  const watched = (async () => {
    while (isWorking) {
      most = Math.max(most, heldMemory(application));
      await sleep(everyMs);
    }
  })();
  await work().finally(() => (isWorking = false));
  await watched;
  return most;
}

function processesOf(first: number): readonly number[] {
  const ids = readdirSync('/proc').filter(name => /^\d+$/.test(name));
  const children = Map.groupBy(ids.map(Number), parentOf);
  const found = [first];
  for (const id of found) found.push(...(children.get(id) ?? []));
  return found;
}

/** A process may end while it is looked at. */
function read(id: number, file: string): string {
  try {
    return readFileSync(`/proc/${id}/${file}`, 'utf8');
  } catch {
    return '';
  }
}

const parentOf = (id: number): number => Number(/\) \S (\d+)/.exec(read(id, 'stat'))?.[1]);

const memoryOf = (id: number): number =>
  Number(/^Pss:\s+(\d+)/m.exec(read(id, 'smaps_rollup'))?.[1] ?? 0) * 1024;
