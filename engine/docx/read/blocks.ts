// Walks the blocks of a story: paragraphs and tables, through content controls and tracked changes.
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';
import {
  BLOCK_WRAPPERS,
  childAddress,
  controlContent,
  numberedChildren,
  parsedTree,
} from '#docx/model/addresses.ts';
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
  for (const [place, { element, index }] of numberedChildren(parsedTree, container).entries()) {
    const key = keys?.[place] ?? index;
    const read =
      takenBlocks(element, key, context) ?? (yield* readNewBlocks(state, element, address, key, context));
    for (const block of read) blocks.push(block);
  }
  return blocks;
}

/** What surrounds blocks in the body and makes them read differently. */
const aroundOf = ({ revision }: BlockContext) => (revision ? JSON.stringify(revision) : '');

/** The blocks of an element of the body as the last read gave them, when they are still the same. */
export function takenBlocks(
  node: XmlNode,
  key: number,
  context: BlockContext,
): readonly WordBlock[] | undefined {
  return context.body?.kept.taken(key, node, aroundOf(context), relabelled);
}

/** Reads an element's blocks; those of the body are kept for the next read. */
export function readNewBlocks(
  state: ReaderState,
  node: XmlNode,
  container: string,
  key: number,
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const address = childAddress(container, key);
  const read = () => readBlock(state, node, address, context);
  if (!context.body) return read();
  state.beginFields(address);
  return context.body.kept.readAnew(key, node, aroundOf(context), read);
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

const element = (name: string, children: readonly XmlNode[]): XmlNode => ({
  name,
  attributes: {},
  children,
  text: '',
});

/** An equation among blocks as the paragraph that shows it; the same element on every read. */
const bodyMathParagraph = remembered(
  (math: XmlNode): XmlNode => element('p', [math.name === 'oMathPara' ? math : element('oMathPara', [math])]),
);
