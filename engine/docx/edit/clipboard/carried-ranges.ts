// Bookmarks and other ranges of pasted text.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

interface RangeMark {
  readonly node: LosslessNode;
  readonly parent: LosslessNode;
  readonly isStart: boolean;
  /** The range's kind and id. */
  readonly range: string;
}

const MARK = /^(bookmark|moveFromRange|moveToRange|perm)(Start|End)$/;

/**
 * A range comes along with both of its ends, under an id of its own. A bookmark whose name the document has stays with the
 * text that it was copied from.
 */
export function carryRanges(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const marks = blocks.flatMap(marksIn);
  if (marks.length === 0) return;
  const names = new Set(walk(edit.document.tree, 'bookmarkStart').map(mark => attribute(mark, 'name')));
  const isTaken = ({ node }: RangeMark) =>
    localName(node) === 'bookmarkStart' && names.has(attribute(node, 'name'));
  for (const range of Map.groupBy(marks, mark => mark.range).values()) {
    const isWhole = range.some(mark => mark.isStart) && range.some(mark => !mark.isStart);
    if (isWhole && !range.some(isTaken)) {
      const id = edit.nextId();
      for (const { node } of range) setAttribute(node, attributeName(node, 'id')!, id);
    } else for (const { node, parent } of range) remove(parent, node);
  }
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

const marksIn = (parent: LosslessNode): readonly RangeMark[] =>
  elements(parent).flatMap(node => {
    const [, kind, side] = MARK.exec(localName(node)) ?? [];
    const id = kind && attribute(node, 'id');
    return id ? [{ node, parent, isStart: side === 'Start', range: `${kind} ${id}` }] : marksIn(node);
  });
