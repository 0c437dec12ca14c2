// Bookmarks of text that stands elsewhere now: a document can have only one of a name.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, walk, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { isDeletion } from '#docx/compare/accepted-text.ts';
import type { BlockChange } from '#docx/compare/changes.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** Names of bookmarks hold no blanks. */
const APART = ' ';

/** Text that moved is named where it stands now: there can be only one bookmark of a name. */
export const takingNames =
  (changes: readonly BlockChange[], write: WordCommand): WordCommand =>
  edit => {
    const all = flat(changes);
    const came = all.flatMap(each => (each.kind === 'insert' ? [each.block] : []));
    // Paragraphs are matched by node identity below, so deleted blocks must be nodes of the tree
    // that the edited document reads, not copies of them.
    const gone = new Set(all.flatMap(each => (each.kind === 'delete' ? paragraphsIn(each.block) : [])));
    const { paragraphs } = edit.document;
    const left = [...paragraphs.keys()].filter(index => gone.has(paragraphs[index]!.node));
    const names = new Set(
      left.flatMap(index => walkShared(paragraphs[index]!.node, 'bookmarkStart').map(nameOf)),
    );
    // Deleted text keeps its names where it was.
    const starts = () => came.flatMap(startsIn);
    // One that ends between paragraphs stays where it is.
    const ended = new Set(came.flatMap(block => walk(block, 'bookmarkEnd')).map(idOf));
    // A bookmark takes its name along only if deleted text has the same name and the end of the
    // bookmark comes in with the inserted blocks too.
    const moved = starts().filter(mark => names.has(nameOf(mark)) && ended.has(idOf(mark)));
    const taken = new Set(moved.map(nameOf));
    // While write runs, the old name and the new one with a blank behind it are different, so both
    // can stand in the document. The blank goes right afterwards.
    for (const mark of moved) setAttribute(mark, attributeName(mark, 'name')!, nameOf(mark) + APART);
    write(edit);
    // The inserted blocks are searched again, since write may have taken marks out of them. Names
    // that got no blank pass through trimEnd unchanged.
    for (const mark of starts()) setAttribute(mark, attributeName(mark, 'name')!, nameOf(mark).trimEnd());
    if (taken.size === 0) return undefined;
    // By now write may have put other nodes in the place of the deleted blocks, so they are looked
    // up anew.
    const old = all.flatMap(each => (each.kind === 'delete' ? [edit.current(each.block)] : []));
    // The end of a bookmark has an id but no name. The ids of the taken starts are gathered first,
    // so that both halves can be found.
    const ids = new Set(
      old.flatMap(block =>
        walk(block, 'bookmarkStart')
          .filter(mark => taken.has(nameOf(mark)))
          .map(idOf),
      ),
    );
    for (const block of old)
      removeAll(block, each => anyLocalName(each, ['bookmarkStart', 'bookmarkEnd']) && ids.has(idOf(each)));
    return undefined;
  };

const startsIn = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    if (isDeletion(each)) return [];
    return hasLocalName(each, 'bookmarkStart') ? [each] : startsIn(each);
  });

const nameOf = (mark: LosslessNode) => attribute(mark, 'name') ?? '';
const idOf = (mark: LosslessNode) => attribute(mark, 'id');

export const paragraphsIn = (block: LosslessNode): readonly LosslessNode[] =>
  hasLocalName(block, 'p') ? [block] : walkShared(block, 'p');

/**
 * An inside change gives way to what it holds, at whatever depth, so callers meet no such change
 * in the result.
 */
export const flat = (changes: readonly BlockChange[]): readonly BlockChange[] =>
  changes.flatMap(change => (change.kind === 'inside' ? flat(change.changes) : [change]));

export function removeAll(parent: LosslessNode, isMeant: (node: LosslessNode) => boolean): void {
  for (const each of elements(parent))
    if (isMeant(each)) remove(parent, each);
    else removeAll(each, isMeant);
}
