// What a PDF of a Word document tells those who have it read aloud.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { cellContent, type WordTable, type WordTableRow } from '#docx/model/table.ts';
import type { PdfFigure, PdfStructure, PdfStructureNode } from '#painting/pdf/tags/structure.ts';

/**
 * Figure nodes by the address of the paragraph that holds them.
 */
type Figures = ReadonlyMap<string, readonly PdfStructureNode[]>;

/** The main text in its order, then the notes. Headers and footers aren't part of it. */
export function pdfStructure({ blocks, notes, images }: WordDocumentModel): PdfStructure {
  // A drawn shape with text in it is read as that text.
  const pictures = images.filter(image => !(image.shape && image.textBoxId));
  // Made once and passed down, so that paragraphs in table cells and notes find their pictures as
  // well.
  const figures = figuresOf(pictures);
  return {
    children: [
      ...nodesOf(blocks, figures),
      ...notes.map(note => ({ type: 'Note', children: nodesOf(note.blocks ?? note.paragraphs, figures) })),
    ],
    figures: Object.fromEntries(pictures.flatMap(descriptionOf)),
  };
}

/**
 * One pair or none, for flatMap: a picture without an object id or without any words gets no
 * entry.
 */
function descriptionOf({ source, description, title }: DrawingImage): [string, PdfFigure][] {
  // An empty description gives way to the title. Longer texts are cut at 16,000 characters.
  const alt = (description || title)?.slice(0, 16_000);
  return source.objectId && alt ? [[source.objectId, { alt }]] : [];
}

/** By the paragraph that holds them. */
function figuresOf(images: readonly DrawingImage[]): Figures {
  const byParagraph = Map.groupBy(images, image => image.anchorParagraph.address);
  // Images of one paragraph that share a source address become a single figure.
  return new Map(
    Array.from(byParagraph, ([paragraph, held]) => [
      paragraph,
      [...new Set(held.map(image => image.source.address))].map(address => ({ type: 'Figure', address })),
    ]),
  );
}

/**
 * Calls itself through tableNode for what stands in cells, so lists and tables within tables are
 * covered.
 */
function nodesOf(blocks: readonly WordBlock[], figures: Figures): PdfStructureNode[] {
  const nodes: PdfStructureNode[] = [];
  // The items of the list that is open now; undefined between lists.
  let items: PdfStructureNode[] | undefined;
  for (const block of blocks) {
    if (block.kind === 'paragraph' && isListItem(block)) {
      // The list's node holds this same array, so items pushed later still land in the node that
      // is already in place.
      if (!items) nodes.push({ type: 'L', children: (items = []) });
      const { address } = block.source;
      const body = { type: 'LBody', children: [paragraphNode(block, figures)] };
      // Label and paragraph have the same address; only the type tells them apart.
      items.push({ type: 'LI', children: [{ type: 'Lbl', address }, body] });
      continue;
    }
    // Any other block ends the list, and a list item after it begins a new one.
    items = undefined;
    nodes.push(block.kind === 'table' ? tableNode(block, figures) : paragraphNode(block, figures));
  }
  return nodes;
}

/**
 * A numbered heading stays a heading, or it would be lost among the list items.
 */
const isListItem = ({ listMarker, style }: WordParagraph) =>
  listMarker !== undefined && style.outlineLevel === undefined;

function paragraphNode({ source, style }: WordParagraph, figures: Figures): PdfStructureNode {
  const { outlineLevel: level } = style;
  const children = figures.get(source.address);
  // Levels count from 0: 0 gives H1, and 5 and all deeper ones give H6.
  return {
    type: level === undefined ? 'P' : `H${Math.min(level, 5) + 1}`,
    address: source.address,
    ...(children && { children }),
  };
}

function tableNode({ rows }: WordTable, figures: Figures): PdfStructureNode {
  // By column rather than by index, since merged cells shift the index: the second cell of one row
  // may stand above the third of another.
  const places = rows.map(cellsByColumn);
  const children = rows.map((row, index) => ({
    type: 'TR',
    children: Array.from(places[index]!).flatMap(([column, cell]) => {
      // Already covered by the row span of the cell above that began the merge.
      if (cell.verticalMerge === 'continue') return [];
      let rowSpan = 1;
      // Counts the rows below whose cell at this same column continues the merge. It stops at
      // another cell, at a missing one, or after the last row.
      if (cell.verticalMerge)
        while (places[index + rowSpan]?.get(column)?.verticalMerge === 'continue') rowSpan++;
      return {
        type: row.header ? 'TH' : 'TD',
        colSpan: Math.min(cell.span, 1000),
        rowSpan,
        children: nodesOf(cellContent(cell), figures),
      };
    }),
  }));
  return { type: 'Table', children };
}

/**
 * Each cell by the grid column where it begins. With gridBefore 1, cells that span 2 and 1 stand
 * at 1 and 3.
 */
function cellsByColumn({ cells, gridBefore = 0 }: WordTableRow) {
  let column = gridBefore;
  return new Map(
    cells.map(cell => {
      // Taken before the column moves on, as the key is where the cell begins.
      const place = [column, cell] as const;
      column += cell.span;
      return place;
    }),
  );
}
