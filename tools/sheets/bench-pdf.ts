// How long a printed sheet takes to become a PDF, beside drawing its texts alone, and how large it is beside its pages.
import { Canvas } from 'skia-canvas';
import { readySkia } from '#main/canvas/skia.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { scenesToPdf } from '#main/export/scenes-to-pdf.ts';
import { printJob } from '#pages/sheet/worker/session/printed-sheets.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import { largeSheetFile } from '#test-support/large-files.ts';
import { openSession } from '#test-support/sheet-session.ts';
import type { Scene } from '#types/scene.ts';
import { report } from './measure.ts';

/**
 * Times how long the scenes of a printed sheet take to become a PDF, beside a floor that draws
 * just their text items through skia-canvas. `pdfs` calculates the workbook and builds the scene
 * of each page once, then hands the same array to both sides, so layout is part of neither time.
 * The batch size here serves the floor and `scenesToPdf` alike, which keeps the two comparable. A
 * last export without `structure` gives the size that the full file is set against.
 */
const pagesAtOnce = 64;

async function drawnTexts(scenes: readonly Scene[]): Promise<void> {
  for (let first = 0; first < scenes.length; first += pagesAtOnce) {
    let canvas: Canvas | undefined;
    for (const { width, height, primitives } of scenes.slice(first, first + pagesAtOnce)) {
      // The first scene of a batch makes the canvas and draws on its first context; each later one
      // adds a page of its own size.
      const context = canvas ? canvas.newPage(width, height) : undefined;
      canvas ??= new Canvas(width, height, { gpu: false });
      const target = context ?? canvas.getContext('2d');
      let last = '';
      for (const item of primitives) {
        if (item.kind !== 'text') continue;
        const css = fontCss(item.font);
        // The font is set only where it differs from the text before. `last` begins anew with each
        // page, because each page has a context with a font state of its own.
        if (css !== last) target.font = last = css;
        target.fillText(item.text, item.x, item.y);
      }
    }
    await canvas!.toBuffer('pdf');
    canvas!.dispose();
  }
}

async function median(run: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let at = 0; at < 3; at++) {
    const start = performance.now();
    await run();
    times.push(performance.now() - start);
  }
  // The middle of three runs: times of 90, 40 and 55 ms sort to 40, 55, 90 and give 55.
  return times.sort((one, other) => one - other)[1];
}

export async function pdfs(): Promise<void> {
  const session = openSession(largeSheetFile(10_000, 10));
  session.editor.calculate();
  const job = printJob(session, { file: 'Long.xlsx', path: '', settings: { what: 'activeSheets' } });
  const scenes = Array.from({ length: job.count }, (_, page) => job.page(page));
  const structure = { children: [], cells: true };
  readySkia();
  registerNativeCodecs();
  const floor = await median(() => drawnTexts(scenes));
  const source = { count: scenes.length, page: (index: number) => scenes[index] };
  let file: Uint8Array = new Uint8Array();
  const ours = await median(async () => {
    // Each run overwrites `file`, so the size reported below is that of the last run.
    file = await scenesToPdf(source, { structure, pageBatchSize: pagesAtOnce });
  });
  report(`a PDF of 10,000 rows on ${scenes.length} pages`, ours, floor, 'drawing its texts');
  const untagged = await scenesToPdf(source, { pageBatchSize: pagesAtOnce });
  const [all, pages] = [file.length, untagged.length].map(bytes => bytes / 1024 / 1024);
  console.log(
    `its size: ${all!.toFixed(2)} MB, of which pages and font ${pages!.toFixed(2)} MB (×${(all! / pages!).toFixed(1)})`,
  );
}
