// What a letter costs in documents of several kinds, beside the same letter where it should cost as much.
import { setImmediate as turn } from 'node:timers/promises';
import {
  longBoxFile,
  longCellFile,
  longListFile,
  longReportFile,
  longWordFile,
  nestedTablesFile,
} from '#test-support/documents/large-files.ts';
import { median, TypedDocument } from './typed-document.ts';

const LETTERS = 120;
/** Letters before those that count: nobody measures a program in the second in which it starts. */
const FIRST = 60;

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
    name: '1,000 pages with notes, tables and headers, beside 20',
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
  {
    name: 'cells that hold tables, beside cells without',
    file: () => nestedTablesFile(true),
    floor: () => nestedTablesFile(false),
    most: 1.5,
  },
];

/** The median of each document. Letters go into them by turns, so that whatever else the machine does slows all alike. */
async function letterMs(...files: readonly Uint8Array[]): Promise<readonly number[]> {
  const documents = files.map(file => ({ document: new TypedDocument(file), times: [] as number[] }));
  for (let letter = -FIRST; letter < LETTERS; letter++) {
    for (const { document, times } of documents) {
      const { typed } = document.type();
      if (letter >= 0) times.push(typed);
      // Each key is an event of its own, behind which the engine lets go of what it held for the last one.
      await turn();
    }
  }
  return documents.map(({ times }) => median(times));
}

/** Tells each, and whether all are as fast as asked. */
export async function compareLetters(): Promise<boolean> {
  let isAsFast = true;
  for (const { name, file, floor, most } of comparisons) {
    const [own, other] = (await letterMs(file(), floor())) as [number, number];
    console.log(
      `a letter in ${name}: ${own.toFixed(1)} ms and ${other.toFixed(1)} ms, ${(own / other).toFixed(2)} times (asked: ${most})`,
    );
    isAsFast &&= own / other <= most;
  }
  return isAsFast;
}

if (import.meta.main) process.exitCode = (await compareLetters()) ? 0 : 1;
