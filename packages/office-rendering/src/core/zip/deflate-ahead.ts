// Compresses large new parts on a worker before a save writes them.
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { hasStreamWorkers, runStreamJob } from '#core/stream-workers/pool.ts';
import { hasEntry, rememberEntry } from './entries.ts';

/** Smaller parts are compressed sooner than a worker is reached. */
const smallestAhead = 64 * 1024;

const running = new WeakMap<PartBytes, Promise<void>>();

/**
 * Has a worker compress the bytes and show that they can be read back, so that `entryFor` finds the entry. Never
 * rejects: what a worker failed to do, the save does itself.
 */
export function deflateAhead(bytes: PartBytes): Promise<void> {
  if (bytes.length < smallestAhead || hasEntry(bytes) || !hasStreamWorkers()) return Promise.resolve();
  let run = running.get(bytes);
  if (run === undefined) {
    run = deflateOnWorker(bytes).finally(() => running.delete(bytes));
    running.set(bytes, run);
  }
  return run;
}

async function deflateOnWorker(bytes: PartBytes): Promise<void> {
  try {
    const result = await runStreamJob({ kind: 'deflate', data: joinedBytes(bytes).slice() });
    if (result?.data === undefined || hasEntry(bytes)) return;
    rememberEntry(bytes, { method: 8, data: result.data, size: bytes.length }, result.crc);
  } catch {
    // The save compresses the part on its own thread.
  }
}
