// What a letter costs in documents of several kinds, beside the same letter where it should cost as much.
import { setImmediate as turn } from 'node:timers/promises';
import { createCanvas } from '@napi-rs/canvas';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { isTextBox } from '#docx/edit/document/story-name.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import {
  longBoxFile,
  longCellFile,
  longListFile,
  longReportFile,
  longWordFile,
} from '#test-support/large-files.ts';

/** Letters that are measured together: the clock of a thread moves in steps. */
const LETTERS = 15;
const ROUNDS = 7;
/** Letters before those that count: nobody measures a program in the second in which it starts. */
const FIRST = 30;
/** What is typed: one endless word would stretch its table. */
const typed = 'letter ';

const canvas = createCanvas(1600, 2200).getContext('2d');

/** This thread's own work for a letter in the middle: the median of several rounds. A document's text box comes first. */
async function letterMs(file: Uint8Array): Promise<number> {
  const session = new WordEditorSession(parseDocx(file));
  const pages = new WordPages(session.document.model, nodeMeasurer());
  pages.layOut();
  const box = storiesOf(session.document.model).find(isTextBox);
  if (box) session.openStory(box);
  // Each round writes into another paragraph: pages differ in what stands on them. Of a box only the beginning shows.
  const [middle, step] = box ? [3, 2] : [session.document.paragraphCount >> 1, 7];
  const rounds: number[] = [];
  for (let round = -1; round < ROUNDS; round++) {
    const at = middle + round * step;
    const paragraph = { part: session.document.story.part, address: session.document.paragraph(at)!.id };
    session.select(caretAt(at, 0));
    let worked = 0;
    for (let letter = 0; letter < (round < 0 ? FIRST : LETTERS); letter++) {
      const before = process.threadCpuUsage();
      const sign = typed.at(letter % typed.length)!;
      session.run('Typing', replaceSelection(sign), { joins: 'typing' });
      pages.update(session.document.model);
      const caret = caretBox(pages, { paragraph, offset: letter + 1 }, pages.count >> 1);
      paintScene(canvas as unknown as PaintContext, pages.scene(caret?.page ?? 0), 1.5);
      // The canvas draws once somebody looks.
      canvas.getImageData(0, 0, 1, 1);
      const { user, system } = process.threadCpuUsage(before);
      worked += user + system;
      pages.layOut();
      // Each key is an event of its own, behind which the engine lets go of what it held for the last one.
      await turn();
    }
    if (round >= 0) rounds.push(worked);
  }
  return rounds.sort((one, other) => one - other)[ROUNDS >> 1]! / LETTERS / 1000;
}

interface Comparison {
  readonly name: string;
  readonly file: () => Uint8Array;
  readonly floor: () => Uint8Array;
  /** So many times the floor are asked for. */
  readonly most: number;
}

const comparisons: readonly Comparison[] = [
  {
    name: '1,000 pages of text, beside 20',
    file: () => longWordFile(2150),
    floor: () => longWordFile(43),
    most: 1.2,
  },
  {
    name: '1,000 pages with notes and tables, beside 20',
    file: () => longReportFile(2500),
    floor: () => longReportFile(50),
    most: 1.2,
  },
  {
    name: 'a cell of 10,000 paragraphs, beside as many without a table',
    file: () => longCellFile(),
    floor: () => longListFile(),
    most: 1.5,
  },
  {
    name: 'a text box of 1,000 paragraphs, beside as many without a box',
    file: () => longBoxFile(),
    floor: () => longListFile(1000),
    most: 1.5,
  },
];

/** Tells each, and whether all are as fast as asked. */
export async function compareLetters(): Promise<boolean> {
  // The canvas takes long over its first pages.
  await letterMs(longWordFile(43));
  let isAsFast = true;
  for (const { name, file, floor, most } of comparisons) {
    const [own, other] = [await letterMs(file()), await letterMs(floor())];
    console.log(
      `a letter in ${name}: ${own.toFixed(1)} ms and ${other.toFixed(1)} ms, ${(own / other).toFixed(2)} times (asked: ${most})`,
    );
    isAsFast &&= own / other <= most;
  }
  return isAsFast;
}
