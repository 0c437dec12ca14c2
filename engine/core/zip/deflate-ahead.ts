// Compresses large new parts before a save writes them, without holding up the thread that shows the document.
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import { type PartBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { chunkHelper } from '#core/deflate/chunk-helper.ts';
import { chunkedFrom, deflateByHelper, deflateSteps } from '#core/deflate/deflate-part.ts';
import { hasStreamWorkers, runStreamJob } from '#core/stream-workers/pool.ts';
import { checkedEntry, hasEntry, rememberEntry } from './entries.ts';

/** Smaller parts are compressed sooner than anybody is reached. */
const smallestAhead = 64 * 1024;

const running = new WeakMap<PartBytes, { readonly end: Promise<void>; readonly signal?: AbortSignal }>();

/**
 * Compresses the bytes so that `entryFor` finds their entry: a new part on a worker, an edited one by this thread's
 * helper or here in slices, since most of it is known from the last save. Never rejects: what failed, the save does itself.
 */
export async function deflateAhead(bytes: PartBytes, options: SliceOptions = {}): Promise<void> {
  if (bytes.length < smallestAhead || hasEntry(bytes)) return;
  const other = running.get(bytes);
  if (other) {
    await other.end;
    const isGivenUp = other.signal?.aborted === true;
    return isGivenUp && !options.signal?.aborted ? deflateAhead(bytes, options) : undefined;
  }
  const work = bytes instanceof SplicedBytes ? deflateEdited(bytes, options) : deflateOnWorker(bytes);
  const end = work.catch(() => {}).finally(() => running.delete(bytes));
  running.set(bytes, { end, ...(options.signal && { signal: options.signal }) });
  return end;
}

async function deflateEdited(bytes: SplicedBytes, options: SliceOptions): Promise<void> {
  const { signal } = options;
  const helper = bytes.length < chunkedFrom ? undefined : chunkHelper();
  if (!helper) return deflateInSlices(bytes, options);
  try {
    const { data, crc } = await deflateByHelper(bytes, helper, signal);
    if (data.length < bytes.length) rememberEntry(bytes, { method: 8, data, size: bytes.length }, crc);
  } catch (error) {
    signal?.throwIfAborted();
    console.warn('Compressing on another thread failed', error);
    await deflateInSlices(bytes, options);
  }
}

async function deflateInSlices(bytes: SplicedBytes, options: SliceOptions): Promise<void> {
  const steps = deflateSteps(bytes);
  let data: Uint8Array | undefined;
  await inSlices(() => {
    const { done, value } = steps.next();
    if (done) data = value;
    return !done;
  }, options);
  const { crc, ...entry } = checkedEntry(bytes, data);
  rememberEntry(bytes, entry, crc);
}

async function deflateOnWorker(bytes: Uint8Array): Promise<void> {
  if (!hasStreamWorkers()) return;
  const result = await runStreamJob({ kind: 'deflate', data: bytes.slice() });
  if (result?.data === undefined || hasEntry(bytes)) return;
  rememberEntry(bytes, { method: 8, data: result.data, size: bytes.length }, result.crc);
}
