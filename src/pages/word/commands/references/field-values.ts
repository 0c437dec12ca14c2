// What fields show of the pages and the file.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { FieldValues } from '#docx/edit/references/results/field-results.ts';
import { lineOf } from '#docx/layout/places/text-places.ts';
import { documentCounts } from '#pages/word/view/word-count.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/** All pages are laid out for it. */
export function fieldValues(view: WordRooms): FieldValues {
  // The condition is never met, so the layout does not stop at some page but goes on to the end.
  // The page count and the places looked up below depend on that, and each call of this function
  // pays for it.
  view.pages.layOutUntil(() => false);
  const { pages } = view.pages;
  const lineAt = (paragraph: number, offset: number, document: WordEditingDocument) => {
    const source = { part: document.story.part, address: document.paragraph(paragraph)!.id };
    return lineOf(pages, { paragraph: source, offset }, view.nearPage);
  };
  const { words, characters } = documentCounts(view.session.document.model);
  return {
    now: new Date(),
    fileName: view.fileName,
    filePath: view.filePath,
    pages: pages.count,
    words,
    characters,
    // A caller that is in the middle of an edit can pass its own document; otherwise the current
    // one is read at the time of the call. Where no line is found there is no page number.
    pageOf: (paragraph, offset = 0, document = view.session.document) => {
      const found = lineAt(paragraph, offset, document);
      return found && pages.pageNumber(found.page);
    },
    sectionPages: (paragraph, offset) => {
      const found = lineAt(paragraph, offset, view.session.document);
      return found && pages.sectionPages(found.page);
    },
  };
}
