// Reads a part's parsed tree and its lossless tree in one scan, for an editor that opens a document.

import { decodedText } from '#core/bytes/decode-text.ts';
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { finished } from '#core/xml/parse.ts';
import { XmlTokens } from '#core/xml/tokens.ts';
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
  const joined = joinedBytes(bytes);
  const text = await decodedText(joined, options);
  const tokens = new XmlTokens(text);
  const reader = new TreeReader(tokens, text.length === joined.length);
  const lexical = new LosslessReader(tokens);
  await inSlices(most => {
    for (let left = most; left > 0; left--) {
      const kind = tokens.next();
      if (!kind) return false;
      reader.take(kind);
      lexical.take(kind);
    }
    return true;
  }, options);
  return { tree: finished(reader), lexical: lexical.tree() };
}
