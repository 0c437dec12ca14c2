import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { outsideObjects } from '#docx/edit/text/object-spans.ts';
import { wordAround } from '#pages/shared/editor/words.ts';

/** The word at an offset, with the whole of a field that it belongs to: none is changed in parts. */
export function clickedWord(document: WordEditingDocument, paragraph: number, offset: number): WordSelection {
  const { node, text } = document.paragraph(paragraph)!;
  const { start, end } = wordAround(text, offset);
  return {
    anchor: { paragraph, offset: outsideObjects(node, start, -1) },
    focus: { paragraph, offset: outsideObjects(node, end, 1) },
  };
}
