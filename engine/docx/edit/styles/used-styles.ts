// Which styles a document's text has.
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';

const stories = /\/(header|footer|footnotes|endnotes|comments)$/;
const named = /\/(header|footer|footnotes|endnotes|comments|numbering)$/;

const partsOf = ({ model, package: source }: WordEditingDocument, kinds: RegExp): readonly string[] => [
  model.part,
  ...source
    .relationships(model.part)
    .filter(({ type, external, target }) => !external && kinds.test(type) && source.has(target))
    .map(({ target }) => target),
];

/** The parts whose text or lists name styles. */
export const partsWithStyles = (document: WordEditingDocument): readonly string[] => partsOf(document, named);

/** The ids of the paragraph and character styles of all its stories. Text that no edit touched is walked once. */
export function usedStyles(document: WordEditingDocument): ReadonlySet<string> {
  const { package: source, story, tree } = document;
  const trees = partsOf(document, stories).map(part =>
    part === story.part ? tree : storedTree(source, part),
  );
  return new Set(trees.flatMap(stylesIn));
}

const stylesIn = (tree: LosslessNode): readonly string[] =>
  ['pStyle', 'rStyle'].flatMap(name => walkShared(tree, name).flatMap(each => attribute(each, 'val') ?? []));
