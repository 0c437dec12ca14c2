// What one, two or three clicks select, in the text and beside it.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition, WordSelection } from '#docx/edit/document/positions.ts';
import { fieldPromptAt } from '#docx/edit/references/fields/field-ranges.ts';
import { placeholderAt } from '#docx/edit/typing/placeholders.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import { withinField } from '#pages/word/forms/form-stops.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { clickedWord } from './clicked-word.ts';
import { lineEdge } from './line-moves.ts';

export type SelectionUnit = 'character' | 'word' | 'sentence' | 'line' | 'paragraph' | 'story';

const inText: readonly SelectionUnit[] = ['character', 'word', 'paragraph'];
const inMargin: readonly SelectionUnit[] = ['line', 'paragraph', 'story'];

const sentences = new Intl.Segmenter(undefined, { granularity: 'sentence' });

/** Further clicks at the same place count as the third. */
export const unitOf = (clicks: number, isInMargin: boolean): SelectionUnit =>
  (isInMargin ? inMargin : inText)[Math.min(Math.max(clicks, 1), 3) - 1]!;

/** A place in the text, also as the pages name it. */
export interface FoundPlace {
  readonly place: WordPosition;
  readonly position: TextPosition;
}

/** The unit around a place; a control's prompt is always taken whole, and no more than a protected form's field. */
export function unitAround(view: WordEditor, found: FoundPlace, unit: SelectionUnit): WordSelection {
  const { anchor, focus } = wholeUnit(view, found, unit);
  if (unit === 'story') return { anchor, focus };
  const within = (place: WordPosition) => withinField(view.session.document, found.place, place);
  return { anchor: within(anchor), focus: within(focus) };
}

const promptAt = (document: WordEditingDocument, place: WordPosition): WordSelection | undefined =>
  placeholderAt(document, place) ?? fieldPromptAt(document, place);

function wholeUnit(view: WordEditor, found: FoundPlace, unit: SelectionUnit): WordSelection {
  const { place } = found;
  const { document } = view.session;
  const { paragraph, offset } = place;
  const { text } = document.paragraph(paragraph)!;
  const at = (from: number, to: number): WordSelection => ({
    anchor: { paragraph, offset: from },
    focus: to > text.length ? behind(view, paragraph) : { paragraph, offset: to },
  });
  switch (unit) {
    case 'character':
      return promptAt(document, place) ?? at(offset, offset);
    case 'word': {
      // No caret stands within a field, but the click does.
      const { position } = found;
      const isHere = document.indexOf(position.paragraph.address) === paragraph;
      return promptAt(document, place) ?? clickedWord(document, paragraph, isHere ? position.offset : offset);
    }
    case 'sentence': {
      const { index, segment } = sentences.segment(text).containing(Math.min(offset, text.length - 1)) ?? {
        index: 0,
        segment: text,
      };
      return at(index, index + segment.length);
    }
    case 'line':
      return lineAround(view, found) ?? at(0, text.length + 1);
    case 'paragraph':
      return at(0, text.length + 1);
    case 'story':
      return { anchor: { paragraph: 0, offset: 0 }, focus: behind(view, document.paragraphCount - 1) };
  }
}

/** The beginning of the next paragraph, so that this one's end is selected too; a table or cell behind it isn't meant. */
function behind({ session }: WordEditor, paragraph: number): WordPosition {
  const { document } = session;
  const next = paragraph + 1;
  return next < document.paragraphCount && document.parentOf(paragraph) === document.parentOf(next)
    ? { paragraph: next, offset: 0 }
    : { paragraph, offset: document.paragraph(paragraph)!.text.length };
}

function lineAround(view: WordEditor, { place, position }: FoundPlace): WordSelection | undefined {
  const { pages } = view.pages;
  const [start, end] = (['start', 'end'] as const).map(edge =>
    lineEdge(pages, position, edge, view.nearPage),
  );
  if (!start || !end) return undefined;
  const { paragraph } = place;
  const { text } = view.session.document.paragraph(paragraph)!;
  return {
    anchor: { paragraph, offset: start.offset },
    focus: end.offset >= text.length ? behind(view, paragraph) : { paragraph, offset: end.offset },
  };
}
