// Tables of contents that an edit put into a Word document get their entries once all headings are there.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { type ContentsTable, contentsTables } from '#docx/edit/references/contents/find-contents.ts';
import type { PageOf } from '#docx/edit/references/contents/marked-entries.ts';
import { refreshPages } from '#docx/edit/references/contents/refresh-pages.ts';
import { updateContents } from '#docx/edit/references/contents/update-contents.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { lineOf } from '#docx/layout/places/text-places.ts';
import { readyHyphenation } from '#docx/layout/text/hyphenation.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { updateReferences } from './current-references.ts';
import type { FinishedFile } from './finished-deck.ts';
import { fitGrids } from './fitted-grids.ts';

export interface FinishedDocument extends FinishedFile {
  readonly document: WordEditingDocument;
  /** Tables have grown or shrunk, and moved the text behind them. */
  readonly isMoved: boolean;
}

/**
 * The file with entries and page numbers in each such table that has none. `before` is the file as it was, if there was one:
 * references and tables whose targets have changed since, or since an earlier state, say so.
 */
export async function finishedDocument(
  file: Uint8Array,
  before?: Uint8Array,
  since = before,
): Promise<FinishedDocument> {
  const model = parseDocx(file);
  const session = new WordEditorSession(model, { history: { steps: 1 } });
  const { document: given } = session;
  if (emptyTable(given) || before) await readyHyphenation(model);
  // Each update moves the tables behind it, and none stays empty.
  for (let table = emptyTable(given); table; ) {
    const on = caretAt(table.first, 0);
    session.run('', updateContents(pageOf(session)), { on });
    // The table itself has moved the text behind it.
    session.run('', refreshPages(pageOf(session)), { on });
    const next = emptyTable(session.document);
    table = next && next.first > table.first ? next : undefined;
  }
  fitGrids(session, before);
  const notes = since ? updateReferences(session, since, laidOutWhenAsked) : [];
  const { document } = session;
  if (document === given) return { bytes: file, document, notes, isMoved: false };
  const bytes = packageForSave(document.package, document.model.part, model.package).toBytesView();
  return { bytes, document, notes, isMoved: document.paragraphs.length !== given.paragraphs.length };
}

function laidOutWhenAsked(session: WordEditorSession): PageOf {
  let pages: PageOf | undefined;
  return (...place) => {
    pages ??= pageOf(session);
    return pages(...place);
  };
}

const emptyTable = (document: WordEditingDocument): ContentsTable | undefined =>
  contentsTables(document).find(({ first, last }) =>
    document.paragraphs.slice(first, last + 1).every(({ node }) => paragraphText(node).trim() === ''),
  );

function pageOf({ document }: WordEditorSession): PageOf {
  const pages = new WordPages(document.model, nodeMeasurer());
  pages.layOut();
  return (paragraph, offset = 0, text = document) => {
    const source = { part: text.story.part, address: text.paragraph(paragraph)!.id };
    const found = lineOf(pages, { paragraph: source, offset });
    return found && pages.pageNumber(found.page);
  };
}
