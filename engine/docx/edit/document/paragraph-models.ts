// The read paragraphs of the open story by their place: what the editor asks about looks, lists and languages.
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyBlocks } from './all-stories.ts';
import type { WordEditingDocument } from './editing-document.ts';
import type { WordPosition } from './positions.ts';

/** The read paragraph; nothing where pages show none, as for content that was left out. */
export function paragraphModel(document: WordEditingDocument, paragraph: number): WordParagraph | undefined {
  const { model, story, read } = document;
  const id = document.paragraph(paragraph)?.id;
  return id === undefined ? undefined : read.in(storyBlocks(model, story)).get(id);
}

/** The language of the letter at a place, or that of the whole document. */
export function languageAt(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): string | undefined {
  const run = paragraphModel(document, paragraph)?.runs.find(
    ({ text, source, numberingMarker, numberingMarkerTab }) =>
      !numberingMarker &&
      !numberingMarkerTab &&
      source.offset !== undefined &&
      source.offset + text.length > offset,
  );
  return run?.language ?? document.model.defaultLanguage;
}

/** That of the text which somebody is writing: its last letter is the one before the place. */
export const writtenLanguage = (
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): string | undefined => languageAt(document, { paragraph, offset: Math.max(0, offset - 1) });
