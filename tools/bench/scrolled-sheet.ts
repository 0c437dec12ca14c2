// How long the window takes to paint while a sheet of a million rows is scrolled: by the wheel, and by jumps anywhere.
// Beside it stands the time for copying a picture as large as the window.
// Run: node tools/bench/scrolled-sheet.ts [FILE]
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Worker } from 'playwright-core';
import { largeSheetFile } from '#test-support/documents/large-files.ts';
import { startApplication } from '#test-support/running-application.ts';

const frameMs = 16;
const steps = 60;

/**
 * Holds the application's data and, when no file is given, the generated workbook, so removing
 * this one folder at the end clears both and leaves a given file alone.
 */
const folder = mkdtempSync(join(tmpdir(), 'kestro-scrolling-'));
const [given] = process.argv.slice(2);
const file = given ? resolve(given) : join(folder, 'Long.xlsx');
if (!given) writeFileSync(file, largeSheetFile(1_000_000));
const { page, process: application } = await startApplication(join(folder, 'data'), [file]);
try {
  await page.setViewportSize({ width: 1600, height: 1000 });
  const grid = page.locator('.sheet-view .grid-view');
  await grid.waitFor({ timeout: 300_000 });
  const reading = page.locator('.sheet-view .work-bar');
  // A hidden bar means the sheet has been read, so that work does not slow the paintings timed
  // below.
  await reading.waitFor({ state: 'hidden', timeout: 300_000 });
  const worker = page.workers().find(each => each.url().includes('sheet'))!;
  const { x, y, width, height } = (await grid.boundingBox())!;
  // Wheel events go to whatever lies under the pointer, so it must rest on the grid first.
  await page.mouse.move(x + width / 2, y + height / 2);
  const byWheel = await paintings(worker, at => page.mouse.wheel(0, at % 2 ? 90 : 240));
  // Taken after the wheel run, so the growth printed at the end belongs to the jumps alone.
  const before = await usedMemory(worker);
  const bar = page.locator('.sheet-view .grid-scroll.upright');
  // 37 and 100 share no factor, so the 60 steps reach 60 different places, far apart: 0, 0.37,
  // 0.74, 0.11 and so on, as parts of the scroll height.
  const byJumps = await paintings(worker, at =>
    bar.evaluate(
      (element, place) => element.scrollTo(0, element.scrollHeight * place),
      ((at * 37) % 100) / 100,
    ),
  );
  const grown = (await usedMemory(worker)) - before;
  // Playwright sends the function to the worker as source text, so it can use only its argument
  // and the worker's globals, nothing from this module.
  const copy = await worker.evaluate(copiedPicture, [width, height] as const);
  report('by the wheel', byWheel, copy);
  report('by jumps', byJumps, copy);
  console.log(`memory after ${steps} jumps: ${(grown / 2 ** 20).toFixed(1)} MB more`);
} finally {
  application.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
process.exit();

/** The time of each painting that follows a step. */
async function paintings(worker: Worker, step: (at: number) => Promise<unknown>): Promise<readonly number[]> {
  const found: number[] = [];
  for (let at = 0; at < steps; at++) {
    // Old entries must go before the step, because lastPainting takes the first one it finds.
    await worker.evaluate(() => performance.clearMeasures('paint'));
    await step(at);
    found.push(await worker.evaluate(lastPainting));
  }
  // Sorted ascending, as report takes the median by index and the slowest from the end.
  return found.sort((one, other) => one - other);
}

/** Runs in the worker: waits for the painting, and reads back a pixel so that nothing is put off. */
async function lastPainting(): Promise<number> {
  // Asks up to 200 times with 5 ms between, so it gives up after about a second.
  for (let waited = 0; waited < 200; waited++) {
    const [painted] = performance.getEntriesByName('paint');
    if (painted) return painted.duration;
    await new Promise(later => setTimeout(later, 5));
  }
  return 0;
}

async function usedMemory(worker: Worker): Promise<number> {
  return worker.evaluate(() => {
    // Only Chromium has this non-standard field, hence the cast; without it both readings are 0
    // and so is the growth.
    const { memory } = performance as unknown as { memory?: { usedJSHeapSize: number } };
    return memory?.usedJSHeapSize ?? 0;
  });
}

function copiedPicture([width, height]: readonly [number, number]): number {
  const canvas = () => new OffscreenCanvas(width, height);
  const [from, to] = [canvas(), canvas()];
  from.getContext('2d')!.fillRect(0, 0, 9, 9);
  const context = to.getContext('2d')!;
  const times = Array.from({ length: 30 }, () => {
    const since = performance.now();
    context.drawImage(from, 0, 0);
    // Reading a pixel forces the copy to be carried out inside the timed span.
    context.getImageData(0, 0, 1, 1);
    return performance.now() - since;
  });
  return times.sort((one, other) => one - other)[15];
}

function report(how: string, times: readonly number[], copy: number): void {
  // With 60 times this is index 30, the upper of the two middle ones.
  const middle = times[Math.floor(times.length / 2)];
  const slowest = times.at(-1)!;
  const late = times.filter(time => time > frameMs).length;
  const verdict = `${late} of ${times.length} longer than a frame of ${frameMs} ms`;
  console.log(
    `${how}: ${middle.toFixed(1)} ms, slowest ${slowest.toFixed(1)} ms; copying a picture: ${copy.toFixed(1)} ms; ${verdict}`,
  );
}
