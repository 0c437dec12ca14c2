// Text that was taken out of a story while changes were tracked. Where it turns up again, it was moved there.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection, WordPosition } from '#docx/edit/document/positions.ts';
import { selectedText } from '#docx/edit/document/selected-text.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { isTrackedAs, markMove } from './mark-move.ts';

export interface TakenText {
  readonly story: StoryName;
  readonly text: string;
  /** Where it stood: the paragraph by its address. */
  readonly paragraph: string;
  readonly offset: number;
}

export function takenText(document: WordEditingDocument, range: OrderedSelection): TakenText {
  const { paragraph, offset } = range.start;
  const text = selectedText(document, { anchor: range.start, focus: range.end });
  return { story: document.story, text, paragraph: document.paragraph(paragraph)!.id, offset };
}

/**
 * Joins the deleted text and the same text that has just been put in before the caret. Nothing happens where the deleted
 * text was changed or restored since, or was moved already.
 */
export const markMovedHere =
  (taken: TakenText): WordCommand =>
  edit => {
    const { document, range, track } = edit;
    if (!track || !sameStory(taken.story, document.story)) return undefined;
    const from = placeOfTaken(document, taken, track);
    const to = from && placeBefore(document, range.end, taken.text, track);
    return to && markMove(from, to)(edit);
  };

/** Where a text of several lines reaches from a place on; nothing where another text stands there. */
function rangeFrom(
  document: WordEditingDocument,
  start: WordPosition,
  text: string,
): OrderedSelection | undefined {
  const lines = text.split('\n');
  const end = {
    paragraph: start.paragraph + lines.length - 1,
    offset: lines.length > 1 ? lines.at(-1)!.length : start.offset + text.length,
  };
  if (end.paragraph >= document.paragraphCount) return undefined;
  return selectedText(document, { anchor: start, focus: end }) === text ? { start, end } : undefined;
}

/** The same words may have been deleted nearby, too: those count that are nearest to the old place. */
function placeOfTaken(
  document: WordEditingDocument,
  { text, paragraph: id, offset }: TakenText,
  track: TrackingStamp,
): OrderedSelection | undefined {
  const paragraph = document.indexOf(id);
  if (paragraph === undefined || text === '') return undefined;
  const own = document.paragraph(paragraph)!.text;
  const [line] = text.split('\n');
  const offsets = [...Array(own.length + 1).keys()].filter(at => own.startsWith(line!, at));
  return offsets
    .toSorted((one, other) => Math.abs(one - offset) - Math.abs(other - offset))
    .map(at => rangeFrom(document, { paragraph, offset: at }, text))
    .find(range => range && isTrackedAs(document, range, 'del', track));
}

/** Blanks around words come and go by where these stand; those that came with them belong to the move. */
function placeBefore(
  document: WordEditingDocument,
  caret: WordPosition,
  text: string,
  track: TrackingStamp,
): OrderedSelection | undefined {
  const words = text.trim();
  const lines = text.includes('\n') ? text.split('\n') : [words];
  const paragraph = caret.paragraph - lines.length + 1;
  const first = document.paragraph(paragraph)?.text;
  if (first === undefined || words === '') return undefined;
  const before = lines.length > 1 ? first : first.slice(0, caret.offset);
  const range = rangeFrom(document, { paragraph, offset: before.lastIndexOf(lines[0]!) }, lines.join('\n'));
  if (!range || lines.length > 1) return range;
  return [1, 0]
    .flatMap(left => [1, 0].map(right => [left, right] as const))
    .map(([left, right]) => ({
      start: { paragraph, offset: range.start.offset - left },
      end: { paragraph, offset: range.end.offset + right },
    }))
    .find(
      ({ start, end }) =>
        start.offset >= 0 &&
        end.offset <= document.paragraph(paragraph)!.text.length &&
        selectedText(document, { anchor: start, focus: end }).trim() === words &&
        isTrackedAs(document, { start, end }, 'ins', track),
    );
}
