// Older pictures, shapes and embedded objects.
import type { XmlNode } from '#core/xml/node.ts';
import type { ParagraphDrawings } from '#docx/read/drawings/read-drawing.ts';
import type { ParagraphText } from '#docx/read/paragraphs/paragraph-text.ts';

/**
 * Reads none of its arguments and returns nothing, so a call leaves drawings and text as they
 * were.
 */
export function readVml(_host: ParagraphDrawings, _pict: XmlNode, _text: ParagraphText): void {}
