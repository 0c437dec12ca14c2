// Everybody who has changed a document or said something about it.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { hasTrackedMarkup, isRecord } from './tracked-markup.ts';

/** Their names in the order in which they appear, each once. */
export function reviewersOf(model: WordDocumentModel): readonly string[] {
  const parts = new Set(storiesOf(model).map(story => story.part));
  const names = authorsIn(model.package, [...parts]);
  return [...new Set([...names, ...model.comments.map(({ author }) => author)])].filter(name => name !== '');
}

/** Who made the tracked changes in these parts, and who wrote the comments where one of them is theirs. */
export function authorsIn(pkg: OfficePackage, parts: readonly string[]): ReadonlySet<string> {
  const names = new Set<string>();
  for (const part of parts) {
    const tree = storedTree(pkg, part);
    addAuthors(tree, names);
    for (const comment of elements(first(tree)!, 'comment')) names.add(attribute(comment, 'author') ?? '');
  }
  return names;
}

function addAuthors(node: LosslessNode, names: Set<string>): void {
  if (!hasTrackedMarkup(node)) return;
  if (isRecord(node)) names.add(attribute(node, 'author') ?? '');
  for (const each of node.children) if (typeof each !== 'string') addAuthors(each, names);
}
