// Reads a part's parsed tree and its lossless tree in one scan, for an editor that opens a document.
import type { SliceOptions } from '#core/bytes/slices.ts';
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { DecodedTokens } from '#core/xml/decoded-tokens.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { finished } from '#core/xml/parse.ts';
import { TreeReader } from '#core/xml/tree-reader.ts';
import type { LosslessNode } from './node.ts';
import { LosslessReader } from './parse.ts';

/** The two trees of one text. */
export interface BothTrees {
  readonly tree: XmlNode;
  readonly lexical: LosslessNode;
}

/**
 * Both trees of a part's bytes, equal to what `parseXml` and `parseLossless` give, in slices that leave the event loop
 * its turns. Fails as they do.
 */
export async function parseXmlWithLexicalAsync(
  bytes: PartBytes,
  options: SliceOptions = {},
): Promise<BothTrees> {
  const source = new DecodedTokens(joinedBytes(bytes));
  const reader = new TreeReader(source.tokens, () => source.isAscii());
  const lexical = new LosslessReader(source.tokens);
  await source.handAll(kind => {
    reader.take(kind);
    lexical.take(kind);
  }, options);
  return { tree: finished(reader), lexical: lexical.tree() };
}
