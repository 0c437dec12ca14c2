// The stored sections of the body: each ends with the element that holds its page, headers and columns.
import { attributeEntries, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { BODY } from '#docx/model/addresses.ts';

/** The way from the main part's root to each section's properties, in the order of the sections. */
export function sectionPaths(tree: LosslessNode): readonly TreePath[] {
  const root = first(tree)!;
  const body = first(root, 'body');
  if (!body) return [];
  return elements(body).flatMap(block => {
    if (hasLocalName(block, 'sectPr')) return [[root, body, block]];
    return sectionsIn(block).map(path => [root, body, ...path]);
  });
}

function sectionsIn(block: LosslessNode): TreePath[] {
  if (hasLocalName(block, 'p')) {
    const properties = first(block, 'pPr');
    const section = first(properties, 'sectPr');
    return section ? [[block, properties!, section]] : [];
  }
  if (hasLocalName(block, 'tbl')) return [];
  return elements(block).flatMap(each => sectionsIn(each).map(path => [block, ...path]));
}

export const sectionCount = ({ model }: WordEditingDocument): number =>
  Math.max(1, sectionPaths(storedTree(model.package, model.part)).length);

/** The indexes of the sections that a selection of the body touches; all sections for another open story. */
export function selectedSections({ document, range }: WordEdit): readonly number[] {
  if (document.story.address !== BODY)
    return Array.from({ length: sectionCount(document) }, (_, index) => index);
  const from = sectionIndexAt(document, range.start.paragraph);
  const to = sectionIndexAt(document, range.end.paragraph);
  return Array.from({ length: to - from + 1 }, (_, index) => from + index);
}

/** The index of the section that holds a paragraph of the body. */
export function sectionIndexAt(document: WordEditingDocument, paragraph: number): number {
  const blocks = document.body.children;
  const at = blocks.indexOf(document.blockOf(paragraph));
  const ends = sectionPaths(storedTree(document.package, document.model.part)).map(path => path[2]!);
  const found = ends.findIndex(end => blocks.indexOf(end) >= at);
  return found < 0 ? Math.max(ends.length - 1, 0) : found;
}

/** A section's properties, to be written. The last section of a body without any gets them now. */
export function writeSection(edit: WordEdit, index: number): LosslessNode {
  const { document, prefix } = edit;
  const { part } = document.model;
  const isOpen = document.story.part === part;
  const tree = isOpen ? document.tree : edit.parts.write(part);
  const path = sectionPaths(tree)[index];
  if (path) return opened(isOpen ? edit.own(path) : path.at(-1)!);
  const root = first(tree)!;
  const bodyPath = [root, first(root, 'body')!];
  const body = isOpen ? edit.open(bodyPath) : bodyPath[1]!;
  const existing = elements(body, 'sectPr')[0];
  if (existing) return existing;
  const made = opened(create(`${prefix}:sectPr`));
  body.children.push(made);
  return made;
}

/** Whether a paragraph is the last one of its section. */
export const endsSection = (block: LosslessNode): boolean =>
  first(first(block, 'pPr'), 'sectPr') !== undefined;

/** Has the section's pages count from 1, unless it says itself where they begin. */
export function numberFromOne(section: LosslessNode, prefix: string): void {
  const numbers = ensure(section, `${prefix}:pgNumType`);
  if (!attributeName(numbers, 'start')) setAttribute(numbers, `${prefix}:start`, '1');
}

/** A section's properties as they are stored; nothing for one that has none. */
export const storedSection = (tree: LosslessNode, index: number): LosslessNode | undefined =>
  sectionPaths(tree)[index]?.at(-1);

/** A copy of a section's properties that may stand beside it. */
export const copiedSection = (section: LosslessNode): LosslessNode => cloneTree(section);

/** Has a section go on with the headers, footers and page numbers of the one before it, which is its copy. */
export function goOnAsBefore(section: LosslessNode): void {
  for (const name of ['headerReference', 'footerReference'])
    for (const reference of elements(section, name)) remove(section, reference);
  const numbers = first(section, 'pgNumType');
  if (!numbers) return;
  const start = attributeName(numbers, 'start');
  const kept = attributeEntries(numbers).filter(([name]) => name !== start);
  setProperty(section, numbers.name, kept.length > 0 ? Object.fromEntries(kept) : null);
}
