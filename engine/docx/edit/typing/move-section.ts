// Takes a heading with all that stands below it over the section above or below.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Sections change places with those of their own level, and stay within the one around them. */
export const moveSection =
  (by: 1 | -1): WordCommand =>
  edit => {
    const { document, range } = edit;
    const styles = stylesOf(document.model);
    const { node } = document.paragraph(range.start.paragraph)!;
    const blocks = elements(document.parentOf(range.start.paragraph)).filter(
      each => !hasLocalName(each, 'sectPr'),
    );
    const levelOf = (block: LosslessNode | undefined) =>
      block && hasLocalName(block, 'p') ? paragraphHeadingLevel(styles, block) : 0;
    const level = levelOf(node);
    if (level === 0) throw new UserFacingError(tr('Put the caret into a heading first.'));
    const isHeading = (block: LosslessNode) => levelOf(block) > 0 && levelOf(block) <= level;
    const endOf = (from: number) => {
      const next = blocks.findIndex((block, at) => at > from && isHeading(block));
      return next < 0 ? blocks.length : next;
    };
    const from = blocks.indexOf(node);
    const to = endOf(from);
    const beside = by > 0 ? to : blocks.findLastIndex((block, at) => at < from && isHeading(block));
    if (beside < 0 || levelOf(blocks[beside]) !== level) return undefined;
    const [start, end] = by > 0 ? [from, endOf(beside)] : [beside, to];
    const taken = blocks.slice(start, end);
    if (taken.some(block => first(first(block, 'pPr'), 'sectPr'))) return undefined;
    const middle = (by > 0 ? to : from) - start;
    const holder = edit.holder(range.start.paragraph);
    const at = holder.children.indexOf(taken[0]!);
    const gone = new Set<LosslessNode | string>(taken);
    const rest = holder.children.filter(each => !gone.has(each));
    rest.splice(at, 0, ...taken.slice(middle), ...taken.slice(0, middle));
    holder.children = rest;
    return { anchor: { paragraph: node, offset: range.start.offset } };
  };
