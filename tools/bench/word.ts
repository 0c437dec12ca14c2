// How long a typed letter takes in the middle of a 200-page document: the edit, the reading of what it changed, the layout
// of its page and the painting, beside the painting alone. The pages behind must then equal those of a whole layout.
// Without a FILE it also compares letters in documents of several kinds. Run: node tools/bench/word.ts [FILE]
import { readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { createCanvas } from '@napi-rs/canvas';
import { caretAt } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { longWordFile } from '#test-support/large-files.ts';
import { compareNewItems } from './new-list-items.ts';
import { comparePhotos } from './photos.ts';
import { compareLetters } from './typed-letters.ts';

const FRAME = 16;
const LETTERS = 60;
/** Letters before those that count: nobody measures a program in the second in which it starts. */
const FIRST = 20;

const [file] = process.argv.slice(2);
const bytes = file === undefined ? longWordFile(430) : readFileSync(file);
/** Milliseconds of this thread's own work, whatever else the machine does. */
const clock = () => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};
const elapsed = (since: number) => clock() - since;
/** The clock moves in steps of some milliseconds, which many letters even out. */
const average = (times: readonly number[]) => times.reduce((sum, each) => sum + each, 0) / times.length;

const session = new WordEditorSession(parseDocx(bytes));
let since = clock();
const pages = new WordPages(session.document.model, nodeMeasurer());
pages.layOut();
console.log(`${pages.count} pages laid out in ${elapsed(since).toFixed(0)} ms`);

const context = createCanvas(1600, 2200).getContext('2d') as unknown as PaintContext;
const paint = (page: number) => {
  paintScene(context, pages.scene(page), 1.5);
  // The canvas draws once somebody looks.
  context.getImageData(0, 0, 1, 1);
};

const at = Math.floor(session.document.paragraphs.length / 2);
session.select(caretAt(at, 0));
const paragraph = session.document.model.blocks[at]!.source;
const typed: number[] = [];
const painted: number[] = [];
const followed: number[] = [];
for (let letter = 0; letter < FIRST + LETTERS; letter++) {
  since = clock();
  session.run('Typing', replaceSelection('m'), { joins: 'typing' });
  pages.update(session.document.model);
  const page = caretBox(pages, { paragraph, offset: letter + 1 }, Math.floor(pages.count / 2))?.page ?? 0;
  paint(page);
  typed.push(elapsed(since));
  since = clock();
  paint(page);
  painted.push(elapsed(since));
  since = clock();
  pages.layOut();
  followed.push(elapsed(since));
}
for (const times of [typed, painted, followed]) times.splice(0, FIRST);
console.log(
  `a letter typed in the middle is painted after ${average(typed).toFixed(1)} ms, of which painting takes ${average(painted).toFixed(1)} ms`,
);
console.log(`the pages behind it follow in ${average(followed).toFixed(1)} ms`);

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
const isAsFast = file !== undefined || (comparePhotos() && (await compareLetters()));
if (!isEqual || !isAsFast || average(typed) > FRAME) process.exitCode = 1;
