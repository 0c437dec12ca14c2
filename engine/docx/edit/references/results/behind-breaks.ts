// Headings that begin with a page break: they are read on the page behind it.
import { first } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';

/** The place behind the page and column breaks that stand at `offset`; the same place where no text follows them. */
export function behindBreaks(document: WordEditingDocument, paragraph: number, offset = 0): number {
  let place = offset;
  for (const item of positioned(flattenInline(document.paragraph(paragraph)!.node))) {
    if (item.end <= place) continue;
    if (item.start < place || !isBreak(item)) return place;
    place = item.end;
  }
  return offset;
}

/** Line breaks are part of the text around them. */
const isBreak = ({ atomic, node }: InlineItem): boolean => atomic === true && first(node, 'br') !== undefined;
