// How long a document takes in the window from the click on Export until its PDF is a file, beside drawing the same texts
// on one thread, which no PDF does without.
import { Canvas } from 'skia-canvas';
import { readySkia } from '#main/canvas/skia.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { Scene } from '#types/scene.ts';
import { exportedInWindow } from './exported-pdf.ts';

const pagesAtOnce = 64;
const rounds = 3;

/** `scenes` are the document's pages. Tells whether the PDF is there as soon as the texts are drawn, which is asked. */
export async function comparePdf(
  name: string,
  bytes: Uint8Array,
  scenes: readonly Scene[],
): Promise<boolean> {
  readySkia();
  const drawn: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    await drawnTexts(scenes);
    drawn.push(performance.now() - start);
  }
  const { times, file } = await exportedInWindow(name, bytes);
  const [ours, floor] = [median(times), median(drawn)];
  console.log(
    `a PDF of ${scenes.length} pages (${name}), from the click on Export: ${ours.toFixed(0)} ms; drawing its texts on one thread: ${floor.toFixed(0)} ms (×${(ours / floor).toFixed(2)}, asked: 1); ${(file.length / 1e6).toFixed(2)} MB`,
  );
  return ours <= floor;
}

const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

async function drawnTexts(scenes: readonly Scene[]): Promise<void> {
  for (let first = 0; first < scenes.length; first += pagesAtOnce) {
    let canvas: Canvas | undefined;
    for (const { width, height, primitives } of scenes.slice(first, first + pagesAtOnce)) {
      const context = canvas ? canvas.newPage(width, height) : undefined;
      canvas ??= new Canvas(width, height, { gpu: false });
      const target = context ?? canvas.getContext('2d');
      let last = '';
      for (const item of primitives) {
        if (item.kind !== 'text') continue;
        const css = fontCss(item.font);
        if (css !== last) target.font = last = css;
        target.fillText(item.text, item.x, item.y);
      }
    }
    await canvas!.toBuffer('pdf');
    canvas!.dispose();
  }
}
