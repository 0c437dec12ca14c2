// Looks of letters and paragraphs lie in pages of 512 bytes: each lists stretches of the stream and, for each, a list of
// changes.
import { tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';

/** The looks of all that lies from the byte `start` up to `end` of the stream. */
export interface FormattedRun {
  readonly start: number;
  readonly end: number;
  readonly grpprl: Uint8Array;
}

/** Of paragraphs, whose changes follow the number of their style. */
export interface ParagraphRun extends FormattedRun {
  readonly istd: number;
}

const pageBytes = 512;
const nothing = new Uint8Array();

/** Page numbers by the table of the newer files. */
export function btePages(plc: Uint8Array): readonly number[] {
  const count = Math.floor((plc.length - 4) / 8);
  return Array.from({ length: Math.max(0, count) }, (_, index) => u32(plc, (count + 1) * 4 + index * 4));
}

/** Page numbers of a Word 6 file. It may list fewer than it has: the others follow the last one. */
export function word6BtePages(plc: Uint8Array, pageCount: number): readonly number[] {
  const count = Math.floor((plc.length - 4) / 6);
  if (count < 1) return [];
  const listed = Array.from({ length: count }, (_, index) => u16(plc, (count + 1) * 4 + index * 2));
  const missing = Math.max(0, pageCount - count);
  return [...listed, ...Array.from({ length: missing }, (_, index) => listed.at(-1)! + index + 1)];
}

/** Pages that lie outside of the stream are passed over. */
function runsOf<Run extends FormattedRun>(
  stream: Uint8Array,
  pages: readonly number[],
  entryBytes: number,
  read: (page: Uint8Array, entry: number) => Omit<Run, 'start' | 'end'>,
): readonly Run[] {
  const runs: Run[] = [];
  for (const number of new Set(pages)) {
    const page = stream.subarray(number * pageBytes, (number + 1) * pageBytes);
    if (page.length < pageBytes) continue;
    const count = Math.min(u8(page, 511), Math.floor((pageBytes - 5) / (4 + entryBytes)));
    for (let index = 0; index < count; index++) {
      const [start, end] = [u32(page, index * 4), u32(page, index * 4 + 4)];
      const run = tried(() => read(page, (count + 1) * 4 + index * entryBytes));
      if (end > start && run) runs.push({ start, end, ...run } as Run);
    }
  }
  return runs.sort((one, other) => one.start - other.start);
}

export const characterRuns = (stream: Uint8Array, pages: readonly number[]): readonly FormattedRun[] =>
  runsOf(stream, pages, 1, (page, entry) => {
    const at = u8(page, entry) * 2;
    return { grpprl: at === 0 ? nothing : page.subarray(at + 1, at + 1 + u8(page, at)) };
  });

export const paragraphRuns = (
  stream: Uint8Array,
  pages: readonly number[],
  isWord6: boolean,
): readonly ParagraphRun[] =>
  runsOf<ParagraphRun>(stream, pages, isWord6 ? 7 : 13, (page, entry) => {
    const at = u8(page, entry) * 2;
    if (at === 0) return { istd: 0, grpprl: nothing };
    // The size is told in pairs of bytes; a zero means that the next byte tells it.
    const size = u8(page, at);
    const [from, length] =
      isWord6 || size > 0 ? [at + 1, size * 2 - (isWord6 ? 0 : 1)] : [at + 2, u8(page, at + 1) * 2];
    const papx = page.subarray(from, from + length);
    return papx.length < 2 ? { istd: 0, grpprl: nothing } : { istd: u16(papx, 0), grpprl: papx.subarray(2) };
  });

/** The run that holds a byte; nothing between runs. */
export function runAt<Run extends FormattedRun>(runs: readonly Run[], at: number): Run | undefined {
  const run = runs[firstAfter(runs, at) - 1];
  return run && at < run.end ? run : undefined;
}

/** Where the looks may change next behind a byte. */
export function nextChange(runs: readonly FormattedRun[], at: number): number {
  const next = firstAfter(runs, at);
  const run = runs[next - 1];
  if (run && at < run.end) return Math.min(run.end, runs[next]?.start ?? Number.POSITIVE_INFINITY);
  return runs[next]?.start ?? Number.POSITIVE_INFINITY;
}

/** The index of the first run that begins behind a byte. */
function firstAfter(runs: readonly FormattedRun[], at: number): number {
  let [low, high] = [0, runs.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (runs[middle]!.start <= at) low = middle + 1;
    else high = middle;
  }
  return low;
}
