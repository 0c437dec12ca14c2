// The text in an object, with the fonts of its letters.
import { u16 } from '#legacy/shared/bytes.ts';
import { type BiffRecord, biffChars } from '#legacy/workbook/records/biff-records.ts';
import type { FontRun } from '#legacy/workbook/records/texts.ts';

export interface ObjectText {
  readonly text: string;
  readonly runs: readonly FontRun[];
  /** 1 left, 2 centered, 3 right, 4 justified. */
  readonly horizontal: number;
  /** 1 top, 2 middle, 3 bottom. */
  readonly vertical: number;
  readonly rotation: number;
  /** What follows the text in its record: the drawing goes on there. */
  readonly rest: readonly Uint8Array[];
}

function takeText(count: number, continues: readonly Uint8Array[]) {
  let text = '';
  let used = 0;
  while (text.length < count && used < continues.length) {
    const piece = continues[used++]!;
    text += biffChars(piece, 1, count - text.length, ((piece[0] ?? 0) & 1) === 1);
  }
  return { text: text.replace(/\r\n?/g, '\n'), used };
}

export function readObjectText({ data, continues }: BiffRecord): ObjectText {
  const flags = u16(data, 0);
  const { text, used } = takeText(u16(data, 10), continues);
  const runBytes = u16(data, 12);
  const runs: FontRun[] = [];
  let taken = 0;
  let next = used;
  // A text without letters has no runs either, whatever its record says.
  while (text !== '' && taken < runBytes && next < continues.length) {
    const piece = continues[next++]!;
    for (let at = 0; at + 8 <= piece.length; at += 8) {
      runs.push({ at: u16(piece, at), font: u16(piece, at + 2) });
    }
    taken += piece.length;
  }
  return {
    text,
    // The last one only tells where the text ends.
    runs: runs.filter(({ at }) => at < text.length),
    horizontal: (flags >> 1) & 7,
    vertical: (flags >> 4) & 7,
    rotation: u16(data, 2),
    rest: continues.slice(next),
  };
}
