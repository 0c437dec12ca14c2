// Takes out whole paragraphs, each with its end.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NodeSelection, OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { replaceWith } from './replace-selection.ts';

/** The last one of a cell or a document stays, without text. */
export const deleteParagraphs: WordCommand = edit =>
  deleteBlocks(edit) ?? { anchor: replaceWith(edit, wholeParagraphs(edit), [{ content: [] }]).caret };

/**
 * Where no other paragraph lies beside them that could take over their end, such as between two content controls,
 * paragraphs go as blocks, with the controls around them: an empty line would be left.
 */
function deleteBlocks(edit: WordEdit): NodeSelection | undefined {
  const { document, range, track } = edit;
  const [from, to] = [range.start.paragraph, range.end.paragraph];
  const isJoined = document.parentOf(from) === document.parentOf(to) && hasNeighbor(document, from, to);
  const found = track || isJoined ? undefined : blocksOf(document, from, to);
  if (!found || !canGo(found.path.at(-1)!, found.blocks)) return undefined;
  const holder = edit.open(found.path);
  for (const block of found.blocks) remove(holder, edit.current(block));
  const next = document.paragraph(to + 1) ?? document.paragraph(from - 1)!;
  return { anchor: { paragraph: edit.current(next.node), offset: 0 } };
}

/** The blocks that hold just these paragraphs, and the path to what they lie in. */
function blocksOf(
  document: WordEditingDocument,
  from: number,
  to: number,
): { readonly path: TreePath; readonly blocks: readonly LosslessNode[] } | undefined {
  const [first, last] = [document.pathOf(from), document.pathOf(to)];
  const outside = [from - 1, to + 1]
    .filter(index => document.paragraph(index))
    .map(index => document.pathOf(index));
  let depth = 0;
  while (first[depth] === last[depth] && outside.some(path => path[depth] === first[depth])) depth++;
  const [begin, end] = [first[depth]!, last[depth]!];
  if (depth === 0 || outside.some(path => path.includes(begin) || path.includes(end))) return undefined;
  const siblings = elements(first[depth - 1]!);
  return {
    path: first.slice(0, depth),
    blocks: siblings.slice(siblings.indexOf(begin), siblings.indexOf(end) + 1),
  };
}

const isText = (node: LosslessNode | undefined): boolean =>
  node !== undefined && /^(?:p|sdt)$/.test(localName(node));

/** A section ends with its paragraph, comments are listed elsewhere, and other marks may have one half outside. */
function areBound(blocks: readonly LosslessNode[]): boolean {
  const open = new Set<string>();
  let fields = 0;
  const isBound = (node: LosslessNode): boolean => {
    const name = localName(node);
    const [, kind, half] = /^(bookmark|perm)(Start|End)$/.exec(name) ?? [];
    const mark = `${kind} ${attribute(node, 'id')}`;
    if (half === 'End') return !open.delete(mark);
    if (half) return !open.add(mark);
    if (name === 'fldChar') {
      const type = attribute(node, 'fldCharType');
      fields += type === 'begin' ? 1 : type === 'end' ? -1 : 0;
      return fields < 0;
    }
    return /(?:Start|End|commentReference|sectPr)$/.test(name) || elements(node).some(isBound);
  };
  return blocks.some(isBound) || open.size > 0 || fields > 0;
}

/** A cell ends with a paragraph, and what lies between two tables keeps them apart. */
function canGo(holder: LosslessNode, blocks: readonly LosslessNode[]): boolean {
  if (!blocks.every(isText) || areBound(blocks)) return false;
  const siblings = elements(holder);
  const before = siblings[siblings.indexOf(blocks[0]!) - 1];
  const behind = siblings[siblings.indexOf(blocks.at(-1)!) + 1];
  return isText(behind) || (isText(before) && !hasLocalName(holder, 'tc'));
}

const isBeside = (document: WordEditingDocument, one: number, other: number): boolean =>
  document.paragraph(other) !== undefined && document.parentOf(one) === document.parentOf(other);

const hasNeighbor = (document: WordEditingDocument, from: number, to: number): boolean =>
  isBeside(document, from, from - 1) || isBeside(document, to, to + 1);

function wholeParagraphs({ document, range }: WordEdit): OrderedSelection {
  const [from, to] = [range.start.paragraph, range.end.paragraph];
  const endOf = (paragraph: number) => ({ paragraph, offset: document.paragraph(paragraph)!.text.length });
  const start = { paragraph: from, offset: 0 };
  if (isBeside(document, to, to + 1)) return { start, end: { paragraph: to + 1, offset: 0 } };
  return { start: isBeside(document, from, from - 1) ? endOf(from - 1) : start, end: endOf(to) };
}
