// Which styles a document's text has.
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';

const stories = /\/(header|footer|footnotes|endnotes|comments)$/;

/** The ids of the paragraph and character styles of all its stories. Text that no edit touched is walked once. */
export function usedStyles({
  model,
  package: source,
  story,
  tree,
}: WordEditingDocument): ReadonlySet<string> {
  const others = source
    .relationships(model.part)
    .filter(({ type, external, target }) => !external && stories.test(type) && source.has(target))
    .map(({ target }) => target);
  const trees = [model.part, ...others].map(part => (part === story.part ? tree : storedTree(source, part)));
  return new Set(trees.flatMap(stylesIn));
}

const stylesIn = (tree: LosslessNode): readonly string[] =>
  ['pStyle', 'rStyle'].flatMap(name => walkShared(tree, name).flatMap(each => attribute(each, 'val') ?? []));
