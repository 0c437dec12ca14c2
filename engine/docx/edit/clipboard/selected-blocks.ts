// A selection as blocks of their own: whole paragraphs and tables, trimmed where the selection begins and ends.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import {
  beginsWithinSection,
  endsPartOfSection,
  firstSectionEnd,
} from '#docx/edit/sections/kept-section-end.ts';
import { copiedCells } from '#docx/edit/tables/commands/copied-cells.ts';
import { selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { dropHalfFields } from '#docx/edit/text/half-fields.ts';
import { flattenInline, type PlacedItem, paragraphText, positioned } from '#docx/edit/text/inline-items.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';

/**
 * The last block is always a paragraph that goes on where it is pasted: an empty one when the selection ends with a
 * paragraph's end.
 */
export function selectedBlocks(document: WordEditingDocument, selection: WordSelection): LosslessNode[] {
  const { start, end } = ordered(selection);
  const { paragraphs, prefix } = document;
  const cells = selectedCells(document, selection);
  if (cells) return [copiedCells(cells, prefix), emptyParagraph(prefix)];
  const [from, to] = [document.pathOf(start.paragraph), document.pathOf(end.paragraph)];
  let shared = 0;
  while (shared < from.length - 1 && from[shared] === to[shared]) shared++;
  // Of a table within which a selection begins and ends, its rows are taken.
  while (/^(?:tbl|tr|sdt)$/.test(localName(from[shared - 1]!))) shared--;
  const holder = from[shared - 1]!;
  // Between paragraphs, only the end of a comment's text may stand; its reference tells the same.
  const siblings = elements(holder).filter(each => !commentMark(each));
  const taken = siblings.slice(siblings.indexOf(from[shared]!), siblings.indexOf(to[shared]!) + 1);
  const insideOf = (control: LosslessNode): readonly LosslessNode[] => {
    const blocks = elements(first(control, 'sdtContent') ?? control).filter(each => !commentMark(each));
    const [begin, end] = [from, to].map(path => blocks.findIndex(each => path.includes(each)));
    return blocks.slice(Math.max(0, begin!), end! < 0 ? undefined : end! + 1);
  };
  // Of a control that is selected in part, only that text is taken.
  const isDivided = (block: LosslessNode): boolean => {
    if (!hasLocalName(block, 'sdt')) return false;
    const inside = walkShared(block, 'p');
    const begins = from.includes(block) && (start.offset > 0 || inside[0] !== from.at(-1));
    const isToEnd = inside.at(-1) === to.at(-1) && end.offset === paragraphs[end.paragraph]!.text.length;
    return begins || (to.includes(block) && !isToEnd);
  };
  const partsOf = (block: LosslessNode): readonly LosslessNode[] =>
    isDivided(block) ? insideOf(block).flatMap(partsOf) : [block];
  const range = { start, end };
  const isPart = endsPartOfSection(document, range) && firstSectionEnd(document, range) === end.paragraph - 1;
  const closing = isPart && document.paragraph(end.paragraph - 1)!.node;
  const trimmed = taken.flatMap(partsOf).map(block => {
    const isFirst = block === paragraphs[start.paragraph]!.node;
    const isLast = block === paragraphs[end.paragraph]!.node;
    // All of the story's last paragraph is taken up to its end, with what has no width there.
    const isWhole =
      isLast && end.paragraph === paragraphs.length - 1 && end.offset === paragraphText(block).length;
    const until = isLast && !(isWhole && !isCaret(selection)) ? end.offset : undefined;
    if (hasLocalName(block, 'p')) {
      const trimmed = trimmedParagraph(block, isFirst ? start.offset : 0, until, prefix);
      return isLast || block === closing ? withoutSection(trimmed) : trimmed;
    }
    return hasLocalName(block, 'tbl') ? selectedRows(block, from, to) : cloneTree(block);
  });
  dropHalfFields(trimmed);
  // Text from within a section began no page there, nor does it where it is pasted.
  const section = trimmed.flatMap(block => walk(block, 'sectPr'))[0];
  if (section && beginsWithinSection(document, range))
    setProperty(section, `${prefix}:type`, { [`${prefix}:val`]: 'continuous' });
  const goesOn = hasLocalName(trimmed.at(-1)!, 'p');
  return goesOn ? trimmed : [...trimmed, emptyParagraph(prefix)];
}

/** A section ends with a paragraph's end, which isn't selected. `paragraph` is a copy. */
export function withoutSection(paragraph: LosslessNode): LosslessNode {
  const properties = first(paragraph, 'pPr');
  for (const section of properties ? elements(properties, 'sectPr') : []) remove(properties!, section);
  return paragraph;
}

function trimmedParagraph(
  paragraph: LosslessNode,
  from: number,
  to: number | undefined,
  prefix: string,
): LosslessNode {
  const copy = cloneTree(paragraph);
  if (from === 0 && to === undefined) return copy;
  const until = to ?? Number.POSITIVE_INFINITY;
  const items = positioned(splitItems(flattenInline(copy), [from, until], prefix)).filter(
    item => item.start >= from && item.end <= until,
  );
  const isInside = (item: PlacedItem) => !(item.marker && item.start === until);
  const begun = new Set(items.filter(isInside).flatMap(({ node }) => rangeOf(node, 'Start') ?? []));
  const isTaken = (item: PlacedItem) => isInside(item) || begun.has(rangeOf(item.node, 'End') ?? '');
  rebuildInline(copy, items.filter(isTaken), () => '0');
  return copy;
}

/** What a mark begins or ends: a bookmark or a comment's text, behind which the comment's reference stands. */
function rangeOf(node: LosslessNode, side: 'Start' | 'End'): string | undefined {
  const comment = commentMark(node);
  if (comment) {
    const isStart = comment.kind === 'commentRangeStart';
    return isStart === (side === 'Start') ? `comment ${comment.id}` : undefined;
  }
  return hasLocalName(node, `bookmark${side}`) ? `bookmark ${attribute(node, 'id')}` : undefined;
}

function selectedRows(
  table: LosslessNode,
  from: readonly LosslessNode[],
  to: readonly LosslessNode[],
): LosslessNode {
  const { children } = table;
  const rowIn = (path: readonly LosslessNode[]) => children.findIndex(each => path.includes(each as never));
  const [begin, end] = [rowIn(from), rowIn(to)];
  const isOutside = (at: number) => (begin >= 0 && at < begin) || (end >= 0 && at > end);
  const isRow = (each: LosslessNode | string) =>
    typeof each !== 'string' && /^(?:tr|sdt)$/.test(localName(each));
  return cloneTree({ ...table, children: children.filter((each, at) => !isRow(each) || !isOutside(at)) });
}
