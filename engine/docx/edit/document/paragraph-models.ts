// The read paragraphs of a document by their place: what the editor asks about looks, lists and languages.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyContent } from '#docx/model/section.ts';
import { sourceKey } from '#docx/model/source-ref.ts';
import type { WordEditingDocument } from './editing-document.ts';

const known = new WeakMap<WordDocumentModel, ReadonlyMap<string, WordParagraph>>();

/** The read paragraph; nothing where pages show none, as for content that was left out. */
export function paragraphModel(
  { model, story, paragraphs }: WordEditingDocument,
  paragraph: number,
): WordParagraph | undefined {
  const id = paragraphs[paragraph]?.id;
  if (id === undefined) return undefined;
  let models = known.get(model);
  if (models === undefined) known.set(model, (models = modelsOf(model)));
  return models.get(sourceKey({ part: story.part, address: id }));
}

function modelsOf(model: WordDocumentModel): ReadonlyMap<string, WordParagraph> {
  const models = new Map<string, WordParagraph>();
  const add = (blocks: readonly WordBlock[]) => {
    for (const block of blocks) {
      if (block.kind === 'paragraph') models.set(sourceKey(block.source), block);
      else for (const row of block.rows) for (const cell of row.cells) add(cell.blocks ?? cell.paragraphs);
    }
  };
  add(model.blocks);
  for (const { headers, footers } of model.sections ?? [])
    for (const story of [...Object.values(headers), ...Object.values(footers)]) add(storyContent(story));
  for (const each of [...model.notes, ...model.textBoxes]) add(each.blocks ?? each.paragraphs);
  return models;
}
