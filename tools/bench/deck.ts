// How soon a long presentation shows its first slide in the window, beside one of a single slide; what its thread does until
// then, beside reading all of it; and how long the main process stands still meanwhile.
// Run: node tools/bench/deck.ts [FILE]
import { readFileSync } from 'node:fs';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { DeckThread } from '#main/decks/deck-thread.ts';
import { lendBytes } from '#main/decks/lend-bytes.ts';
import { parsePptx, parsePptxProgressive } from '#pptx/reading/parse-pptx.ts';
import { DeckScenes } from '#render/slides/slide-scenes.ts';
import { longSlideFile } from '#test-support/documents/large-files.ts';
import { comparePdf } from './window/compare-pdf.ts';
import { openedInWindow } from './window/opened-documents.ts';

const [file] = process.argv.slice(2);
const bytes = file === undefined ? longSlideFile() : readFileSync(file);

function median(work: () => void, runs = 15): number {
  const times = Array.from({ length: runs }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return times.sort((one, other) => one - other)[Math.floor(runs / 2)]!;
}

const whole = median(() => parsePptx(bytes, { mediaBytes: true }));
const first = median(() => parsePptxProgressive(bytes, { firstSlides: 1, mediaBytes: true }));
console.log(
  `whole deck ${whole.toFixed(1)} ms, first slide ${first.toFixed(1)} ms (${(first / whole).toFixed(2)})`,
);

/**
 * Opens the deck as the application does, on a thread that has just begun: how long its first slides take, and the longest
 * time for which a timer of this thread had to wait meanwhile.
 */
async function openedOnThread(): Promise<{ readonly first: number; readonly stall: number }> {
  const thread = new DeckThread();
  let stall = 0;
  let last = performance.now();
  const ticks = setInterval(() => {
    const now = performance.now();
    stall = Math.max(stall, now - last);
    last = now;
  }, 1);
  const complete = Promise.withResolvers<void>();
  const question = { ask: 'open', deck: 'bench', bytes: await lendBytes(bytes) } as const;
  const asked = performance.now();
  const opened = await thread.ask(question, () => complete.resolve());
  const first = performance.now() - asked;
  if (!opened.complete) await complete.promise;
  await thread.stop();
  clearInterval(ticks);
  return { first, stall };
}

const { first: fresh, stall } = await openedOnThread();
console.log(`first slides from a thread that has just begun: ${fresh.toFixed(0)} ms`);
console.log(`the main process stood still for ${stall.toFixed(1)} ms at most`);

const shown = await openedInWindow({ 'Long.pptx': bytes, 'Short.pptx': longSlideFile(1) });
const [long, short] = [shown['Long.pptx']!, shown['Short.pptx']!];
console.log(
  `from the click until the window shows the first slide: ${long.toFixed(0)} ms; of a single one: ${short.toFixed(0)} ms (${(long / short).toFixed(2)} times)`,
);
const deck = parsePptx(bytes, { mediaBytes: true });
const slides = new DeckScenes(deck, nodeMeasurer());
await comparePdf('Long.pptx', bytes, await Promise.all(deck.slides.map(({ index }) => slides.slide(index))));
if (first > whole / 5 || stall > 50) process.exitCode = 1;
process.exit();
