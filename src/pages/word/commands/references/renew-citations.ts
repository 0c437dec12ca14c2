// Citations are numbered and told apart over the whole document, so those of its notes change along with its text.
import { sameStory } from '#docx/edit/document/story-name.ts';
import { updateCitations } from '#docx/edit/references/citations/citations.ts';
import { citingStories } from '#docx/edit/references/citations/cited-sources.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/** Runs a command in every story that cites something, as a part of the step that `joins` names. */
export function renewCitations(
  view: WordRooms,
  name: string,
  joins: string,
  command = updateCitations,
): void {
  const { model, story: open } = view.session.document;
  const stories = citingStories(model);
  // The open one keeps its selection.
  if (stories.some(story => sameStory(story, open))) view.editOnce(name, command, { joins });
  const others = stories.filter(story => !sameStory(story, open));
  const edits = others.map(story => ({ story, command }));
  if (edits.length > 0) view.editStories(name, edits, joins);
}
