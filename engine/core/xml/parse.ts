// Reads the XML of a part into its read-only tree.
import type { SliceOptions } from '#core/bytes/slices.ts';
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { DecodedTokens } from './decoded-tokens.ts';
import { MalformedXmlError } from './errors.ts';
import type { XmlNode } from './node.ts';
import { XmlTokens } from './tokens.ts';
import { TreeReader } from './tree-reader.ts';

const malformations = new WeakMap<XmlNode, string>();
const decoder = new TextDecoder();

/**
 * The tree of a part's bytes: its document element. Fails with `MalformedXmlError` on what can't be read. A stray
 * ampersand and the like are read all the same, and `strictPart` tells them.
 */
export function parseXml(bytes: PartBytes): XmlNode {
  const joined = joinedBytes(bytes);
  const text = decoder.decode(joined);
  const reader = new TreeReader(new XmlTokens(text), () => text.length === joined.length);
  reader.read();
  return finished(reader);
}

/** As `parseXml`, in slices that leave the event loop its turns. */
export async function parseXmlAsync(bytes: PartBytes, options: SliceOptions = {}): Promise<XmlNode> {
  const source = new DecodedTokens(joinedBytes(bytes));
  const reader = new TreeReader(source.tokens, () => source.isAscii());
  await source.handAll(kind => reader.take(kind), options);
  return finished(reader);
}

/** The tree of an XML text, as `parseXml` gives it. */
export function parseXmlText(text: string): XmlNode {
  const reader = new TreeReader(new XmlTokens(text), () => false);
  reader.read();
  return finished(reader);
}

/** The tree that a reader has built, with what is wrong in it noted for `strictPart`. */
export function finished(reader: TreeReader): XmlNode {
  const tree = reader.tree();
  if (reader.malformation !== undefined) malformations.set(tree, reader.malformation);
  return tree;
}

/** Whether a tree was read from a text that is not quite XML. */
export function isMalformed(tree: XmlNode): boolean {
  return malformations.has(tree);
}

/** The tree itself. Fails with `MalformedXmlError`, naming the part, when its text is not quite XML. */
export function strictPart(tree: XmlNode, part: string): XmlNode {
  const reason = malformations.get(tree);
  if (reason !== undefined) throw new MalformedXmlError(reason, part);
  return tree;
}
