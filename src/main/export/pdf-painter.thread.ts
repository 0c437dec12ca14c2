// The thread that paints one PDF or SVG picture. It gets one request, and ends when its answer was taken.
import { parentPort } from 'node:worker_threads';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { type Arrival, ArrivingPages } from './arriving-pages.ts';
import { LostProcess, paintedByProcesses, worthwhileProcesses } from './page-processes.ts';
import { spooledPages } from './page-spool.ts';
import type { PainterReply, PainterRequest } from './paint-pdf.ts';
import { sceneToSvg } from './scene-to-svg.ts';
import { joinedPages, scenesToPdf } from './scenes-to-pdf.ts';

registerNativeCodecs();
const port = parentPort!;
const reply = (message: PainterReply, transfer: ArrayBuffer[] = []) => port.postMessage(message, transfer);

port.once('message', async (request: PainterRequest) => {
  const arriving = request.isArriving ? new ArrivingPages() : undefined;
  // Added before the first `await`, so that no page arriving during the painting is missed.
  if (arriving) port.on('message', (arrival: Arrival) => arriving.take(arrival));
  try {
    if ('picture' in request.source) {
      reply({ file: await sceneToSvg(request.source.picture, request.source.hasOutlines) });
      return;
    }
    const file = await paintedPdf(request, request.source, arriving);
    // The buffer is transferred, which moves the file without a copy; `file` can't be used here
    // afterwards.
    reply({ file }, [file.buffer as ArrayBuffer]);
  } catch (error) {
    reply({ error: (error as Error).message });
  } finally {
    // A thread that still listens doesn't end.
    port.removeAllListeners('message');
  }
});

async function paintedPdf(
  { options, pageBatchSize, cancelFlag, processes: most }: PainterRequest,
  source: Exclude<PainterRequest['source'], { picture: unknown }>,
  arriving: ArrivingPages | undefined,
): Promise<Uint8Array> {
  // Cancelling is a 1 in memory and not a message, so it can be noticed while this thread is too
  // busy painting to take messages.
  const flag = new Int32Array(cancelFlag);
  const isCancelled = () => Atomics.load(flag, 0) === 1;
  const onProgress = (done: number, total: number) => reply({ progress: { done, total } });
  if ('scenes' in source) {
    const pages = { count: source.scenes.length, page: (index: number) => source.scenes[index]! };
    return scenesToPdf(pages, { ...options, pageBatchSize, isCancelled, onProgress });
  }
  const pages = spooledPages(source.pagesFolder, source.count, source.pages);
  const processes = worthwhileProcesses(source, most);
  if (processes > 1) {
    // Processes may finish their pages in any order, so progress counts finished pages and doesn't
    // report an index.
    let done = 0;
    const onPage = () => onProgress(++done, pages.count);
    const arrived = arriving && { arrived: (end: number) => arriving.until(end) };
    const job = { ...options, pageBatchSize, processes, isCancelled, onPage, ...arrived };
    try {
      return await joinedPages(paintedByProcesses(source, job), options, arriving?.extras ?? options);
    } catch (error) {
      // Only a lost process leads on to the single thread below, which reads the same spooled
      // pages again from the first. Other errors, and a loss after cancelling, end the request.
      if (!(error instanceof LostProcess) || isCancelled()) throw error;
      console.warn(`[pdf] Painted by one thread, since a process was lost: ${error.message}`);
    }
  }
  // One thread starts when the fonts up to the last page have arrived. `late` is spread after
  // `options`, so its values win over those of the request.
  const late = arriving && { ...(await arriving.extras), fonts: await arriving.until(pages.count) };
  return scenesToPdf(pages, { ...options, ...late, pageBatchSize, isCancelled, onProgress });
}
