// The workers that hold workbooks. One is kept ready, since loading its code takes longer than reading a small workbook.

import { kestro } from '#bridge/kestro.ts';
import { pictureShare } from '#pages/shared/pictures/picture-share.ts';
import { readySettings } from '#pages/shared/settings/settings.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import type { WindowSize } from '#pages/sheet/worker/session/sheet-session.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import { IPC } from '#shared/channels.ts';
import { expectedSize, hasShownWorkbooks } from './expected-size.ts';
import type { HostRequest, HostRequests, ToWorker } from './messages.ts';

/** A worker with the canvas on which it paints cells. */
export interface SheetWorker {
  readonly worker: Worker;
  readonly canvas: HTMLCanvasElement;
}

/** The workbook that was opened shows its first rows before the next worker is made. */
const restMs = 2500;
/** Devices that give pictures less memory have none for a worker that waits. */
const leastShare = 256 * 2 ** 20;

let ready: SheetWorker | undefined;
const prepared = new WeakSet<SheetWorker>();

/** The worker for a workbook that opens now. */
export function takeWorker(): SheetWorker {
  const taken = ready ?? newWorker();
  ready = undefined;
  return taken;
}

export const keepWorkerReadySoon = (): void => void setTimeout(keepWorkerReady, restMs);

/** Has a worker load its code while nobody waits for it. Whoever never opens workbooks doesn't pay with the memory. */
export function keepWorkerReady(): void {
  if (pictureShare.state() < leastShare || !hasShownWorkbooks()) return;
  expectWorkbook();
  const size = expectedSize();
  if (!ready || !size || prepared.has(ready)) return;
  prepared.add(ready);
  prepare(ready, size).catch(console.error);
}

/** Somebody opens a workbook: its worker loads while the file is still read. */
export function expectWorkbook(): void {
  ready ??= newReadyWorker();
}

function newReadyWorker(): SheetWorker {
  const made = newWorker();
  // One that ended before it was needed would never answer.
  made.worker.addEventListener('error', () => {
    if (ready === made) ready = undefined;
  });
  return made;
}

/** Has it paint for the first time. */
async function prepare(made: SheetWorker, size: WindowSize): Promise<void> {
  const [faces] = await Promise.all([workerFaces(), readySettings()]);
  if (ready === made) tell(made.worker, 'prepare', [{ faces, writing: sessionWriting(), size }]);
}

/** The faces that come with the application, by addresses that a worker can load. */
export async function workerFaces(): Promise<readonly FontFaceAddress[]> {
  const faces = await kestro().request(IPC.broughtFaces, undefined);
  return faces.map(face => ({ ...face, url: new URL(face.url, location.href).href }));
}

function newWorker(): SheetWorker {
  const worker = new Worker(new URL('workers/sheet.js', location.href), {
    type: 'module',
    // Its messages are in the window's language.
    name: kestro().uiLocale,
  });
  const canvas = document.createElement('canvas');
  const painted = canvas.transferControlToOffscreen();
  tell(worker, 'takeCanvas', [painted], [painted]);
  return { worker, canvas };
}

/** Nobody hears the answer: no request of a workbook has this number. */
function tell<Name extends HostRequest>(
  worker: Worker,
  host: Name,
  args: Parameters<HostRequests[Name]>,
  moved: Transferable[] = [],
): void {
  const message: ToWorker = { id: 0, host, args };
  worker.postMessage(message, moved);
}

pictureShare.subscribe(() => {
  if (pictureShare.state() >= leastShare) return;
  ready?.worker.terminate();
  ready = undefined;
});
