// Reads what stands embedded in a document as if it stood in the body.
import type { XmlNode } from '#core/xml/node.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';
import { tr } from '#types/tr.ts';
import { type AltChunkContent, altChunkContent, altChunkTarget } from './chunk-content.ts';
import { paragraphBuilder, wordElement } from './import/paragraph-builder.ts';

/** The blocks of an `altChunk`; a placeholder for one that can't be read. */
export function* readEmbedded(
  state: ReaderState,
  node: XmlNode,
  address: string,
  context: BlockContext,
): Generator<void, readonly WordBlock[]> {
  const { document, story } = state;
  // Only chunks in the document's main story are read. The package is compared as well, because an
  // embedded document may use the same part name. As the story is exchanged below, a chunk within
  // an embedded document ends here and can't lead to endless nesting.
  if (story.storyPart !== document.part || story.pkg !== document.pkg) return [];
  const target = altChunkTarget(document.pkg, document.part, node);
  if (target !== undefined) state.lookUp('part', target);
  const content =
    target === undefined ? undefined : altChunkContent(document.pkg, target, document.styles.root);
  reportContent(state, target, content, address);
  // A missing and an unreadable part both come out as a placeholder, which takes the same way
  // through the block reader as real content.
  const children = content?.kind === 'blocks' ? content.blocks : altChunkPlaceholder(target);
  const embedded = content?.kind === 'blocks' ? content.document : undefined;
  const chunk = wordElement('altChunk', children);
  // A placeholder, or content without a document of its own, is read with the host's story and
  // context.
  if (target === undefined || embedded === undefined) {
    return yield* state.readers.blocks(state, chunk, `${address}/altChunk`, context);
  }
  // Its lists count on from one chunk of the same document to the next, so none of them is taken over by itself.
  state.lookUp('never', target);
  const scope = state.embeddedScope(target, embedded);
  // From here on, what the block reader looks up through `state.story` belongs to the embedded
  // document.
  state.story = { ...scope, storyPart: scope.part, source: `${target}#${scope.part}` };
  try {
    // The host's `body` isn't handed on, and the style bases come from the embedded document's
    // scope.
    const { body: _, ...around } = context;
    const inside = { ...around, bases: scope.styles.bases };
    return yield* state.readers.blocks(state, chunk, `${address}/altChunk`, inside);
  } finally {
    // Runs also when reading throws or the generator is stopped early; otherwise the rest of the
    // host would be read in the embedded story.
    state.story = story;
  }
}

/**
 * Reports at most one message for a chunk, and none when everything in it could be taken over.
 */
function reportContent(
  state: ReaderState,
  target: string | undefined,
  content: AltChunkContent | undefined,
  address: string,
): void {
  const report = (message: string) => state.report('docx.alt-chunk', message, address);
  if (content === undefined) report('Embedded content (altChunk) has no part; a placeholder is shown');
  else if (content.kind === 'unreadable') {
    report(`Embedded content (altChunk) in ${target} cannot be read; a placeholder is shown`);
  } else if (content.dropped.length > 0) {
    // `dropped` holds kinds of content, not single items, so ten lost pictures are named once.
    report(`Embedded document ${target}: its ${content.dropped.join(', ')} are not shown`);
  }
}

function altChunkPlaceholder(target: string | undefined): readonly XmlNode[] {
  const builder = paragraphBuilder();
  // The file name alone: "word/chunk1.mht" shows as "chunk1.mht". A target without a slash is
  // shown whole, as -1 + 1 starts at 0.
  const name = target?.slice(target.lastIndexOf('/') + 1) ?? '';
  builder.add(name ? tr('[Embedded content: {name}]', { name }) : tr('[Embedded content]'), { italic: true });
  builder.end();
  return builder.blocks;
}
