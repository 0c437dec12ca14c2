// How long a typed letter takes on a full slide in the real window: from the key to the end of painting, beside the
// painting of an empty canvas of the same size. The wait for the screen doesn't count.
// Without a FILE it also tells what a step to the next slide takes. Run: node tools/bench/typed-slide.ts [FILE]
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { slideFile } from '#test-support/office-file.ts';
import { startApplication } from '#test-support/running-application.ts';
import { compareNextSlide } from './window/next-slide.ts';

const frameMs = 16;
const letters = 'The quick brown fox jumps over the lazy dog and goes on.';

/** A slide with 150 filled shapes, each with a line of text. */
function fullSlide(): Uint8Array {
  const shapes = Array.from({ length: 150 }, (_, index) => {
    const [x, y] = [(index % 15) * 800_000, Math.floor(index / 15) * 680_000];
    return `<p:sp><p:nvSpPr><p:cNvPr id="${index + 2}" name="Box ${index}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="760000" cy="640000"/></a:xfrm><a:prstGeom prst="roundRect"><a:avLst/></a:prstGeom><a:gradFill><a:gsLst><a:gs pos="0"><a:srgbClr val="DDE6F4"/></a:gs><a:gs pos="100000"><a:srgbClr val="9FB8DC"/></a:gs></a:gsLst><a:lin ang="5400000"/></a:gradFill></p:spPr><p:txBody><a:bodyPr anchor="ctr"/><a:p><a:r><a:rPr lang="en-US" sz="1000"/><a:t>Box number ${index}</a:t></a:r></a:p></p:txBody></p:sp>`;
  });
  return slideFile([shapes.join('')]);
}

const folder = mkdtempSync(join(tmpdir(), 'kestro-typing-'));
const [given] = process.argv.slice(2);
const file = given ? resolve(given) : join(folder, 'Full.pptx');
if (!given) writeFileSync(file, fullSlide());
const { page, process: application } = await startApplication(join(folder, 'data'), [file]);
try {
  const slide = page.locator('.slide-stage .surface');
  await slide.waitFor();
  const { x, y, width, height } = (await slide.boundingBox())!;
  await page.getByRole('tab', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Text Box', exact: true }).click();
  await page.mouse.move(x + width * 0.3, y + height * 0.3);
  await page.mouse.down();
  await page.mouse.move(x + width * 0.7, y + height * 0.5, { steps: 4 });
  await page.mouse.up();
  await page.locator('.caret:not([hidden])').waitFor();
  await page.evaluate(watchTyping);
  await page.keyboard.type(letters, { delay: 50 });
  const { typed, empty } = await page.evaluate(measured);
  const ratio = typed / Math.max(empty, 0.1);
  console.log(
    `a letter: ${typed.toFixed(1)} ms; an empty canvas: ${empty.toFixed(1)} ms (${ratio.toFixed(0)} times)`,
  );
  console.log(typed <= frameMs ? 'within a frame' : `longer than a frame of ${frameMs} ms`);
} finally {
  application.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
if (!given) await compareNextSlide();
process.exit();

/** Runs in the page: adds up the work that each letter causes, with the canvas read back so that nothing is put off. */
function watchTyping(): void {
  const work: number[] = [];
  const canvas = document.querySelector<HTMLCanvasElement>('.slide-stage canvas')!;
  const frame = window.requestAnimationFrame.bind(window);
  let begun = 0;
  window.requestAnimationFrame = callback =>
    frame(time => {
      const since = performance.now();
      callback(time);
      canvas.getContext('2d')!.getImageData(0, 0, 1, 1);
      if (work.length > 0) work[work.length - 1]! += performance.now() - since;
    });
  addEventListener('beforeinput', () => void (begun = performance.now()), true);
  addEventListener('beforeinput', () => void work.push(performance.now() - begun));
  Object.assign(window, { work, canvas });
}

function measured(): { readonly typed: number; readonly empty: number } {
  const { work, canvas } = window as unknown as { work: number[]; canvas: HTMLCanvasElement };
  const median = (times: readonly number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!;
  const other = Object.assign(document.createElement('canvas'), {
    width: canvas.width,
    height: canvas.height,
  });
  const context = other.getContext('2d')!;
  const empty = Array.from({ length: 30 }, (_, index) => {
    const since = performance.now();
    context.fillStyle = index % 2 ? '#fff' : '#eee';
    context.fillRect(0, 0, other.width, other.height);
    context.getImageData(0, 0, 1, 1);
    return performance.now() - since;
  });
  return { typed: median(work.slice(-30)), empty: median(empty) };
}
