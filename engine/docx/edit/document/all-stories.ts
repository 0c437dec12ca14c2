// Every story of a document, for what goes through all of its text.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyContent } from '#docx/model/section.ts';
import { type StoryName, sameStory, storyOf } from './story-name.ts';

/** The body, then headers and footers, notes, and text boxes; stories of embedded documents can't be edited. */
export const storiesOf = (model: WordDocumentModel): readonly StoryName[] =>
  storiesIn(model, [model.blocks, ...contentsBeside(model)]);

/** The texts of comments, which no page holds. */
export const commentStories = (model: WordDocumentModel): readonly StoryName[] =>
  storiesIn(
    model,
    model.comments.map(({ paragraphs }) => paragraphs),
  );

function storiesIn(
  { package: source }: WordDocumentModel,
  contents: readonly (readonly WordBlock[])[],
): readonly StoryName[] {
  const stories = new Map<string, StoryName>();
  for (const content of contents) {
    const story = storyIn(content);
    if (story && source.has(story.part)) stories.set(`${story.part} ${story.address}`, story);
  }
  return [...stories.values()];
}

const none: readonly never[] = [];
const contentOf = rememberedPairs(
  (model: WordDocumentModel, _key: string, story: StoryName): readonly WordBlock[] => {
    const isIt = (content: readonly WordBlock[]) => {
      const own = storyIn(content);
      return own !== undefined && sameStory(own, story);
    };
    return contentsBeside(model).find(isIt) ?? none;
  },
);

/** What was read of a story; the same list for the same version of the document. */
export function storyBlocks(model: WordDocumentModel, story: StoryName): readonly WordBlock[] {
  if (story.address === BODY && story.part === model.part) return model.blocks;
  return contentOf(model, `${story.part} ${story.address}`, story);
}

/** Headers, footers, notes and text boxes. */
function contentsBeside({
  sections = [],
  notes,
  textBoxes,
}: WordDocumentModel): readonly (readonly WordBlock[])[] {
  const margins = sections.flatMap(({ headers, footers }) => [
    ...Object.values(headers),
    ...Object.values(footers),
  ]);
  return [
    ...margins.map(storyContent),
    ...[...notes, ...textBoxes].map(each => each.blocks ?? each.paragraphs),
  ];
}

function storyIn(content: readonly WordBlock[]): StoryName | undefined {
  const paragraph = firstParagraph(content);
  return paragraph && storyOf(paragraph.source);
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
