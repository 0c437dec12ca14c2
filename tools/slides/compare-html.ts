// `node tools/slides/compare-html.ts [FILES OR FOLDERS…] [--out FOLDER]`: makes slides of HTML documents, of those in `examples`
// when none are named, and tells how alike each is to the browser's picture of the same document. With `--out`, both stand
// side by side in a picture.
import { globSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import sharp from 'sharp';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { renderScene } from '#main/canvas/render-scene.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { buildDeck } from '#pptx/generate/build-deck.ts';
import { textMeasure } from '#pptx/generate/html-slide/layout/text-measure.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { slideScenes } from '#tools/picture/slide-scenes.ts';
import { similarity } from '#tools/survey/similarity.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { out: { type: 'string' } },
});
const places = positionals.length > 0 ? positionals : [join(import.meta.dirname, 'examples')];
/**
 * A folder is searched at all depths and sorted, so that results come in the same order each time;
 * a file that is named is taken whatever its ending.
 */
const files = places.flatMap(place =>
  statSync(place).isDirectory() ? globSync(join(place, '**/*.{htm,html}')).sort() : [place],
);
if (values.out) mkdirSync(values.out, { recursive: true });

const viewport = { width: 1280, height: 720 };
const browser = await chromium.launch({ executablePath: installedChromium()!, args: ['--no-sandbox'] });
const page = await browser.newPage({ viewport });
const measure = textMeasure(nodeMeasurer());
const blank = await blankDocumentBytes('pptx', { languageTag: 'en-US' });
/**
 * One value for each document, with 0 for one that failed, so failures lower the median and count
 * among the low ones.
 */
const alikes: number[] = [];

for (const file of files) {
  const html = readFileSync(file, 'utf8');
  await page.setContent(html);
  // Only the slide's own element is taken, without the page around it.
  const reference = await page.locator('.slide-container').screenshot();
  try {
    // Nothing is read from disk for a slide: a picture that isn't within the document raises this
    // error.
    const readFile = () => {
      throw new Error('These slides have their pictures with them');
    };
    const { bytes, notes } = await buildDeck(blank, deck => deck.addHtmlSlide(html), {
      by: 'Comparison',
      readFile,
      measure,
    });
    const [scene] = await slideScenes(bytes, 1);
    // The scale brings the scene to the width of the browser's view: one that is 960 wide is drawn
    // at 1280 / 960, about 1.33.
    const ours = await renderScene(scene!, viewport.width / scene!.width, '#ffffff');
    const alike = await similarity(ours, reference);
    alikes.push(alike);
    console.log(`${alike.toFixed(3)}  ${basename(file)}${notes.map(note => `\n       ${note}`).join('')}`);
    if (values.out) await besideEachOther(ours, reference, join(values.out, `${basename(file)}.png`));
  } catch (error) {
    alikes.push(0);
    console.log(`failed ${basename(file)}: ${(error as Error).message}`);
  }
}
await browser.close();
/**
 * With an even count this is the upper of the two in the middle: of four values, the one at index
 * 2.
 */
const median = alikes.toSorted((one, other) => one - other)[Math.floor(alikes.length / 2)]!;
const low = alikes.filter(alike => alike < 0.8).length;
console.log(`${alikes.length} slides, median ${median.toFixed(3)}, ${low} below 0.8`);

async function besideEachOther(ours: Uint8Array, reference: Uint8Array, file: string): Promise<void> {
  // Half the size of the view. A picture of other proportions is cropped to fill its half, which
  // is how sharp resizes unless told otherwise.
  const [left, right] = await Promise.all(
    [ours, reference].map(each => sharp(each).resize(640, 360).png().toBuffer()),
  );
  // The width is 640 + 8 + 640; the second picture starts at 648, so the background shows only as
  // a stripe of 8 pixels between them.
  const both = sharp({ create: { width: 1288, height: 360, channels: 3, background: '#ff00ff' } });
  const placed = both.composite([
    { input: left!, left: 0, top: 0 },
    { input: right!, left: 648, top: 0 },
  ]);
  writeFileSync(file, await placed.png().toBuffer());
}
