// Every story of a document, for what goes through all of its text.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyContent } from '#docx/model/section.ts';
import { type StoryName, storyOf } from './story-name.ts';

/** The body, then headers and footers, notes, and text boxes; stories of embedded documents can't be edited. */
export function storiesOf(model: WordDocumentModel): readonly StoryName[] {
  const margins = (model.sections ?? []).flatMap(({ headers, footers }) => [
    ...Object.values(headers),
    ...Object.values(footers),
  ]);
  const contents = [
    model.blocks,
    ...margins.map(storyContent),
    ...[...model.notes, ...model.textBoxes].map(each => each.blocks ?? each.paragraphs),
  ];
  const stories = new Map<string, StoryName>();
  for (const content of contents) {
    const paragraph = firstParagraph(content);
    const story = paragraph && storyOf(paragraph.source);
    if (story && model.package.has(story.part)) stories.set(`${story.part} ${story.address}`, story);
  }
  return [...stories.values()];
}

function firstParagraph(blocks: readonly WordBlock[]): WordParagraph | undefined {
  for (const block of blocks) {
    if (block.kind === 'paragraph') return block;
    const inside = block.rows.flatMap(row => row.cells).flatMap(cell => cell.blocks ?? cell.paragraphs);
    const found = firstParagraph(inside);
    if (found) return found;
  }
  return undefined;
}
