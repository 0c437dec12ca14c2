// The read paragraphs of the open story by their place: what the editor asks about looks, lists and languages.
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyBlocks } from './all-stories.ts';
import type { WordEditingDocument } from './editing-document.ts';

/** The read paragraph; nothing where pages show none, as for content that was left out. */
export function paragraphModel(document: WordEditingDocument, paragraph: number): WordParagraph | undefined {
  const { model, story, read } = document;
  const id = document.paragraph(paragraph)?.id;
  return id === undefined ? undefined : read.in(storyBlocks(model, story)).get(id);
}
