// Puts whole paragraphs between others; nothing of their neighbors changes.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { listOf } from '#docx/edit/lists/paragraph-list.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import type { InsertedLine } from '#docx/edit/text/replace-range.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import type { WebBlock, WebParagraph } from '#docx/model/web-content.ts';
import { complete, lookOfText, setFace, textStyleBehind } from './looks/look-of-neighbors.ts';
import { setAs } from './looks/set-as.ts';
import { type JoinedList, webBlocks } from './other-programs/paste-web.ts';

/**
 * Puts content that may have tables beside the paragraph where the selection begins. An empty line stands behind a
 * table only where no text does.
 */
export const blocksBeside =
  (content: readonly WebBlock[], side: 'before' | 'after'): WordCommand =>
  edit => {
    if (content.every(block => block.kind === 'paragraph')) return insertParagraphs(content, side)(edit);
    const { paragraph } = edit.range.start;
    const blocks = blocksFor(edit, content, side);
    const holder = edit.holder(paragraph);
    const beside = edit.current(edit.document.paragraph(paragraph)!.node);
    const siblings = elements(holder);
    const at = siblings.indexOf(beside) + (side === 'before' ? 0 : 1);
    const next = siblings[at];
    const isLine = (node: LosslessNode | undefined) => node !== undefined && hasLocalName(node, 'p');
    const line = () => create(`${edit.prefix}:p`);
    // Tables that touch are one.
    const touches = !isLine(blocks[0]) && at > 0 && hasLocalName(siblings[at - 1]!, 'tbl');
    const isFollowed = isLine(blocks.at(-1)) || isLine(next);
    const put = [...(touches ? [line()] : []), ...blocks, ...(isFollowed ? [] : [line()])];
    if (edit.track) for (const block of put) markBlockInserted(edit, block, edit.track);
    holder.children.splice(holder.children.indexOf(beside) + (side === 'before' ? 0 : 1), 0, ...put);
    const end = put.at(-1)!;
    const caret = hasLocalName(end, 'p') ? end : next!;
    return { anchor: { paragraph: caret, offset: 0 } };
  };

/** Behind the paragraph where the selection ends, or before the one where it begins. */
const insertParagraphs =
  (content: readonly WebParagraph[], side: 'before' | 'after'): WordCommand =>
  edit => {
    const lines = blocksFor(edit, content, side).map(
      (paragraph): InsertedLine => ({
        content: elements(paragraph).filter(each => !hasLocalName(each, 'pPr')),
        paragraph,
      }),
    );
    if (lines.length === 0) return undefined;
    if (side === 'before') {
      const { paragraph } = edit.range.start;
      const start = { paragraph, offset: 0 };
      const { paragraphs } = replaceWith(edit, { start, end: start }, [...lines, { content: [] }]);
      return { anchor: { paragraph: paragraphs[0]!, offset: 0 } };
    }
    const { paragraph } = edit.range.end;
    const end = { paragraph, offset: edit.document.paragraph(paragraph)!.text.length };
    const { caret } = replaceWith(edit, { start: end, end }, [{ content: [] }, ...lines], { isBehind: true });
    setAs(edit, caret.paragraph, lines.at(-1)!.paragraph!);
    return { anchor: caret };
  };

/** Text goes on in the style that the text there has. */
function blocksFor(
  edit: WordEdit,
  content: readonly WebBlock[],
  side: 'before' | 'after',
): readonly LosslessNode[] {
  const joined = side === 'after' ? listAbove(edit, content[0]) : undefined;
  const blocks = webBlocks(content, undefined, joined)(edit);
  if (joined) setAsEntries(edit, blocks, content, joined);
  setAsText(edit, blocks, content);
  return blocks;
}

/** Headings look as their styles say. */
function setAsText(edit: WordEdit, blocks: readonly LosslessNode[], content: readonly WebBlock[]): void {
  const { prefix } = edit;
  const at = edit.range.end.paragraph;
  const style = textStyleBehind(edit, at);
  const look = lookOfText(edit, at);
  for (const [index, block] of content.entries()) {
    const made = blocks[index]!;
    if (block.kind === 'paragraph' && block.heading) continue;
    if (look) setFace(edit, made, look.face);
    if (block.kind === 'paragraph' && block.item) continue;
    const setting = block.kind === 'paragraph' ? (look?.setting ?? []) : [];
    if (!style && setting.length === 0) continue;
    for (const paragraph of block.kind === 'table' ? walk(made, 'p') : [made]) {
      const properties = opened(ensure(paragraph, `${prefix}:pPr`));
      if (style) setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
      complete(properties, setting);
    }
  }
}

/** The list that new entries go on with, and the entry whose looks they take. */
interface ListAbove extends JoinedList {
  readonly entry: number;
}

/**
 * New entries belong to the list in whose middle they come to stand, and to the one right above where they go on with its
 * numbers, be it those of a higher level.
 */
function listAbove(edit: WordEdit, block: WebBlock | undefined): ListAbove | undefined {
  const item = block?.kind === 'paragraph' ? block.item : undefined;
  if (!item || item.level > 0) return undefined;
  const { document } = edit;
  const last = edit.range.end.paragraph;
  const counted = item.isOrdered ? entryBefore(document, last, item.start) : last;
  const entry = counted ?? last;
  const above = listOf(document, document.paragraph(entry)!.node);
  const model = paragraphModel(document, entry);
  if (!above || !model || model.style.outlineLevel !== undefined) return undefined;
  if (item.isOrdered === (model.listFormat === 'bullet')) return undefined;
  const next = document.paragraph(last + 1);
  const isWithin = next !== undefined && listOf(document, next.node)?.numId === above.numId;
  return isWithin || counted !== undefined
    ? { list: item.list, numId: above.numId, level: above.level, entry }
    : undefined;
}

/** The last entry with the number before this one: of the level at the place, or else of one that it is part of. */
function entryBefore(document: WordEditingDocument, last: number, number = 1): number | undefined {
  let lowest = Number.POSITIVE_INFINITY;
  for (let at = last; at >= 0 && lowest > 0; at--) {
    const list = listOf(document, document.paragraph(at)!.node);
    if (!list) return undefined;
    if (list.level >= lowest) continue;
    lowest = list.level;
    if ((paragraphModel(document, at)?.listValue ?? 0) + 1 === number) return at;
  }
  return undefined;
}

/** Entries beside each other look alike. */
function setAsEntries(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  content: readonly WebBlock[],
  { list, entry }: ListAbove,
): void {
  const above = first(edit.document.paragraph(entry)!.node, 'pPr');
  for (const [at, block] of content.entries()) {
    if (block.kind !== 'paragraph' || block.item?.list !== list || block.item.level > 0) continue;
    const properties = opened(first(blocks[at]!, 'pPr')!);
    const looks = /^(?:pStyle|numPr|spacing|ind|contextualSpacing|jc|bidi)$/;
    properties.children = elements(properties).filter(each => !looks.test(localName(each)));
    for (const each of above ? elements(above) : [])
      if (looks.test(localName(each))) insertInOrder(properties, cloneTree(each));
  }
}
