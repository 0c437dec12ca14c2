// Comments on slides, which programs since 2002 keep beside the rest of a slide.
import { i32, tried, u16 } from '#legacy/shared/bytes.ts';
import { addedBy } from './additions.ts';
import { type PptRecord, RT, records } from './records.ts';
import { stringOf } from './text.ts';
import { emuOf } from './units.ts';

export interface PptComment {
  readonly author: string;
  readonly initials: string;
  readonly text: string;
  /** In UTC, without a letter for the zone. */
  readonly created?: string;
  readonly pos: { readonly x: number; readonly y: number };
}

const MAX_COMMENTS = 1000;
/** Letters of all comments of a file together. */
const MAX_TEXT = 4_000_000;

/** How much of the texts of a file was read so far. */
export interface TextBudget {
  text: number;
}

export function readComments(list: readonly PptRecord[], budget: TextBudget): readonly PptComment[] {
  const comments: PptComment[] = [];
  for (const { type, data } of addedBy(list, '___PPT10')) {
    if (type !== RT.comment10 || comments.length >= MAX_COMMENTS) continue;
    const held = records(data);
    const [author, text, initials] = [0, 1, 2].map(instance =>
      stringOf(held.find(each => each.type === RT.cString && each.instance === instance)),
    ) as [string, string, string];
    budget.text += author.length + text.length + initials.length;
    if (budget.text > MAX_TEXT) break;
    const atom = held.find(each => each.type === RT.comment10Atom)?.data;
    const created = atom && tried(() => systemTime(atom, 4));
    const place = (at: number) => (atom && tried(() => emuOf(i32(atom, at)))) ?? 0;
    comments.push({
      author,
      initials,
      text: text.replace(/\r\n?/g, '\n'),
      pos: { x: place(20), y: place(24) },
      ...(created && { created }),
    });
  }
  return comments;
}

/** The files don't say in which zone they were written: it is taken for that of this computer. */
function systemTime(data: Uint8Array, at: number): string | undefined {
  if (at + 16 > data.length) return undefined;
  const [year, month, , day, hour, minute, second, milliseconds] = Array.from({ length: 8 }, (_, index) =>
    u16(data, at + index * 2),
  ) as [number, number, number, number, number, number, number, number];
  const isTime = hour < 24 && minute < 60 && second < 60 && milliseconds < 1000;
  if (year < 1601 || year > 9999 || !isTime) return undefined;
  const date = new Date(year, month - 1, day, hour, minute, second, milliseconds);
  if (date.getFullYear() !== year || date.getMonth() !== month - 1 || date.getDate() !== day)
    return undefined;
  const text = date.toISOString().slice(0, 23);
  return /^\d{4}-/.test(text) ? text : undefined;
}
