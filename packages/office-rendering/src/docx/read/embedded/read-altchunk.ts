// Documents, pages and texts that stand embedded in a document.
import type { XmlNode } from '#core/xml/node.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';

export function* readEmbedded(
  _state: ReaderState,
  _node: XmlNode,
  _address: string,
  _context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  yield;
  return [];
}
