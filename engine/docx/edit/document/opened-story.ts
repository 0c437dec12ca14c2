// Stories beside the open one, for what looks through all of them.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { WordEditingDocument } from './editing-document.ts';
import { type StoryName, sameStory } from './story-name.ts';

/** A story that may be the open one; the same record until its part changes. */
export function openedStory(document: WordEditingDocument, story: StoryName): WordEditingDocument {
  const { model } = document;
  if (sameStory(story, document.story)) return document;
  return storyIn(storedTree(model.package, story.part), story.address, story, model);
}

const storyIn = rememberedPairs(
  (_part: LosslessNode, _address: string, story: StoryName, model: WordDocumentModel) =>
    new WordEditingDocument(model, story),
);
