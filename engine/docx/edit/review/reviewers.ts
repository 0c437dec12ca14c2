// Everybody who has changed a document or said something about it.
import { attribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { hasTrackedMarkup, isRecord } from './tracked-markup.ts';

/** Their names in the order in which they appear, each once. */
export function reviewersOf(model: WordDocumentModel): readonly string[] {
  const names = new Set<string>();
  for (const part of new Set(storiesOf(model).map(story => story.part)))
    addAuthors(storedTree(model.package, part), names);
  for (const { author } of model.comments) names.add(author);
  return [...names].filter(name => name !== '');
}

function addAuthors(node: LosslessNode, names: Set<string>): void {
  if (!hasTrackedMarkup(node)) return;
  if (isRecord(node)) names.add(attribute(node, 'author') ?? '');
  for (const each of node.children) if (typeof each !== 'string') addAuthors(each, names);
}
