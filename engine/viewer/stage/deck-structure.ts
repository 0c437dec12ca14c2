// What a PDF of slides tells those who have it read aloud: the titles, paragraphs, lists, tables and pictures of each.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { mostUsedLanguage } from '#painting/pdf/document-info.ts';
import type { PdfFigure, PdfStructure, PdfStructureNode } from '#painting/pdf/tags/structure.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { SlideTable } from '#pptx/deck-model/table.ts';
import { paragraphAddress, textAddress } from '#text/model/text-addresses.ts';
import { cellAddress, isTitle, sourceOf } from '#viewer/context/deck-places.ts';

/** Slides in their order, shapes as they lie above one another. What comes from layouts isn't part of it. */
export function deckStructure({ slides }: DeckModel): PdfStructure {
  // The keys of figures are the same addresses that the Figure nodes carry; that is how a
  // description finds its node.
  return {
    children: slides.map(slide => ({
      type: 'Sect',
      children: slide.shapes.flatMap(shape => nodesOf(shape, addressOf(slide, shape))),
    })),
    figures: Object.fromEntries(slides.flatMap(slide => slide.shapes.flatMap(each => figureOf(slide, each)))),
  };
}

const addressOf = ({ partPath }: Slide, shape: SlideShape): string => sourceOf(partPath, shape).address!;

const longestAlt = 16_000;

/**
 * An empty description gives way to the title. The limit counts characters as slice does.
 */
const descriptionOf = ({ descr, title }: SlideShape) => (descr || title)?.slice(0, longestAlt);

/**
 * Gives one entry or none, so that flatMap can join them. Decorative is asked first: such a shape
 * loses its description even if it has one.
 */
function figureOf(slide: Slide, shape: SlideShape): [string, PdfFigure][] {
  const alt = descriptionOf(shape);
  if (shape.decorative) return [[addressOf(slide, shape), { decorative: true }]];
  return alt ? [[addressOf(slide, shape), { alt }]] : [];
}

/**
 * These count as figures without any description; other shapes need one.
 */
const pictured: ReadonlySet<SlideShape['shapeType']> = new Set([
  'PICTURE',
  'CHART',
  'EMBEDDED_OLE_OBJECT',
  'GRAPHIC_FRAME',
]);

/**
 * The order decides: a table wins over text, and text over a figure. A picture that holds text is
 * therefore read as its text.
 */
function nodesOf(shape: SlideShape, address: string): PdfStructureNode[] {
  const { tableData, textLines = [], textContent, shapeType } = shape;
  if (tableData) return [tableNode(tableData, address)];
  if (textContent.trim() !== '') {
    // The heading takes the address of the whole shape and has no children, so a title of two
    // paragraphs is still one heading.
    if (isTitle(shape)) return [{ type: 'H1', address }];
    return [{ type: 'Div', address, children: paragraphNodes(textLines, address) }];
  }
  // A group never becomes a figure, not even a described one.
  const isFigure = pictured.has(shapeType) || (shapeType !== 'GROUP' && descriptionOf(shape) !== undefined);
  return isFigure ? [{ type: 'Figure', address }] : [];
}

const isListItem = ({ bulletChar, bulletNumberText, bulletImageData }: SlideTextLine): boolean =>
  Boolean(bulletChar || bulletNumberText || bulletImageData);

/** Items that follow one another are one list. */
function paragraphNodes(lines: readonly SlideTextLine[], body: string): PdfStructureNode[] {
  const nodes: PdfStructureNode[] = [];
  // The list that is still open; undefined when the next item has to start a new one.
  let items: PdfStructureNode[] | undefined;
  for (const [index, line] of lines.entries()) {
    // Blank lines are skipped but keep their index, so the addresses after them still match the
    // lines of the body. They don't close a list either: item, blank, item gives one list of two.
    if (line.text.trim() === '') continue;
    const address = paragraphAddress(body, index);
    // The words get an address of their own below the paragraph's, because in a list item the
    // label takes the paragraph's address.
    const paragraph = { type: 'P', address: textAddress(address) };
    if (!isListItem(line)) {
      items = undefined;
      nodes.push(paragraph);
      continue;
    }
    // The array in the node and the one kept in items are the same, so items pushed later land in
    // the list that is already in nodes.
    if (!items) nodes.push({ type: 'L', children: (items = []) });
    const label = { type: 'Lbl', address };
    items.push({ type: 'LI', children: [label, { type: 'LBody', children: [paragraph] }] });
  }
  return nodes;
}

const tableNode = ({ rowData, firstRow }: SlideTable, table: string): PdfStructureNode => ({
  type: 'Table',
  children: rowData.map(({ cells }, row) => ({
    type: 'TR',
    children: cells.flatMap(({ isMerged, colspan, rowspan }, column) => {
      // Merged cells yield nothing but still count as columns. After a cell at column 0 that spans
      // two, the next one shown has the address of column 2.
      const type = firstRow && row === 0 ? 'TH' : 'TD';
      const address = cellAddress(table, row, column);
      return isMerged ? [] : [{ type, address, colSpan: colspan, rowSpan: rowspan }];
    }),
  })),
});

/** The language in which most of the deck is written. */
export const deckLanguage = ({ slides }: DeckModel): string | undefined =>
  mostUsedLanguage(
    slides.flatMap(({ shapes }) =>
      shapes.flatMap(({ textLines = [] }) =>
        textLines.flatMap(({ runs }) => runs.map(({ text, lang: language }) => ({ text, language }))),
      ),
    ),
  );
