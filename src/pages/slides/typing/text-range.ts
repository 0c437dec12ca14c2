// Places in the text of a shape and stretches between them.
import type { SlideTextLine } from '#drawing/model/text.ts';
import { plainPlace, type TextPlace } from '#text/places/text-places.ts';
import { besideEquation } from './equation-places.ts';

export type { TextPlace } from '#text/places/text-places.ts';

/** `anchor` is where selecting began, `focus` where the caret stands. */
export interface TextRange {
  readonly anchor: TextPlace;
  readonly focus: TextPlace;
}

export interface OrderedRange {
  readonly start: TextPlace;
  readonly end: TextPlace;
}

export const isBefore = (one: TextPlace, other: TextPlace): boolean =>
  one.paragraph < other.paragraph || (one.paragraph === other.paragraph && one.offset < other.offset);

export const isCaret = ({ anchor, focus }: TextRange): boolean =>
  anchor.paragraph === focus.paragraph && anchor.offset === focus.offset;

export const ordered = ({ anchor, focus }: TextRange): OrderedRange =>
  isBefore(focus, anchor) ? { start: focus, end: anchor } : { start: anchor, end: focus };

export const caretAt = (place: TextPlace): TextRange => ({ anchor: place, focus: place });

export const wholeText = (lines: readonly SlideTextLine[]): TextRange => ({
  anchor: { paragraph: 0, offset: 0 },
  focus: { paragraph: lines.length - 1, offset: lines.at(-1)?.text.length ?? 0 },
});

/** The nearest place that the text has: undo and other edits may have shortened it, and none lies in an equation. */
export function withinText(lines: readonly SlideTextLine[], place: TextPlace): TextPlace {
  const { paragraph, offset } = place;
  const last = Math.min(paragraph, lines.length - 1);
  const line = lines[last]!;
  const nearest = besideEquation(line, Math.min(offset, line.text.length));
  return last === paragraph && nearest === offset ? plainPlace(place) : { paragraph: last, offset: nearest };
}

/** A caret stands in front of the blank at which its line broke: what is typed behind that goes to the next line. */
export function settled(lines: readonly SlideTextLine[], range: TextRange): TextRange {
  const { paragraph, offset, atLineEnd } = range.focus;
  const isBehindBlank = atLineEnd && /\s/.test(lines[paragraph]!.text[offset - 1] ?? '');
  return isBehindBlank && isCaret(range) ? caretAt({ paragraph, offset: offset - 1 }) : range;
}

/** The selected text; line breaks inside paragraphs become line ends too. */
export function selectedText(lines: readonly SlideTextLine[], range: TextRange): string {
  const { start, end } = ordered(range);
  return lines
    .slice(start.paragraph, end.paragraph + 1)
    .map(({ text }, index, { length }) =>
      text.slice(index === 0 ? start.offset : 0, index === length - 1 ? end.offset : undefined),
    )
    .join('\n')
    .replaceAll('\v', '\n');
}
