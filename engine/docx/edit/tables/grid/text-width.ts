// How wide and high the text at a place is: the room for a new table or picture.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { sectionIndexAt } from '#docx/edit/sections/section-properties.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordSection } from '#docx/model/section.ts';
import { boxWidthOf } from './box-width.ts';
import { gridWidths, sum } from './column-widths.ts';
import { tableAt } from './table-at.ts';

/** What a cell keeps free beside its text, both sides together. */
export const cellMargins = 10.8;

/** In points; within a cell, the cell's. */
export function textWidthAt(document: WordEditingDocument, paragraph: number): number {
  const location = tableAt(document, paragraph);
  if (location) {
    const { start, end } = location.cell;
    return Math.max(1, sum(gridWidths(location.table).slice(start, end)) / 20 - cellMargins);
  }
  return columnWidthAt(document, paragraph);
}

/** The same between the paragraph's indents: the room for what stands in its lines. */
export function lineWidthAt(document: WordEditingDocument, paragraph: number): number {
  const { left, right } = paragraphModel(document, paragraph)?.style ?? { left: 0, right: 0 };
  return Math.max(1, textWidthAt(document, paragraph) - Math.max(0, left) - Math.max(0, right));
}

/** The width of the text column around a paragraph, in points: the page's, or that of the text box. */
export function columnWidthAt(document: WordEditingDocument, paragraph: number): number {
  const box = boxWidthOf(document);
  if (box !== undefined) return box;
  const section = sectionAt(document, paragraph);
  if (!section) return 468;
  const { page, gutter = 0, gutterAtTop, columns } = section;
  const width = page.width - page.left - page.right - (gutterAtTop ? 0 : gutter);
  const isHeader = /^(?:hdr|ftr)/.test(document.story.address);
  if (!columns || columns.count < 2 || isHeader) return Math.max(1, width);
  const narrowest = columns.widths && Math.min(...columns.widths);
  return Math.max(1, narrowest ?? (width - columns.gap * (columns.count - 1)) / columns.count);
}

/** From the upper margin of a paragraph's page to the lower one, in points. */
export function textHeightAt(document: WordEditingDocument, paragraph: number): number {
  const page = sectionAt(document, paragraph)?.page;
  return page ? Math.max(1, page.height - Math.abs(page.top) - Math.abs(page.bottom)) : 648;
}

export function sectionAt(document: WordEditingDocument, paragraph: number): WordSection | undefined {
  const { model, story } = document;
  const sections = model.sections ?? [];
  if (story.address !== BODY || story.part !== model.part) return sections[0];
  return sections[sectionIndexAt(document, paragraph)] ?? sections.at(-1);
}
