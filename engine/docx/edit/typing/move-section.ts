// Takes a heading with all that stands below it over the section above or below.
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, textContent, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { withoutSection } from '#docx/edit/clipboard/selected-blocks.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';
import { putSection } from '#docx/edit/sections/breaks.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Sections change places with those of their own level, and stay within the one around them. */
export const moveSection =
  (by: 1 | -1): WordCommand =>
  edit => {
    const { document, range } = edit;
    const styles = stylesOf(document.model);
    const { node } = document.paragraph(range.start.paragraph)!;
    // The body's own sectPr stands behind the text and is no block, so the last chapter can't
    // carry it off.
    const blocks = elements(document.parentOf(range.start.paragraph)).filter(
      each => !hasLocalName(each, 'sectPr'),
    );
    // Tables and a missing block count as level 0, so `beside` may equal `blocks.length` below and
    // simply fail the comparison of levels.
    const levelOf = (block: LosslessNode | undefined) =>
      block && hasLocalName(block, 'p') ? paragraphHeadingLevel(styles, block) : 0;
    const level = levelOf(node);
    if (level === 0) throw new UserFacingError(tr('Put the caret into a heading first.'));
    const isHeading = (block: LosslessNode) => levelOf(block) > 0 && levelOf(block) <= level;
    const endOf = (from: number) => {
      const next = blocks.findIndex((block, at) => at > from && isHeading(block));
      return next < 0 ? endOfLast(blocks, from) : next;
    };
    const from = blocks.indexOf(node);
    const to = endOf(from);
    // Downwards the neighbour begins where this section ends; upwards it is the nearest heading of
    // this level or a higher one. If that is a higher one, the section is already the first within
    // it and nothing moves. With the caret in block 2 of six, headings at 0, 2 and 4, and `by` -1:
    // `to` is 4, `beside` 0, and the blocks 0–1 and 2–3 change places.
    const beside = by > 0 ? to : blocks.findLastIndex((block, at) => at < from && isHeading(block));
    if (beside < 0 || levelOf(blocks[beside]) !== level) return undefined;
    const [start, end] = by > 0 ? [from, endOf(beside)] : [beside, to];
    const middle = by > 0 ? to : from;
    const [upper, lower] = [blocks.slice(start, middle), blocks.slice(middle, end)];
    const holder = edit.holder(range.start.paragraph);
    // This comes before the blocks are collected, since it edits paragraphs: `edit.current` then
    // finds them with their new pages.
    if ([...upper, ...lower].some(endsSection)) exchangePages(edit, holder, upper, lower);
    const taken = [...lower, ...upper].map(each => edit.current(each));
    // Nothing that is taken out stands before the first upper block, so this index still holds in
    // `rest`.
    const at = holder.children.indexOf(edit.current(upper[0]!));
    const gone = new Set<LosslessNode | string>(taken);
    const rest = holder.children.filter(each => !gone.has(each));
    rest.splice(at, 0, ...taken);
    holder.children = rest;
    edit.moved.push(...blocks.slice(from, to).map(each => edit.current(each)));
    return { anchor: { paragraph: edit.current(node), offset: range.start.offset } };
  };

/** An index or another list on pages of its own behind the last chapter isn't part of that. */
function endOfLast(blocks: readonly LosslessNode[], from: number): number {
  // Without a list this is -1, no block lies before it, and the section runs to the end of the
  // blocks. With headings' last section at 4, a section break at 5 and an index at 7, the result
  // is 6.
  const list = blocks.findIndex((block, at) => at > from && holdsList(block));
  const end = blocks.findLastIndex((block, at) => at >= from && at < list && endsSection(block));
  return end < 0 ? blocks.length : end + 1;
}

const holdsList = (block: LosslessNode): boolean =>
  walkShared(block, 'instrText').some(code =>
    /^\s*(?:INDEX|TOA|TOC|BIBLIOGRAPHY)\b/i.test(textContent(code)),
  );

/**
 * Each takes its own pages along where both end with them. Those of the last section stand behind the text, and change
 * places with the others.
 */
function exchangePages(
  edit: WordEdit,
  holder: LosslessNode,
  upper: readonly LosslessNode[],
  lower: readonly LosslessNode[],
): void {
  const [end, last] = [upper.at(-1)!, lower.at(-1)!];
  // The properties lie within the last paragraphs, so they travel with the blocks.
  if (endsSection(end) && endsSection(last)) return;
  const behind = elements(holder, 'sectPr')[0];
  // The body's sectPr is the last element, so the last block of text is the one before it.
  const isLast = elements(holder).at(-2) === last;
  // Any other mix is refused here, before this function has changed anything.
  if (!behind || !isLast || !endsSection(end) || !hasLocalName(last, 'p'))
    throw new UserFacingError(tr('These sections share pages. Cut the text and paste it at its new place.'));
  const own = (block: LosslessNode) =>
    edit.paragraph(edit.document.paragraphs.findIndex(each => each.node === block));
  const pages = first(first(end, 'pPr'), 'sectPr')!;
  withoutSection(own(end));
  // The lower section moves up and needs a break of its own, so it gets a copy of the pages from
  // behind the text; the upper one becomes last, and its pages go there. If the upper ends with
  // 6000 and 7000 stands behind, the lower now ends with 7000 and 6000 stands behind.
  putSection(ensure(own(last), `${edit.prefix}:pPr`), cloneTree(behind));
  holder.children[holder.children.indexOf(behind)] = cloneTree(pages);
}
