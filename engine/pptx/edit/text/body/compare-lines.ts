// Finds out which paragraphs of a text an edit has touched.
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { isSameParagraphLook } from '#pptx/edit/text/paragraphs/paragraph-values.ts';
import { isSameLook } from '#pptx/edit/text/runs/run-values.ts';

/** Neighboring paragraphs of the earlier text, and those that stand in their place now. */
export interface ChangedLines {
  /** Positions in the earlier text; the end is exclusive. */
  readonly from: number;
  readonly to: number;
  readonly lines: readonly SlideTextLine[];
}

function isSameRun(one: SlideTextRun, other: SlideTextRun | undefined): boolean {
  return (
    one.text === other?.text &&
    one.fieldType === other.fieldType &&
    one.equation === other.equation &&
    isSameLook(one, other)
  );
}

/** Whether two paragraphs say the same and look the same. */
function isSameLine(one: SlideTextLine, other: SlideTextLine): boolean {
  return (
    one.text === other.text &&
    one.runs.length === other.runs.length &&
    one.runs.every((run, index) => isSameRun(run, other.runs[index])) &&
    (one.runs.length > 0 || isSameLook(one, other)) &&
    isSameParagraphLook(one, other)
  );
}

/** What changed between two texts; paragraphs that stayed are in none of the changes. */
export function changedLines(
  before: readonly SlideTextLine[],
  after: readonly SlideTextLine[],
): ChangedLines[] {
  const room = Math.min(before.length, after.length);
  let first = 0;
  while (first < room && isSameLine(before[first]!, after[first]!)) first++;
  let last = 0;
  while (last < room - first && isSameLine(before.at(-1 - last)!, after.at(-1 - last)!)) last++;
  const to = before.length - last;
  const lines = after.slice(first, after.length - last);
  if (to - first !== lines.length) return [{ from: first, to, lines }];
  return lines
    .map((line, index) => ({ from: first + index, to: first + index + 1, lines: [line] }))
    .filter(({ from, lines: [line] }) => !isSameLine(before[from]!, line!));
}

/** How much two texts have in common at their beginnings and ends; no character is cut in two. */
export function commonEnds(
  before: string,
  after: string,
): { readonly prefix: number; readonly suffix: number } {
  const room = Math.min(before.length, after.length);
  let prefix = 0;
  while (prefix < room && before[prefix] === after[prefix]) prefix++;
  if (isInsideCharacter(before, prefix) || isInsideCharacter(after, prefix)) prefix--;
  let suffix = 0;
  while (suffix < room - prefix && before.at(-1 - suffix) === after.at(-1 - suffix)) suffix++;
  const isCut = [before, after].some(text => isInsideCharacter(text, text.length - suffix));
  return { prefix, suffix: isCut ? suffix - 1 : suffix };
}

function isInsideCharacter(text: string, at: number): boolean {
  const isHigh = (text.charCodeAt(at - 1) & 0xfc00) === 0xd800;
  return isHigh && (text.charCodeAt(at) & 0xfc00) === 0xdc00;
}
