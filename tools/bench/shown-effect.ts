// `node tools/bench/shown-effect.ts`: how long a frame of an effect takes in a slide show, on a slide of 60 shapes, and
// beside it a frame on a slide with nothing but the shape that moves.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { slideFile } from '#test-support/office-file.ts';
import { startApplication } from '#test-support/running-application.ts';

const durationMs = 3000;

const shape = (id: number) => {
  const [x, y] = [(id % 10) * 1200000, Math.floor(id / 10) * 1000000];
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Shape ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="1100000" cy="900000"/></a:xfrm><a:prstGeom prst="roundRect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="2B6CB0"/></a:solidFill></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:t>Some text</a:t></a:r></a:p></p:txBody></p:sp>`;
};
const shapes = (count: number) => Array.from({ length: count }, (_, index) => shape(index + 2)).join('');

const builder = PptxBuilder.fromBuffer(slideFile([shapes(60), shapes(1)]));
const effect = { presetClass: 'entr', presetId: 2, presetSubtype: 8, start: 'onClick', durationMs } as const;
runBatch(
  builder,
  [0, 1].map(slideIndex => ({ type: 'animation.add', slideIndex, shapeId: '2', ...effect })),
);
const folder = mkdtempSync(join(tmpdir(), 'kestro-bench-'));
const file = join(folder, 'Effects.pptx');
writeFileSync(file, writePackage(builder.parts));

const { page, process: application } = await startApplication(join(folder, 'data'), [file]);
try {
  await page.locator('.slide-thumbnails > li').first().click();
  await page.keyboard.press('F5');
  await page.locator('.slide-show canvas').waitFor();
  await sleep(1000);
  const full = await frameTime();
  await page.keyboard.press('ArrowRight');
  await sleep(1000);
  const empty = await frameTime();
  console.log(`a frame on a full slide: ${full.toFixed(2)} ms; on an empty one: ${empty.toFixed(2)} ms`);
} finally {
  application.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
process.exit(0);

/** Plays the next effect, and answers the median of the work in its frames. */
async function frameTime(): Promise<number> {
  await page.evaluate(() => {
    // biome-ignore lint/suspicious/noExplicitAny: the page's own window
    const window = globalThis as any;
    window.frameTimes = [];
    window.plainFrame ??= window.requestAnimationFrame.bind(window);
    window.requestAnimationFrame = (draw: (at: number) => void) =>
      window.plainFrame((at: number) => {
        const begun = performance.now();
        draw(at);
        // Read back, so that nothing of the drawing is put off.
        window.document.querySelector('.slide-show canvas')?.getContext('2d').getImageData(0, 0, 1, 1);
        window.frameTimes.push(performance.now() - begun);
      });
  });
  await page.keyboard.press('ArrowRight');
  await sleep(durationMs + 500);
  // biome-ignore lint/suspicious/noExplicitAny: the page's own window
  const times = (await page.evaluate(() => (globalThis as any).frameTimes)) as number[];
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}
