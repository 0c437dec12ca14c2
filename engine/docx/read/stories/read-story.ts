// Reads a story that stands in a part or element of its own: a header, a footer, a note, a comment.
import { relationshipsPart } from '#core/package/relationships.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { KeptReadings } from '#docx/read/again/kept-readings.ts';
import { allSteps, type BlockContext, type ReaderState, type StoryScope } from '#docx/read/reader-state.ts';

export interface StoryContent {
  readonly paragraphs: readonly WordParagraph[];
  /** Kept where the story holds a table. */
  readonly blocks?: readonly WordBlock[];
}

/** The blocks of a container, read in a story of their own. */
export function readStoryContent(
  state: ReaderState,
  story: StoryScope,
  container: XmlNode,
  address: string,
  context: BlockContext = { bases: story.styles.bases },
): StoryContent {
  const blocks = state.within(story, () =>
    allSteps(state.readers.blocks(state, container, address, context)),
  );
  return storyContentOf(blocks);
}

/** As `readStoryContent`, taken over from the last read where nothing changed. */
export function keptStory(
  state: ReaderState,
  kept: KeptReadings,
  story: StoryScope,
  container: XmlNode,
  address: string,
): Generator<void, StoryContent> {
  return kept.read(`${story.source}/${address}`, container, story.noteLabel ?? '', function* () {
    state.lookUp('part', relationshipsPart(story.storyPart));
    state.beginFields(`${story.source}/${address}`);
    const content = readStoryContent(state, story, container, address);
    yield;
    return content;
  });
}

export function storyContentOf(blocks: readonly WordBlock[]): StoryContent {
  const paragraphs = blocks.filter((block): block is WordParagraph => block.kind === 'paragraph');
  return paragraphs.length < blocks.length ? { paragraphs, blocks } : { paragraphs };
}
