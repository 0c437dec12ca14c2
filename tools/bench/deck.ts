// How soon a long presentation shows its first slide, beside the time that reading all of it takes, and how long the
// main process stands still meanwhile.
// Run: node tools/bench/deck.ts [FILE]
import { readFileSync } from 'node:fs';
import { DeckThread } from '#main/decks/deck-thread.ts';
import { lendBytes } from '#main/decks/lend-bytes.ts';
import { parsePptx, parsePptxProgressive } from '#pptx/reading/parse-pptx.ts';
import { longSlideFile } from '#test-support/large-files.ts';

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

/** The longest time for which a timer had to wait while the deck was opened on its thread. */
async function longestStall(): Promise<number> {
  const thread = new DeckThread();
  let longest = 0;
  let last = performance.now();
  const ticks = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  const complete = Promise.withResolvers<void>();
  const question = { ask: 'open', deck: 'bench', bytes: await lendBytes(bytes) } as const;
  const opened = await thread.ask(question, () => complete.resolve());
  if (!opened.complete) await complete.promise;
  await thread.stop();
  clearInterval(ticks);
  return longest;
}

const stall = await longestStall();
console.log(`the main process stood still for ${stall.toFixed(1)} ms at most`);
if (first > whole / 5 || stall > 50) process.exitCode = 1;
