// `node tools/slides/judge.ts FILES OR FOLDERS…`: for each text on a slide that is laid out longer than its box, whether
// the report that models get of their slides says so; those that it passes over are named.
import { globSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { analyzeDeckQuality } from '#pptx/generate/quality/deck-quality.ts';
import type { LayOutText } from '#pptx/generate/quality/slide-faults.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';

/**
 * Gathers the decks named on the command line, judges them one by one and prints a closing count.
 * `judge` adds to the counters `longer` and `told`, which all decks share. One layout function
 * serves both the quality report and the check made here, so the two can't differ over how tall a
 * text is. A deck that throws is named, and the next one follows.
 */
const files = process.argv
  .slice(2)
  .flatMap(place => (statSync(place).isDirectory() ? globSync(join(place, '**/*.pptx')).sort() : [place]));
if (files.length === 0) {
  console.error('node tools/slides/judge.ts FILES OR FOLDERS…');
  process.exit(2);
}

let [longer, told, adapted] = [0, 0, 0];
for (const file of files) {
  try {
    judge(file);
  } catch (error) {
    console.log(`failed  ${basename(file)}: ${(error as Error).message}`);
  }
}
console.log(
  `${told} of ${longer - adapted} texts that run out of their boxes are told; ${adapted} more shrink, or grow their box`,
);

function judge(file: string): void {
  const deck = parsePptx(readFileSync(file), { mediaBytes: true });
  const stage = new SlideStage({ measure: nodeMeasurer(), pictureUri: () => '' });
  // `scale` is a function, so the fit is asked for just where the report wants it.
  const layOut: LayOutText = (slide, shape) => {
    const text = stage.text(deck, slide, shape);
    return { height: text.fittedHeight, scale: () => text.fit().fontScale };
  };
  const report = analyzeDeckQuality(deck, { layOut });
  for (const slide of deck.slides)
    for (const shape of slide.shapes) {
      // Passes over what comes from another layer, hidden shapes, tables and texts of nothing but
      // blanks.
      if (shape.sourceLayer || shape.hidden || shape.textContent.trim() === '' || shape.tableData) continue;
      // Leaves 4 % of leeway: in a box 100 high, text of 104 passes and text of 105 counts.
      if (layOut(slide, shape).height <= shape.height * 1.04) continue;
      longer++;
      // The blank after the id keeps shape 1 from being found in a line about shape 12.
      const isTold = report.slides[slide.index]?.suggestions.some(line =>
        line.startsWith(`shape ${shape.id} `),
      );
      if (isTold) told++;
      else
        console.log(
          `${basename(file)}, slide ${slide.index + 1}, ${shape.name}: ${shape.autoSize ?? 'no fit'}`,
        );
    }
}
