// The workers that hold workbooks. One is kept ready, since loading its code takes longer than reading a small workbook.
import { kestro } from '#bridge/kestro.ts';
import { pictureShare } from '#pages/shared/pictures/picture-share.ts';

/** The workbook that opens now shows its first rows before the next worker is made. */
const restMs = 2500;
/** Devices that give pictures less memory have none for a worker that waits. */
const leastShare = 256 * 2 ** 20;

let ready: Worker | undefined;

/** The worker for a workbook that opens now. */
export function takeWorker(): Worker {
  const worker = ready ?? newWorker();
  ready = undefined;
  setTimeout(keepWorkerReady, restMs);
  return worker;
}

/** Has a worker load its code while nobody waits for it. */
export function keepWorkerReady(): void {
  if (ready || pictureShare.state() < leastShare) return;
  const worker = newWorker();
  ready = worker;
  // One that ended before it was needed would never answer.
  worker.addEventListener('error', () => forget(worker));
}

function forget(worker: Worker): void {
  if (ready === worker) ready = undefined;
}

const newWorker = (): Worker =>
  new Worker(new URL('workers/sheet.js', location.href), {
    type: 'module',
    // Its messages are in the window's language.
    name: kestro().uiLocale,
  });

pictureShare.subscribe(() => {
  if (pictureShare.state() >= leastShare) return;
  ready?.terminate();
  ready = undefined;
});
