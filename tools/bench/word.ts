// How long a typed letter takes in the middle of a 200-page report with notes: the edit, the reading of what it changed and
// the layout of its page, beside the painting of that page. The pages behind must then equal those of a whole layout.
// Without a FILE it also compares letters in documents of several kinds. Run: node tools/bench/word.ts [FILE]
import { readFileSync } from 'node:fs';
import { setImmediate as turn } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { layoutDocument, WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { longReportFile, longWordFile } from '#test-support/documents/large-files.ts';
import { compareNewItems } from './new-list-items.ts';
import { comparePhotos } from './photos.ts';
import { type LetterTimes, median, TypedDocument } from './typed-document.ts';
import { compareLetters } from './typed-letters.ts';
import { comparePdf } from './window/compare-pdf.ts';
import { comparePhotoMemory } from './window/photo-memory.ts';

/** The report, and as much plain text. */
async function comparePdfs(): Promise<boolean> {
  const files = { 'Report.docx': longReportFile(500), 'Text.docx': longWordFile(430) };
  let isAsAsked = true;
  for (const [name, bytes] of Object.entries(files)) {
    const scenes = layoutDocument(parseDocx(bytes), nodeMeasurer());
    isAsAsked = (await comparePdf(name, bytes, scenes)) && isAsAsked;
  }
  return isAsAsked;
}

const FRAME = 16;
const LETTERS = 60;
/** Letters before those that count: nobody measures a program in the second in which it starts. */
const FIRST = 40;

const [file] = process.argv.slice(2);
const since = performance.now();
const document = new TypedDocument(file === undefined ? longReportFile(500) : readFileSync(file));
const { pages, session } = document;
console.log(`${pages.count} pages read and laid out in ${(performance.now() - since).toFixed(0)} ms`);

const letters: LetterTimes[] = [];
for (let letter = -FIRST; letter < LETTERS; letter++) {
  const times = document.type();
  if (letter >= 0) letters.push(times);
  await turn();
}
const medianOf = (time: (times: LetterTimes) => number) => median(letters.map(time));
const typed = medianOf(times => times.typed);
const painting = medianOf(times => times.painted);
const own = medianOf(times => times.typed - times.painted);
console.log(
  `a letter in the middle: ${own.toFixed(1)} ms until its page can be painted; painting takes ${painting.toFixed(1)} ms (${(own / painting).toFixed(2)} times, asked: less than 1)`,
);
console.log(`the pages behind it follow in ${medianOf(times => times.followed).toFixed(1)} ms`);

const whole = new WordPages(parseDocx(session.document.package), nodeMeasurer());
whole.layOut();
const isEqual =
  whole.count === pages.count &&
  Array.from({ length: whole.count }, (_, page) => page).every(page =>
    isDeepStrictEqual(whole.scene(page).primitives, pages.scene(page).primitives),
  );
console.log(
  isEqual ? 'all pages equal those of a whole layout' : 'PAGES DIFFER from those of a whole layout',
);
if (file === undefined) compareNewItems();
const comparisons =
  file === undefined ? [comparePhotos, compareLetters, comparePhotoMemory, comparePdfs] : [];
let isAsAsked = true;
for (const compare of comparisons) isAsAsked = (await compare()) && isAsAsked;
if (!isEqual || !isAsAsked || typed > FRAME) process.exitCode = 1;
