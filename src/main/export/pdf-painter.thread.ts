// The thread that paints one PDF or SVG picture. It gets one request, and ends when its answer was taken.
import { parentPort } from 'node:worker_threads';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { spooledPages } from './page-spool.ts';
import type { PainterReply, PainterRequest } from './paint-pdf.ts';
import { sceneToSvg } from './scene-to-svg.ts';
import { type PageSource, scenesToPdf } from './scenes-to-pdf.ts';

registerNativeCodecs();
const port = parentPort!;
const reply = (message: PainterReply, transfer: ArrayBuffer[] = []) => port.postMessage(message, transfer);

port.once('message', async (request: PainterRequest) => {
  const { source, options, pageBatchSize, cancelFlag } = request;
  const flag = new Int32Array(cancelFlag);
  try {
    if ('picture' in source) {
      reply({ file: await sceneToSvg(source.picture) });
      return;
    }
    const pages: PageSource =
      'scenes' in source
        ? { count: source.scenes.length, page: index => source.scenes[index]! }
        : spooledPages(source.pagesFolder, source.count, source.pages);
    const file = await scenesToPdf(pages, {
      ...options,
      pageBatchSize,
      isCancelled: () => Atomics.load(flag, 0) === 1,
      onProgress: (done, total) => reply({ progress: { done, total } }),
    });
    reply({ file }, [file.buffer as ArrayBuffer]);
  } catch (error) {
    reply({ error: (error as Error).message });
  }
});
