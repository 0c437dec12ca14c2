// Edits of a shape's paragraphs: each gives new ones, and shares those that stayed.

import type { CharacterLook, ParagraphLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { piecesByLanguage } from '#pages/shared/spelling/scripts.ts';
import { missingBlanks, placeFromEnd, withBlank } from '#pages/shared/surface/moved-words.ts';
import { type Levels, lookOnLevel } from '#pptx/edit/text/paragraphs/other-level.ts';
import { lineOf, lookOf, runsBetween } from '#pptx/edit/text/runs/line-runs.ts';
import {
  caretAt,
  isBefore,
  isCaret,
  type OrderedRange,
  ordered,
  type TextPlace,
  type TextRange,
} from './text-range.ts';

export interface EditedText {
  readonly lines: readonly SlideTextLine[];
  /** Where the caret stands afterwards. */
  readonly caret: TextPlace;
}

/** The run of a character; an equation lends its look to nothing. */
function runAt({ runs }: SlideTextLine, offset: number): SlideTextRun | undefined {
  let end = 0;
  const run = runs.find(({ text }) => offset < (end += text.length));
  return offset < 0 || run?.equation ? undefined : run;
}

/** The last text before an equation, or the first behind it. */
function runBeside({ runs }: SlideTextLine, offset: number): SlideTextRun | undefined {
  let start = 0;
  const words = runs.flatMap(run => {
    const at = start;
    start += run.text.length;
    return run.equation ? [] : [{ run, at }];
  });
  return (words.findLast(({ at }) => at < offset) ?? words[0])?.run;
}

/** What is typed looks like the text before it, at a paragraph's beginning like that behind it. */
export function lookAt(line: SlideTextLine, offset: number): Omit<SlideTextRun, 'text'> {
  const before = runAt(line, offset - 1);
  const after = runAt(line, offset);
  const model = before ?? after ?? runBeside(line, offset);
  if (!model) return lookOf(line);
  // Text behind a link is no part of it.
  return typedLike(model, before?.hyperlink !== undefined && after?.hyperlink !== undefined);
}

/** What takes the place of letters looks like the first of them, and is a link where they all were this one. */
export function lookInPlaceOf(lines: readonly SlideTextLine[], range: TextRange): Omit<SlideTextRun, 'text'> {
  const { start } = ordered(range);
  const line = lines[start.paragraph]!;
  const first = isCaret(range) ? undefined : runAt(line, start.offset);
  if (!first) return lookAt(line, start.offset);
  const links = cutLines(lines, range).flatMap(({ runs }) =>
    runs.map(({ hyperlink, hoverHyperlink }) => JSON.stringify([hyperlink, hoverHyperlink])),
  );
  return typedLike(first, new Set(links).size === 1);
}

function typedLike(model: SlideTextRun, isLinked: boolean): Omit<SlideTextRun, 'text'> {
  const { text: _, fieldType: __, equation: ___, ...look } = model;
  if (isLinked) return look;
  const { hyperlink: ____, hyperlinkColor: _____, hoverHyperlink: ______, ...unlinked } = look;
  return unlinked;
}

/**
 * Puts text in the place of a stretch. Line feeds begin paragraphs, vertical tabs break lines within one. What comes into a
 * paragraph on another one of the `levels` looks as text does there.
 */
export function replaceText(
  lines: readonly SlideTextLine[],
  range: TextRange,
  text: string,
  look: Partial<CharacterLook> = {},
  levels: Levels = [],
): EditedText {
  const { start } = ordered(range);
  const line = lines[start.paragraph]!;
  const typed = { ...lookInPlaceOf(lines, range), ...look };
  const { level, ...rest } = line;
  const inserted = text
    .split('\n')
    .map((piece): SlideTextLine => lineOf({ ...rest, level }, runsOf(piece, typed, lines)));
  return replaceLines(lines, range, inserted, levels);
}

/** Letters that the language around them doesn't have tell another one, best one that these paragraphs name already. */
function runsOf(
  text: string,
  typed: Omit<SlideTextRun, 'text'>,
  lines: readonly SlideTextLine[],
): readonly SlideTextRun[] {
  if (text === '') return [{ ...typed, text }];
  const others = lines.flatMap(({ runs }) => runs.flatMap(({ lang }) => lang ?? []));
  const own = globalThis.navigator?.languages ?? [];
  return piecesByLanguage(text, typed.lang, [...others, ...own]).map(piece => ({
    ...typed,
    ...(piece.language && { lang: piece.language }),
    text: piece.text,
  }));
}

/** Puts paragraphs in the place of a stretch; the first and last of them join what stands around it. */
export function replaceLines(
  lines: readonly SlideTextLine[],
  range: TextRange,
  inserted: readonly SlideTextLine[],
  levels: Levels = [],
): EditedText {
  const { start, end } = ordered(range);
  const [first, last] = [lines[start.paragraph]!, lines[end.paragraph]!];
  const head = runsBetween(first, 0, start.offset);
  const tail = runsBetween(last, end.offset, Number.POSITIVE_INFINITY);
  const made = inserted.map((line, index) => {
    const isFirst = index === 0;
    const isLast = index === inserted.length - 1;
    const model = isFirst && (head.length > 0 || inserted.length === 1) ? first : line;
    const joining = (runs: readonly SlideTextRun[], { level }: SlideTextLine) =>
      runs.map(run => lookOnLevel(run, level, model.level, levels));
    const runs = [
      ...(isFirst ? head : []),
      ...joining(line.runs, line),
      ...(isLast ? joining(tail, last) : []),
    ];
    return runs.length > 0 ? lineOf(model, runs) : { ...model, ...lookOf(line), text: '', runs: [] };
  });
  const paragraph = start.paragraph + inserted.length - 1;
  const before = inserted.length === 1 ? start.offset : 0;
  const offset = before + (inserted.at(-1)?.text.length ?? 0);
  return {
    lines: [...lines.slice(0, start.paragraph), ...made, ...lines.slice(end.paragraph + 1)],
    caret: { paragraph, offset },
  };
}

/** Text with the stretch selected that an edit was about. */
export interface MovedText {
  readonly lines: readonly SlideTextLine[];
  readonly range: TextRange;
}

/** Takes a stretch elsewhere; nothing for a place within it. */
export function moveText(
  lines: readonly SlideTextLine[],
  range: TextRange,
  to: TextPlace,
  levels: Levels = [],
): MovedText | undefined {
  const taken = withoutLastBlank(lines, ordered(range));
  const { start, end } = withBlank(lines, taken);
  if (!isBefore(to, start) && !isBefore(end, to)) return undefined;
  const left = replaceText(lines, { anchor: start, focus: end }, '', {}, levels).lines;
  return put(left, isBefore(to, start) ? to : placeFromEnd(lines, to)(left), { from: lines, taken, levels });
}

/** The same with a copy of the stretch. */
export function copyText(
  lines: readonly SlideTextLine[],
  range: TextRange,
  to: TextPlace,
  levels: Levels = [],
): MovedText | undefined {
  const taken = withoutLastBlank(lines, ordered(range));
  return isBefore(to, taken.start) || isBefore(taken.end, to)
    ? put(lines, to, { from: lines, taken, levels })
    : undefined;
}

/** The selected paragraphs change places with the one before or behind them; nothing at the end of the text. */
export function moveParagraphs(
  lines: readonly SlideTextLine[],
  { anchor, focus }: TextRange,
  by: 1 | -1,
): MovedText | undefined {
  const { start, end } = ordered({ anchor, focus });
  const first = start.paragraph;
  if (!lines[by < 0 ? first - 1 : end.paragraph + 1]) return undefined;
  const moved = lines.slice(first, end.paragraph + 1);
  const at = (place: TextPlace) => ({ ...place, paragraph: place.paragraph + by });
  return {
    lines: lines.toSpliced(first, moved.length).toSpliced(first + by, 0, ...moved),
    range: { anchor: at(anchor), focus: at(focus) },
  };
}

/** Whoever selects a word gets the blank behind it, too. */
function withoutLastBlank(lines: readonly SlideTextLine[], { start, end }: OrderedRange): OrderedRange {
  const last = { ...end, offset: end.offset - 1 };
  const isBlank = lines[end.paragraph]!.text[last.offset] === ' ' && isBefore(start, last);
  return { start, end: isBlank ? last : end };
}

/** Puts what was taken of `from` into other paragraphs; words get the blanks that they need between others. */
function put(
  lines: readonly SlideTextLine[],
  at: TextPlace,
  { from, taken, levels }: { from: readonly SlideTextLine[]; taken: OrderedRange; levels: Levels },
): MovedText {
  const [before, after] = missingBlanks(from, taken, lines[at.paragraph]!.text, at.offset);
  const spaced = replaceText(lines, caretAt(at), ' '.repeat(before + after)).lines;
  const anchor = { ...at, offset: at.offset + before };
  const pieces = cutLines(from, { anchor: taken.start, focus: taken.end });
  const { lines: next, caret } = replaceLines(spaced, caretAt(anchor), pieces, levels);
  return { lines: next, range: { anchor, focus: caret } };
}

/** The selected paragraphs and parts of them. */
export function cutLines(lines: readonly SlideTextLine[], range: TextRange): readonly SlideTextLine[] {
  const { start, end } = ordered(range);
  return lines.slice(start.paragraph, end.paragraph + 1).map((line, index, { length }) => {
    const from = index === 0 ? start.offset : 0;
    const to = index === length - 1 ? end.offset : line.text.length;
    return from === 0 && to === line.text.length ? line : lineOf(line, runsBetween(line, from, to));
  });
}

/** A change of how paragraphs are set. */
export type ParagraphChange = (line: SlideTextLine) => Partial<ParagraphLook & { readonly level: number }>;
