// How long documents take in the window from the click on their name until something of them is painted.
import { setTimeout as sleep } from 'node:timers/promises';
import { PlainWindow } from './plain-window.ts';

const rounds = 5;
/** What goes on behind a document that was just opened or closed is none of the next one's business. */
const restMs = 1000;

const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

/** The median of several rounds, by the names of the files; all are opened by turns in one window. */
export async function openedInWindow(
  files: Readonly<Record<string, Uint8Array>>,
): Promise<Readonly<Record<string, number>>> {
  const window = await PlainWindow.start(files);
  try {
    const names = Object.keys(files);
    const times = new Map(names.map(name => [name, [] as number[]]));
    await sleep(restMs);
    // The first round fills caches.
    for (let round = 0; round <= rounds; round++) {
      for (const name of names) {
        await window.evaluate(closedDocuments);
        await sleep(restMs);
        const time = await window.evaluate(openedDocument, window.path(name));
        if (round > 0) times.get(name)!.push(time);
        await sleep(restMs);
      }
    }
    return Object.fromEntries([...times].map(([name, each]) => [name, median(each)]));
  } finally {
    await window.close();
  }
}

/** Runs in the page: closes all tabs, which brings back the Start screen with the names of the files. */
export async function closedDocuments(): Promise<void> {
  while (!document.querySelector('.start .recent-document')) {
    document.querySelector<HTMLElement>('.tab-strip [aria-label^="Close "]')?.click();
    await new Promise(done => setTimeout(done, 50));
  }
}

/** Runs in the page: answers the milliseconds until the document's canvas isn't of one color any longer. */
async function openedDocument(path: string): Promise<number> {
  const probe = new OffscreenCanvas(80, 80).getContext('2d', { willReadFrequently: true })!;
  const since = performance.now();
  document.querySelector<HTMLElement>(`.recent-document[data-choice="${CSS.escape(path)}"]`)!.click();
  for (;;) {
    await new Promise(requestAnimationFrame);
    const canvases = [...document.querySelectorAll('canvas')].filter(({ clientWidth }) => clientWidth > 400);
    for (const canvas of canvases) {
      probe.clearRect(0, 0, 80, 80);
      probe.drawImage(canvas, 0, 0, 80, 80);
      const pixels = new Uint32Array(probe.getImageData(0, 0, 80, 80).data.buffer);
      if (pixels.some(pixel => pixel !== pixels[0])) return performance.now() - since;
    }
  }
}
