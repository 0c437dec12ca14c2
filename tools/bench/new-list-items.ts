// What Enter costs near the top of a long numbered list, and in the middle of a cell of 10,000 paragraphs, each beside the
// same text without numbers or table.
import { caretAt } from '#docx/edit/document/positions.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { longCellFile, longListFile, longNumberedFile } from '#test-support/documents/large-files.ts';

const ITEMS = 4000;
const FIRST = 8;
const ROUNDS = 15;

/** This thread's own work, in milliseconds. */
const clock = () => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};
const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

type Times = readonly [shown: number, followed: number];

/** Until the new paragraph's page shows it, and until all pages behind it do. */
function enterMs(file: Uint8Array, isInMiddle = false): Times {
  const session = new WordEditorSession(parseDocx(file));
  const pages = new WordPages(session.document.model, nodeMeasurer());
  pages.layOut();
  const [shown, followed]: [number[], number[]] = [[], []];
  const paragraph = isInMiddle ? session.document.paragraphCount >> 1 : 3;
  const page = isInMiddle ? pages.count >> 1 : 0;
  for (let round = -FIRST; round < ROUNDS; round++) {
    session.select(caretAt(paragraph, 4));
    const before = clock();
    session.run('Enter', newParagraph, { labelsLater: true });
    pages.update(session.document.model);
    pages.scene(page);
    const between = clock();
    if (session.countLists()) pages.update(session.document.model);
    pages.layOut();
    if (round < 0) continue;
    shown.push(between - before);
    followed.push(clock() - between);
  }
  return [median(shown), median(followed)];
}

export function compareNewItems(): void {
  const told = ([shown, followed]: Times) =>
    `${shown.toFixed(0)} ms, and ${followed.toFixed(0)} ms for the pages behind`;
  console.log(`Enter at the top of ${ITEMS} numbered items: ${told(enterMs(longNumberedFile(ITEMS)))}`);
  console.log(`… of ${ITEMS} paragraphs without numbers: ${told(enterMs(longListFile(ITEMS)))}`);
  console.log(`Enter in the middle of a cell of 10,000 paragraphs: ${told(enterMs(longCellFile(), true))}`);
  console.log(`… of as many without a table: ${told(enterMs(longListFile(), true))}`);
}
