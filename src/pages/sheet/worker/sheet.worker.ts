// The worker of one open workbook.
import { setChunkHelper } from '#core/deflate/chunk-helper.ts';
import type { ToWorker } from '#pages/sheet/link/messages.ts';
import { compressingWorkers } from './compressing/compressing-workers.ts';
import { SessionHost } from './session/session-host.ts';

// The page's types describe a window; a worker posts without naming an origin.
const scope = globalThis as unknown as {
  postMessage(message: unknown, moved?: Transferable[]): void;
  onmessage: (event: MessageEvent<ToWorker>) => void;
};
setChunkHelper(
  compressingWorkers(
    () => new Worker(new URL('compress.js', location.href), { type: 'module', name: self.name }),
  ),
);
const host = new SessionHost((message, moved = []) => scope.postMessage(message, moved));
scope.onmessage = ({ data }) => host.take(data);
