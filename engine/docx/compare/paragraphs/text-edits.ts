// How one text becomes another: the words or letters that are replaced.
import { lcs } from './lcs.ts';

/** Replaces what stands from `start` to `end` by `insert`, which stands in the other text from `at` to `atEnd`. */
export interface TextEdit {
  readonly start: number;
  readonly end: number;
  readonly insert: string;
  readonly at: number;
  readonly atEnd: number;
}

export interface TextOptions {
  /** Changed words are compared letter by letter; otherwise they change as a whole. */
  readonly level?: 'word' | 'character';
  /** `false`: another number of blanks, or another kind, is no change. */
  readonly whiteSpace?: boolean;
}

/** Cuts a text into pieces that are compared whole, and that give the text again when they are joined. */
export type Splitter = (text: string) => readonly string[];

/** An amount is one piece, and so is what stands for an object, however many characters long (`object-signs.ts`). */
const piece =
  /([\uE000-\uF8FF])\1*|\p{Nd}+(?:[.,]\p{Nd}+)+|[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]\p{M}*|(?:(?![\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}])[\p{L}\p{M}\p{N}_])+|./gsu;
const blanks = /\s+|[^\s]+/gu;

/** Words, signs and blanks; `joinsBlanks` makes one piece of blanks that follow each other. */
const tokens = (text: string, joinsBlanks = false): string[] =>
  joinsBlanks
    ? (text.match(blanks) ?? []).flatMap(part => (isBlank(part) ? [part] : part.match(piece)!))
    : (text.match(piece) ?? []);

const isBlank = (text: string) => /^\s*$/.test(text);

const comparable =
  ({ whiteSpace }: TextOptions) =>
  (text: string) =>
    whiteSpace === false && isBlank(text) ? ' ' : text;

function pieceEdits(from: string, to: string, split: Splitter, options: TextOptions = {}): TextEdit[] {
  if (from === to) return [];
  const [a, b] = [split(from), split(to)];
  const pairs = lcs(a.map(comparable(options)), b.map(comparable(options)));
  const edits: TextEdit[] = [];
  let [i, j, start, at] = [0, 0, 0, 0];
  for (const [nextA, nextB] of [...pairs, [a.length, b.length] as const]) {
    const end = start + lengthOf(a, i, nextA);
    const atEnd = at + lengthOf(b, j, nextB);
    if (nextA > i || nextB > j) {
      const edit = { start, end, insert: to.slice(at, atEnd), at, atEnd };
      edits.push(options.whiteSpace === false ? withoutOuterBlanks(from, edit) : edit);
    }
    [i, j] = [nextA + 1, nextB + 1];
    [start, at] = [end + (a[nextA]?.length ?? 0), atEnd + (b[nextB]?.length ?? 0)];
  }
  const isChange = ({ start, end, insert }: TextEdit) => {
    const removed = from.slice(start, end);
    return removed !== insert && !(options.whiteSpace === false && isBlank(removed) && isBlank(insert));
  };
  return edits.filter(isChange);
}

/** Edits without those of blanks, where these don't count. */
export const countingEdits = (
  from: string,
  edits: readonly TextEdit[],
  { whiteSpace }: TextOptions,
): readonly TextEdit[] =>
  whiteSpace === false
    ? edits.filter(({ start, end, insert }) => !isBlank(from.slice(start, end) + insert))
    : edits;

function lengthOf(pieces: readonly string[], from: number, to: number): number {
  let length = 0;
  for (let at = from; at < to; at++) length += pieces[at]!.length;
  return length;
}

/** Blanks that come in beside others are none that anybody added. */
function withoutOuterBlanks(from: string, edit: TextEdit): TextEdit {
  const { start, end } = edit;
  const removed = from.slice(start, end);
  let { insert, at, atEnd } = edit;
  if (!/^\s/.test(removed) && (start === 0 || /\s/.test(from[start - 1]!))) {
    insert = insert.trimStart();
    at = atEnd - insert.length;
  }
  if (!/\s$/.test(removed) && (end === from.length || /\s/.test(from[end]!))) {
    insert = insert.trimEnd();
    atEnd = at + insert.length;
  }
  return { start, end, insert, at, atEnd };
}

/** The edits that make `to` of `from`, in order. */
export function textEdits(from: string, to: string, options: TextOptions = {}): TextEdit[] {
  const words = pieceEdits(from, to, text => tokens(text, options.whiteSpace === false), options);
  if (options.level !== 'character') return words;
  return words.flatMap(word => {
    const removed = from.slice(word.start, word.end);
    return pieceEdits(removed, word.insert, letters).map(edit => ({
      start: edit.start + word.start,
      end: edit.end + word.start,
      insert: edit.insert,
      at: edit.at + word.at,
      atEnd: edit.atEnd + word.at,
    }));
  });
}

/** Letters, but objects stay whole. */
const letters: Splitter = text => text.match(/([\uE000-\uF8FF])\1*|./gsu) ?? [];
