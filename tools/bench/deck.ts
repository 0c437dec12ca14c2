// How soon a long presentation shows its first slide, beside the time that reading all of it takes.
// Run: node tools/bench/deck.ts [FILE]
import { readFileSync } from 'node:fs';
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
if (first > whole / 5) process.exitCode = 1;
