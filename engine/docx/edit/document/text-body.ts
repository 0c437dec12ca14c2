// The text itself, for what is asked about it in a note, a header or a text box.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { WordEditingDocument } from './editing-document.ts';

const bodyOf = remembered((model: WordDocumentModel): WordEditingDocument => new WordEditingDocument(model));

/** The document with its text open: the same one where it is that already. */
export function textBody(document: WordEditingDocument): WordEditingDocument {
  const { model, story } = document;
  if (story.address === BODY && story.part === model.part) return document;
  return bodyOf(model);
}

/** The paragraph of the text in which the mark of an open note stands; nothing for other stories. */
export function noteParagraph(document: WordEditingDocument): number | undefined {
  const [, kind, id] = /^(footnote|endnote)\/(.*)$/.exec(document.story.address) ?? [];
  if (!kind) return undefined;
  const found = textBody(document).paragraphs.findIndex(({ node }) =>
    walkShared(node, `${kind}Reference`).some(mark => attribute(mark, 'id') === id),
  );
  return found < 0 ? undefined : found;
}
