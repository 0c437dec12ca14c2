// What a document needs of fonts before it shows: the families of its beginning, and the letters of all its texts.
import type { WordDocumentModel } from '#docx/model/document.ts';
import { allParagraphs } from '#docx/read/fields/style-references.ts';

/** A page of dense text; more than that isn't seen at first. */
const firstCharacters = 4000;

export function firstFamilies({ blocks, defaultFont }: WordDocumentModel): readonly string[] {
  const families = new Set([defaultFont.family]);
  let characters = 0;
  // Paragraphs of the first blocks alone: a long document has too many to look at.
  for (const { runs } of allParagraphs(blocks.slice(0, 60))) {
    for (const { font, text } of runs) {
      families.add(font.family);
      characters += text.length;
    }
    if (characters > firstCharacters) break;
  }
  return [...families];
}

export function* texts({ blocks }: WordDocumentModel): Generator<string> {
  for (const { runs } of allParagraphs(blocks)) for (const { text } of runs) yield text;
}
