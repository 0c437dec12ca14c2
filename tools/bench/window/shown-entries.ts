// How long a value typed into a large sheet takes until the window shows it: at rest, and while what was entered before is
// made ready for a save and a copy of it is kept.
import { setTimeout as sleep } from 'node:timers/promises';
import { PlainWindow } from './plain-window.ts';

const rounds = 5;
/** Until nothing is done any longer behind an entry. */
const restMs = 9000;
/** So long after an entry, the work behind it is under way. */
const behindMs = 2300;

const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

export async function entriesInWindow(
  file: Uint8Array,
): Promise<{ readonly atRest: number; readonly behind: number }> {
  const window = await PlainWindow.start({ 'Large.xlsx': file });
  try {
    await window.evaluate(sheetShown);
    const entered = async () => {
      await window.press('7', 55);
      await sleep(100);
      await window.evaluate(watchEntry);
      await window.press('Enter', 13);
      return window.evaluate(entryShown);
    };
    await entered();
    const [atRest, behind]: [number[], number[]] = [[], []];
    for (let round = 0; round < rounds; round++) {
      await sleep(restMs);
      atRest.push(await entered());
      await sleep(behindMs);
      behind.push(await entered());
    }
    return { atRest: median(atRest), behind: median(behind) };
  } finally {
    await window.close();
  }
}

/** Runs in the page: waits until all rows are read, and gives the cells the keys. */
export async function sheetShown(): Promise<void> {
  const isReading = () => {
    const bar = document.querySelector<HTMLElement>('.sheet-view .work-bar');
    return !document.querySelector('.sheet-view .grid-view') || (bar !== null && bar.offsetParent !== null);
  };
  while (isReading()) await new Promise(later => setTimeout(later, 100));
}

/** Runs in the page: from the next Enter on, looks for a picture of the cells that differs from the one before. */
function watchEntry(): void {
  const canvas = document.querySelector<HTMLCanvasElement>('.sheet-view canvas')!;
  const probe = new OffscreenCanvas(200, 100).getContext('2d', { willReadFrequently: true })!;
  const picture = () => {
    probe.drawImage(canvas, 0, 0, 800, 400, 0, 0, 200, 100);
    return new Uint32Array(probe.getImageData(0, 0, 200, 100).data.buffer);
  };
  const before = picture();
  const shown = new Promise<number>(done =>
    addEventListener(
      'keydown',
      async () => {
        const since = performance.now();
        while (picture().every((pixel, at) => pixel === before[at])) await new Promise(requestAnimationFrame);
        done(performance.now() - since);
      },
      { capture: true, once: true },
    ),
  );
  Object.assign(globalThis, { entryShown: shown });
}

/** Runs in the page. */
const entryShown = (): Promise<number> =>
  (globalThis as unknown as { readonly entryShown: Promise<number> }).entryShown;
