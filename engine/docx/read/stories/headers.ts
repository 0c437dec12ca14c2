// Headers and footers.
import { partStory } from '#docx/model/addresses.ts';
import type { WordStory } from '#docx/model/section.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import { readStoryContent } from './read-story.ts';

/** The story in a header or footer part. */
export function readHeader(state: ReaderState, part: string): WordStory {
  const root = state.document.pkg.xml(part);
  const story = { ...state.document, storyPart: part, source: part, pageFields: true };
  const content = readStoryContent(state, story, root, partStory(root.name));
  const last = content.blocks?.at(-1);
  // A table at the end rules out a closing paragraph, because the last of `paragraphs` would then
  // not be what ends the story.
  const end = last?.kind === 'table' ? undefined : content.paragraphs.at(-1);
  // Only a last paragraph without runs is handed on as `storyEnd`; content without `blocks` gets
  // none.
  const isSpacer = content.blocks !== undefined && end !== undefined && end.runs.length === 0;
  return { part, ...content, ...(isSpacer && { storyEnd: end }) };
}
