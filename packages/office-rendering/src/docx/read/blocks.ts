// Walks the blocks of a story: paragraphs and tables, through content controls and tracked changes.
import type { XmlNode } from '#core/xml/node.ts';
import { BLOCK_WRAPPERS, childAddress, controlContent, parsedTree } from '#docx/model/addresses.ts';
import type { WordBlock } from '#docx/model/document.ts';
import { relabelled } from './numbering/relabel.ts';
import { revisionOf } from './paragraphs/revisions.ts';
import type { BlockContext, ReaderState } from './reader-state.ts';

/** The blocks among a container's children. */
export function* readBlocks(
  state: ReaderState,
  container: XmlNode,
  address: string,
  context: BlockContext,
): Generator<void, WordBlock[]> {
  const blocks: WordBlock[] = [];
  const keys = context.body?.keys.lists.get(address);
  let place = 0;
  for (const { element, index } of parsedTree.numbered(container)) {
    const own = childAddress(address, keys?.[place++] ?? index);
    for (const block of yield* keptBlock(state, element, own, context)) blocks.push(block);
  }
  return blocks;
}

/** Blocks of the body are kept for the next read, and taken over from the last one. */
export function keptBlock(
  state: ReaderState,
  node: XmlNode,
  address: string,
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const read = () => readBlock(state, node, address, context);
  if (!context.body) return read();
  const around = context.revision ? JSON.stringify(context.revision) : '';
  return context.body.kept.read(address, node, around, read, relabelled);
}

/** The blocks that one element stands for; none for elements that aren't blocks. Yields after each. */
export function* readBlock(
  state: ReaderState,
  node: XmlNode,
  address: string,
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  switch (node.name) {
    case 'p': {
      const paragraph = state.readers.paragraph(state, node, address, context);
      yield;
      return [paragraph];
    }
    case 'tbl':
      return [yield* state.readers.table(state, node, address, context)];
    case 'sdt': {
      const content = node.children.find(each => each.name === 'sdtContent');
      return content ? yield* readBlocks(state, content, controlContent(address), context) : [];
    }
    case 'oMath':
    case 'oMathPara': {
      const paragraph = state.readers.paragraph(state, bodyMathParagraph(node), address, context);
      yield;
      return [paragraph];
    }
    case 'altChunk':
      return yield* state.readers.embedded(state, node, address, context);
  }
  if (!BLOCK_WRAPPERS.has(node.name)) return [];
  const revision = revisionOf(node);
  const inside = revision ? { ...context, revision } : context;
  return yield* readBlocks(state, node, `${address}/${node.name}`, inside);
}

const mathParagraphs = new WeakMap<XmlNode, XmlNode>();
const element = (name: string, children: readonly XmlNode[]): XmlNode => ({
  name,
  attributes: {},
  children,
  text: '',
});

/** An equation among blocks as the paragraph that shows it; the same element on every read. */
export function bodyMathParagraph(math: XmlNode): XmlNode {
  let paragraph = mathParagraphs.get(math);
  if (paragraph === undefined) {
    paragraph = element('p', [math.name === 'oMathPara' ? math : element('oMathPara', [math])]);
    mathParagraphs.set(math, paragraph);
  }
  return paragraph;
}
