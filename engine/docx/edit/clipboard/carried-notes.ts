// Footnotes and endnotes of pasted text.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { writeNotes } from '#docx/edit/notes/notes-part.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { carryNamespaces } from './carried-namespaces.ts';
import { withOwnPrefix } from './own-prefix.ts';

/** Each reference gets a note of its own, also where the copied text stays in its document. */
export function carryNotes(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  kind: 'footnote' | 'endnote',
  source: LosslessNode | undefined,
): void {
  const references = blocks.flatMap(block => walk(block, `${kind}Reference`));
  if (references.length === 0 || !source) return;
  // The lookup goes by the ids of the source, so a reference must be looked up here before its own
  // id is overwritten below.
  const stored = new Map(elements(source, kind).map(note => [attribute(note, 'id'), note]));
  const root = writeNotes(edit, kind);
  const ids = elements(mainPartRoot(edit, `${kind}s`) ?? root, kind).map(note =>
    Number(attribute(note, 'id')),
  );
  // Counts on from the highest id in use: notes 0, 1 and 4 make the first copy 5, and a part
  // without notes starts at 1.
  let next = Math.max(0, ...ids) + 1;
  carryNamespaces([...stored.values()], source, root, () => root);
  for (const reference of references) {
    const note = stored.get(attribute(reference, 'id'));
    if (!note) continue;
    // Cloned for each reference, because two references may name the same stored note and the
    // source tree has to stay as it is.
    const copy = withOwnPrefix(cloneTree(note), source, prefixOfRoot(root));
    setAttribute(copy, attributeName(copy, 'id')!, String(next));
    setAttribute(reference, attributeName(reference, 'id')!, String(next));
    // The copy and its reference have just received the same number; raising it afterwards keeps
    // the next pair apart from this one.
    opened(root).children.push(copy);
    next++;
  }
}
