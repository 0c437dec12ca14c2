// The thread that paints one PDF or SVG picture. It gets one request, and ends when its answer was taken.
import { parentPort } from 'node:worker_threads';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { spooledPages } from './page-spool.ts';
import type { PainterPreparation, PainterReply, PainterRequest } from './paint-pdf.ts';
import { type Arrival, ArrivingPages } from './processes/arriving-pages.ts';
import {
  LostProcess,
  PageProcess,
  paintedByProcesses,
  worthwhileProcesses,
} from './processes/page-processes.ts';
import { sceneToSvg } from './scene-to-svg.ts';
import { joinedPages, scenesToPdf } from './scenes-to-pdf.ts';
import { warmUp } from './warm-up.ts';

/** Nobody looks more often how far it is. */
const tellEveryMs = 50;

registerNativeCodecs();
const port = parentPort!;
const reply = (message: PainterReply, transfer: ArrayBuffer[] = []) => port.postMessage(message, transfer);

/** They were started ahead. */
let ready: readonly PageProcess[] = [];
let arriving: ArrivingPages | undefined;

// An arrival may be the bare string 'cancelled', and `in` throws on a string, so the type is
// checked first.
port.on('message', (message: PainterPreparation | PainterRequest | Arrival) => {
  if (typeof message === 'object' && 'prepare' in message) prepare(message.prepare);
  else if (typeof message === 'object' && 'source' in message) void answer(message);
  else arriving?.take(message);
});

function prepare(count: number): void {
  if (count > 1) ready = processes(count);
  else warmUp().catch(error => console.warn(`[pdf] ${error.message}`));
}

/** So many, of which some may be there. */
function processes(count: number): readonly PageProcess[] {
  // Never shrinks: with 2 ready and 5 asked for, 3 are started; with 4 ready and 3 asked for, all
  // 4 stay.
  return [...ready, ...Array.from({ length: Math.max(0, count - ready.length) }, () => new PageProcess())];
}

async function answer(request: PainterRequest): Promise<void> {
  // Set before the first await, so that arrivals posted right after the request find it; earlier
  // ones would be dropped.
  if (request.isArriving) arriving = new ArrivingPages();
  try {
    if ('picture' in request.source) {
      reply({ file: await sceneToSvg(request.source.picture, request.source.hasOutlines) });
      return;
    }
    const file = await paintedPdf(request, request.source);
    // The buffer is moved, not copied, so the file can't be read here afterwards.
    reply({ file }, [file.buffer as ArrayBuffer]);
  } catch (error) {
    reply({ error: (error as Error).message });
  } finally {
    for (const process of ready) process.end();
    // A thread that still listens doesn't end.
    port.removeAllListeners('message');
  }
}

async function paintedPdf(
  { options, pageBatchSize, cancelFlag, processes: most }: PainterRequest,
  source: Exclude<PainterRequest['source'], { picture: unknown }>,
): Promise<Uint8Array> {
  // Shared memory, because a thread busy painting wouldn't get to a message about cancelling.
  const flag = new Int32Array(cancelFlag);
  const isCancelled = () => Atomics.load(flag, 0) === 1;
  let told = 0;
  const onProgress = (done: number, total: number) => {
    // Within 50 ms of the last report, page 3 of 10 is skipped, but page 10 of 10 is always told.
    if (done < total && performance.now() < told + tellEveryMs) return;
    told = performance.now();
    reply({ progress: { done, total } });
  };
  if ('scenes' in source) {
    const pages = { count: source.scenes.length, page: (index: number) => source.scenes[index]! };
    return scenesToPdf(pages, { ...options, pageBatchSize, isCancelled, onProgress });
  }
  const pages = spooledPages(source.pagesFolder, source.count, source.pages);
  const worthwhile = worthwhileProcesses(source, most);
  if (worthwhile > 1) {
    // Kept in `ready` so that `answer` ends these processes too, however painting turns out.
    ready = processes(worthwhile);
    let done = 0;
    const onPage = () => onProgress(++done, pages.count);
    const pagesToCome = arriving;
    const arrived = pagesToCome && { arrived: (end: number) => pagesToCome.until(end) };
    const job = { ...options, pageBatchSize, processes: ready, isCancelled, onPage, ...arrived };
    try {
      // The extras may come only when the file is asked for, so they are handed on without
      // waiting. The await keeps a failure inside this try.
      return await joinedPages(paintedByProcesses(source, job), options, arriving?.extras ?? options);
    } catch (error) {
      // Only a lost process leads to a second attempt, which starts again from the spooled pages;
      // cancelling and other errors end the job.
      if (!(error instanceof LostProcess) || isCancelled()) throw error;
      console.warn(`[pdf] Painted by one thread, since a process was lost: ${error.message}`);
    }
  }
  // One thread starts only when the extras and all pages are there. What came late is spread last,
  // so it replaces the request's own options.
  const late = arriving && { ...(await arriving.extras), fonts: await arriving.until(pages.count) };
  return scenesToPdf(pages, { ...options, ...late, pageBatchSize, isCancelled, onProgress });
}
