// Bookmarks and other ranges of pasted text.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';

export interface RangeMark {
  readonly node: LosslessNode;
  readonly parent: LosslessNode;
  readonly isStart: boolean;
  /** The range's kind and id. */
  readonly range: string;
}

const MARK = /^(bookmark|moveFromRange|moveToRange|perm)(Start|End)$/;

/**
 * A range comes along with both of its ends, under an id of its own. A bookmark whose name the document has stays with the
 * text that it was copied from, unless that is deleted: then the text was cut, and is named where it stands now.
 */
export function carryRanges(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const marks = blocks.flatMap(marksIn);
  if (marks.length === 0) return;
  const names = new Set(walk(edit.document.tree, 'bookmarkStart').flatMap(nameOf));
  for (const free of takenFromDeleted(edit, new Set(marks.flatMap(({ node }) => nameOf(node)))))
    names.delete(free);
  const isTaken = ({ node }: RangeMark) => nameOf(node).some(name => names.has(name));
  for (const range of Map.groupBy(marks, mark => mark.range).values()) {
    if (isWhole(range) && !range.some(isTaken)) {
      const id = edit.nextId();
      for (const { node } of range) setAttribute(node, attributeName(node, 'id')!, id);
    } else for (const { node, parent } of range) remove(parent, node);
  }
}

const nameOf = (mark: LosslessNode): readonly string[] =>
  hasLocalName(mark, 'bookmarkStart') ? [attribute(mark, 'name') ?? ''] : [];

/**
 * Takes bookmarks away from paragraphs of which tracked changes have deleted all, and answers their names. One that only
 * begins there names text further on.
 */
function takenFromDeleted(edit: WordEdit, names: ReadonlySet<string>): readonly string[] {
  if (names.size === 0) return [];
  const isMeant = ({ node }: RangeMark) => nameOf(node).some(name => names.has(name));
  return edit.document.paragraphs.flatMap(({ node }, index) => {
    const marks = marksIn(node);
    const meant = marks.filter(isMeant).filter(({ range }) => isWhole(marks.filter(isOf(range))));
    if (meant.length === 0 || !isDeleted(node, edit.document.pathOf(index))) return [];
    const own = marksIn(edit.paragraph(index));
    for (const { range } of meant)
      for (const { node: mark, parent } of own.filter(isOf(range))) remove(parent, mark);
    return meant.flatMap(({ node: mark }) => nameOf(mark));
  });
}

const isOf =
  (range: string) =>
  (mark: RangeMark): boolean =>
    mark.range === range;

const isWhole = (range: readonly RangeMark[]): boolean =>
  range.some(mark => mark.isStart) && range.some(mark => !mark.isStart);

/** Whether somebody deleted a paragraph's text and its end, or its row, while changes were tracked. */
function isDeleted(paragraph: LosslessNode, path: TreePath): boolean {
  const end = first(first(paragraph, 'pPr'), 'rPr');
  const isGone = (node: LosslessNode) => anyLocalName(node, ['del', 'moveFrom']);
  const hasRecord = (holder: LosslessNode | undefined) =>
    holder !== undefined && elements(holder).some(isGone);
  return (
    (hasRecord(end) || path.some(each => hasLocalName(each, 'tr') && hasRecord(first(each, 'trPr')))) &&
    flattenInline(paragraph).every(({ text, wrappers }) => text === '' || wrappers.some(isGone))
  );
}

/** The blocks with the ranges that begin or end between them in their paragraphs: there they can be pasted like text. */
export function withRangesInside(blocks: readonly LosslessNode[]): readonly LosslessNode[] {
  const isMark = (block: LosslessNode) => /^(?:\w+Range|bookmark|perm)(?:Start|End)$/.test(localName(block));
  const texts = blocks.filter(block => !isMark(block));
  for (const [index, mark] of blocks.entries()) {
    if (!isMark(mark)) continue;
    const before = blocks.slice(0, index).findLast(block => !isMark(block));
    const after = blocks.slice(index).find(block => !isMark(block));
    if (before && hasLocalName(before, 'p')) opened(before).children.push(mark);
    else if (after && hasLocalName(after, 'p')) {
      const { children } = opened(after);
      children.splice(first(after, 'pPr') ? 1 : 0, 0, mark);
    }
  }
  return texts;
}

export const marksIn = (parent: LosslessNode): readonly RangeMark[] =>
  elements(parent).flatMap(node => {
    const [, kind, side] = MARK.exec(localName(node)) ?? [];
    const id = kind && attribute(node, 'id');
    return id ? [{ node, parent, isStart: side === 'Start', range: `${kind} ${id}` }] : marksIn(node);
  });
