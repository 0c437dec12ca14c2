// Capital and small letters of the selected text.

import type { SlideTextLine } from '#drawing/model/text.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { wordAt } from '#pages/slides/typing/moves.ts';
import { changeAll, selectedTargets } from '#pages/slides/typing/text-format.ts';
import {
  isCaret,
  type OrderedRange,
  ordered,
  selectedText,
  wholeText,
} from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import { lineOf, runsBetween } from '#pptx/edit/text/runs/line-runs.ts';
import { capitals, type LetterCase, nextCase, smallLetters, toggled } from '#types/letter-case.ts';
import { tr } from '#types/tr.ts';

/**
 * Sees only the piece of one paragraph that is selected, so the start of that piece counts as the
 * start of a sentence.
 */
function recased(text: string, mode: LetterCase): string {
  const small = smallLetters(text);
  switch (mode) {
    case 'lower':
      return small;
    case 'upper':
      return capitals(text);
    case 'title':
      // A letter is made capital unless a letter, digit or apostrophe stands right before it:
      // "don't miss the 3rd" becomes "Don't Miss The 3rd".
      return small.replace(/(?<![\p{L}\p{N}'’])\p{L}/gu, capitals);
    case 'sentence':
      // Each match ends with the first letter after the start or after a closing mark with space,
      // and only that letter is changed. Quotes and digits between are stepped over: `one. "two`
      // becomes `One. "Two`.
      return small.replace(/(?:^|[.!?]\s+)[^\p{L}]*\p{L}/gu, part => part.replace(/\p{L}$/u, capitals));
    case 'toggle':
      return text.replace(/\p{L}/gu, letter => toggled(letter));
  }
}

function recasedLines(
  lines: readonly SlideTextLine[],
  { start, end }: OrderedRange,
  mode: LetterCase,
): readonly SlideTextLine[] {
  return lines.map((line, index) => {
    // Paragraphs outside the range are handed back as the same objects.
    if (index < start.paragraph || index > end.paragraph) return line;
    const from = index === start.paragraph ? start.offset : 0;
    const to = index === end.paragraph ? end.offset : line.text.length;
    const text = recased(line.text.slice(from, to), mode);
    let at = 0;
    // The new text is dealt out to the old runs by their lengths, so each keeps its look; this
    // relies on `recased` keeping the length. `slice` reads `at` before the second argument moves
    // it on: runs of 2 and 3 letters take 0–2 and 2–5.
    const inside = runsBetween(line, from, to).map(run => ({
      ...run,
      text: text.slice(at, (at += run.text.length)),
    }));
    return lineOf(line, [
      ...runsBetween(line, 0, from),
      ...inside,
      ...runsBetween(line, to, Number.POSITIVE_INFINITY),
    ]);
  });
}

/** What a change is for: the selected text, the word at the caret, or that of the first selected shape. */
function caseText(view: SlideRooms): string {
  const { open } = view.typing;
  if (!open)
    return (
      selectedTargets(view).map(target => selectedText(linesOf(target), wholeText(linesOf(target))))[0] ?? ''
    );
  return selectedText(open.lines, isCaret(open.range) ? wordAt(open.lines, open.range.focus) : open.range);
}

export function changeCase(view: SlideRooms, to: LetterCase | 'next'): void {
  const name = tr('Change Case');
  const open = view.typing.open;
  // Settled once from one sample, so that all selected shapes get the same case even where their
  // texts differ now.
  const mode = to === 'next' ? nextCase(caseText(view)) : to;
  if (!open) {
    changeAll(view, name, lines => {
      const end = { paragraph: lines.length - 1, offset: lines.at(-1)!.text.length };
      return recasedLines(lines, { start: { paragraph: 0, offset: 0 }, end }, mode);
    });
    return;
  }
  // With a mere caret the word around it changes, but `open.range` is what is passed on with the
  // new lines, so the caret does not turn into a selected word.
  const range = isCaret(open.range) ? wordAt(open.lines, open.range.focus) : open.range;
  view.typing.writeLines(name, open, recasedLines(open.lines, ordered(range), mode), open.range);
}
