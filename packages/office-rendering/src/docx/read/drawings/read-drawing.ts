// Drawings in a paragraph's runs: pictures, shapes, text boxes, groups, charts and diagrams.
import { child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { ObjectReader } from '#docx/read/paragraphs/inline-content.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';

export interface DrawingReader extends ObjectReader {
  /** What the drawings read so far say about their paragraph. */
  readonly marks: () => Partial<WordParagraph>;
}

export function drawingReader(_state: ReaderState, _context: BlockContext): DrawingReader {
  let inline = false;
  let anchored = false;
  return {
    read(node: XmlNode, text) {
      const holder = child(node, 'inline');
      if (holder) {
        inline = true;
        const extent = child(holder, 'extent');
        text.objectCharacter(numberAttr(extent, 'cx', 0) / 12700, numberAttr(extent, 'cy', 0) / 12700);
      } else anchored = true;
    },
    marks: () => ({
      ...(inline && { hasInlineDrawing: true }),
      ...(anchored && { hasAnchoredDrawing: true }),
    }),
  };
}
