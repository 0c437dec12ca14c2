// Bookmarks over a stretch of text: made by people, or by the references that lead there.
import { attribute } from '#core/lossless/attributes.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import { boxedParagraphs } from '#docx/edit/references/listed/paragraph-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** A name begins with a letter and goes on with letters, digits and low lines, 40 at most. */
export const isBookmarkName = (name: string): boolean => /^\p{L}[\p{L}\p{N}_]{0,39}$/u.test(name);

/** Refuses another one. */
export function checkBookmarkName(name: string): void {
  if (isBookmarkName(name)) return;
  throw new UserFacingError(
    tr('A bookmark’s name begins with a letter and holds only letters, digits and “_”.'),
  );
}

/** Names the selected text, or the caret's place. A bookmark that has the name already moves here. */
export const setBookmark =
  (name: string): WordCommand =>
  edit => {
    checkBookmarkName(name);
    removeBookmark(name)(edit);
    markRange(edit, edit.range, name);
    return undefined;
  };

/** Takes a bookmark away, in either case of its name; its text stays. */
export const removeBookmark = (name: string): WordCommand => removeBookmarks(new Set([name]));

/** The same for several, which costs no more than one. */
export const removeBookmarks =
  (names: ReadonlySet<string>): WordCommand =>
  edit => {
    const { tree } = edit.document;
    const sought = new Set([...names].map(name => name.toLowerCase()));
    const isNamed = (mark: LosslessNode) => sought.has(attribute(mark, 'name')?.toLowerCase() ?? '');
    const ids = new Set(
      walkShared(tree, 'bookmarkStart')
        .filter(isNamed)
        .map(mark => attribute(mark, 'id')),
    );
    if (ids.size === 0) return undefined;
    const isGone = (node: LosslessNode) =>
      (hasLocalName(node, 'bookmarkStart') || hasLocalName(node, 'bookmarkEnd')) &&
      ids.has(attribute(node, 'id'));
    const visit = (node: LosslessNode, path: TreePath) => {
      const marks = ['bookmarkStart', 'bookmarkEnd'].flatMap(kind => walkShared(node, kind));
      if (!marks.some(isGone)) return;
      for (const child of node.children) {
        if (typeof child === 'string') continue;
        if (isGone(child)) remove(edit.open(path), edit.current(child));
        else visit(child, [...path, child]);
      }
    };
    visit(tree, []);
    return undefined;
  };

/** A stretch of a paragraph; `text` is the document with its story open. */
export interface MarkedStretch {
  readonly text: WordEditingDocument;
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
  /** The stretch is in a text box at the paragraph: the number of its own paragraph there. */
  readonly box?: number | undefined;
}

/** The same name where a bookmark that the program made covers just this text already. */
export function referenceBookmark(edit: WordEdit, stretch: MarkedStretch): string {
  const { text, paragraph, start, end, box } = stretch;
  const node = paragraphIn(edit.current(text.paragraph(paragraph)!.node), box);
  const open = new Map<string | undefined, string>();
  for (const item of positioned(flattenInline(node))) {
    const id = attribute(item.node, 'id');
    const name = attribute(item.node, 'name');
    if (hasLocalName(item.node, 'bookmarkStart') && item.start === start && name?.startsWith('_Ref'))
      open.set(id, name);
    const known = hasLocalName(item.node, 'bookmarkEnd') && item.start === end ? open.get(id) : undefined;
    if (known) return known;
  }
  if (edit.document.bodyPath.includes(text.paragraph(paragraph)!.node))
    throw new UserFacingError(tr('A text box can’t refer to the paragraph that holds it.'));
  const taken = new Set(walkShared(edit.document.tree, 'bookmarkStart').map(mark => attribute(mark, 'name')));
  let number = 100000000 + Math.floor(Math.random() * 800000000);
  while (taken.has(`_Ref${number}`)) number++;
  const at = (offset: number) => ({ paragraph, offset });
  markRange(edit, { start: at(start), end: at(end) }, `_Ref${number}`, text, box);
  return `_Ref${number}`;
}

const paragraphIn = (node: LosslessNode, box: number | undefined) =>
  box === undefined ? node : boxedParagraphs(node)[box]!;

/** Names a stretch; `text` is the document that its places count in, which may be the one before the edit. */
export function markRange(
  edit: WordEdit,
  { start, end }: OrderedSelection,
  name: string,
  text = edit.document,
  box?: number,
): void {
  const { prefix } = edit;
  const id = edit.nextId();
  const first = create(`${prefix}:bookmarkStart`, { [`${prefix}:id`]: id, [`${prefix}:name`]: name });
  const last = create(`${prefix}:bookmarkEnd`, { [`${prefix}:id`]: id });
  // The end first: what is put in before it would move it.
  const owner = paragraphIn(edit.own(text.pathOf(end.paragraph)), box);
  putMark(edit, owner, end.offset, last, 'end');
  const isPlace = start.paragraph === end.paragraph && start.offset === end.offset;
  if (isPlace) owner.children.splice(owner.children.indexOf(last), 0, first);
  else putMark(edit, paragraphIn(edit.own(text.pathOf(start.paragraph)), box), start.offset, first, 'start');
}

/** A beginning stands right before its text, an end right behind it. */
function putMark(
  edit: WordEdit,
  owner: LosslessNode,
  offset: number,
  node: LosslessNode,
  side: 'start' | 'end',
): void {
  const items = positioned(splitItems(flattenInline(owner), [offset], edit.prefix, edit.nextId));
  const isBehind = (item: InlineItem & { readonly start: number; readonly end: number }) =>
    item.start >= offset && (side === 'end' ? !item.marker || item.start > offset : item.end > offset);
  const found = items.findIndex(isBehind);
  const at = found >= 0 ? found : side === 'start' ? startAtEnd(items, offset) : items.length;
  const mark: InlineItem = { node, wrappers: [], text: '', marker: true };
  rebuildInline(owner, [...items.slice(0, at), mark, ...items.slice(at)], edit.nextId);
}

/** At a paragraph's end, the beginning comes before the end that stands there. */
function startAtEnd(items: readonly (InlineItem & { readonly start: number })[], offset: number): number {
  const last = items.findLastIndex(item => !item.marker || item.start < offset);
  return last + 1;
}
