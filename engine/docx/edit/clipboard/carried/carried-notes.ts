// Footnotes and endnotes of pasted text.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { writeNotes } from '#docx/edit/notes/notes-part.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { BODY } from '#docx/model/addresses.ts';
import { carryNamespaces } from './carried-namespaces.ts';
import { carryParts } from './carried-parts.ts';

/**
 * Each reference gets a note of its own, also where the copied text stays in its document. Headers, notes and text boxes
 * have none: there the marks go. Answers the new notes.
 */
export function carryNotes(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  kind: 'footnote' | 'endnote',
  from: { readonly package: OfficePackage; readonly part: string },
): readonly LosslessNode[] {
  // Outside the body no note is added: the reference marks are taken out of the pasted blocks in
  // place, and the answer is empty.
  if (edit.document.story.address !== BODY) {
    dropMarks(blocks, `${kind}Reference`);
    return [];
  }
  const references = blocks.flatMap(block => walk(block, `${kind}Reference`));
  const part = from.package.related(from.part, `${kind}s`);
  const source =
    part !== undefined && from.package.has(part) ? first(storedTree(from.package, part)) : undefined;
  if (references.length === 0 || !source) return [];
  // The source's notes by the ids that the pasted references still carry.
  const stored = new Map(elements(source, kind).map(note => [attribute(note, 'id'), note]));
  const root = writeNotes(edit, kind);
  const ids = elements(mainPartRoot(edit, `${kind}s`) ?? root, kind).map(note =>
    Number(attribute(note, 'id')),
  );
  // New ids go on above the highest one here: with 0, 1 and 4 taken, the first copy gets 5. The 0
  // in the list keeps the first id at 1 where there are no notes or only negative ids.
  let next = Math.max(0, ...ids) + 1;
  carryNamespaces([...stored.values()], source, root, () => root);
  const copies: LosslessNode[] = [];
  for (const reference of references) {
    const note = stored.get(attribute(reference, 'id'));
    // A reference without a note in the source uses up no id.
    if (!note) continue;
    // The copy is cloned for each reference, so two marks that lead to one note end with two
    // notes, and the source's stored tree keeps its ids.
    const copy = withOwnPrefix(cloneTree(note), source, prefixOfRoot(root));
    setAttribute(copy, attributeName(copy, 'id')!, String(next));
    // Note and reference get the same number in one step, because only this id holds the pair
    // together.
    setAttribute(reference, attributeName(reference, 'id')!, String(next));
    copies.push(copy);
    next++;
  }
  // Links inside notes belong to the notes part, not to the text's part. So the ids are looked up
  // in the source's notes part and related anew from this document's own.
  const own = edit.parts.related(edit.document.model.part, `${kind}s`)!;
  carryParts(edit, copies, from.package, part!, own);
  opened(root).children.push(...copies);
  return copies;
}

function dropMarks(parents: readonly LosslessNode[], name: string): void {
  for (const parent of parents)
    for (const each of elements(parent)) {
      if (hasLocalName(each, name)) remove(parent, each);
      else dropMarks([each], name);
    }
}
