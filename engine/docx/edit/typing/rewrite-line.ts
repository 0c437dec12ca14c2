// Gives a line another text, where much of it may stay: the other words keep their looks, and aren't told as changed.
import { walkShared } from '#core/lossless/find.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { placeholderAt } from './placeholders.ts';
import { isDeletedText, isReplaceable, replacePlace } from './replace-all.ts';
import { typeText } from './type-text.ts';

/** Replaces what stands from `start` to `end` by `text`. */
interface ChangedWords {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** In whole words, from the first that differs to the last. */
export function changedWords(from: string, to: string): ChangedWords {
  const [old, next] = [piecesOf(from), piecesOf(to)];
  const most = Math.min(old.length, next.length);
  let before = 0;
  while (before < most && old[before] === next[before]) before++;
  let behind = 0;
  while (behind < most - before && old.at(-1 - behind) === next.at(-1 - behind)) behind++;
  const start = old.slice(0, before).join('').length;
  return {
    start,
    end: from.length - old.slice(old.length - behind).join('').length,
    text: next.slice(before, next.length - behind).join(''),
  };
}

const piecesOf = (text: string): readonly string[] => text.match(/[\p{L}\p{M}\p{N}_]+|\s+|./gsu) ?? [];

export const rewriteLine =
  (text: string): WordCommand =>
  edit => {
    const place = changedPlace(edit, text);
    if (!place) return typeText(text, [], { keepsComments: true })(edit);
    const { paragraph } = edit.range.start;
    const [start, end] = [place.start, place.end].map(offset => ({ paragraph, offset }));
    return place.start === place.end && place.text === ''
      ? undefined
      : replacePlace({ start: start!, end: end! }, place.text)(edit);
  };

/** Nothing where the whole text has to be written anew. */
function changedPlace({ document, range: { start, end } }: WordEdit, text: string): ChangedWords | undefined {
  const { node, text: said } = document.paragraph(start.paragraph)!;
  const hasPrompt = placeholderAt(document, start) || walkShared(node, 'showingPlcHdr').length > 0;
  const isLine = start.paragraph === end.paragraph && !hasPrompt;
  if (!isLine || isDeletedText(node, { start: start.offset, end: end.offset })) return undefined;
  const changed = changedWords(said.slice(start.offset, end.offset), text);
  const isBeside = changed.start === changed.end && [0, end.offset - start.offset].includes(changed.start);
  // What refers to the line by a bookmark means all of it, with a word that comes before or behind.
  if (isBeside && walkShared(node, 'bookmarkStart').length > 0) return undefined;
  const place = { ...changed, start: start.offset + changed.start, end: start.offset + changed.end };
  return isReplaceable(node, place) ? place : undefined;
}
