// What the person looks at in a Word document.

import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { ordered } from '#docx/edit/document/positions.ts';
import { selectedText } from '#docx/edit/document/selected-text.ts';
import { within } from '#docx/edit/session/run-command.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { TextPlace } from '#shared/documents/document-place.ts';

/** Paragraphs count in the text itself, also while a header or note is open. */
export function textPlace({ session, stories, pages }: WordRooms): TextPlace {
  const document = stories.isBody ? session.document : new WordEditingDocument(session.document.model);
  const bodySelection = within(document, session.bodySelection);
  const { start, end } = ordered(bodySelection);
  return {
    kind: 'docx',
    page: pages.pageInView + 1,
    pageCount: pages.pages.count,
    paragraph: bodySelection.focus.paragraph,
    selection: { first: start.paragraph, last: end.paragraph },
    selectedText: selectedText(document, bodySelection).slice(0, 2000),
  };
}
