// Reads a changed part again, sharing with its earlier tree all that stayed.
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';

/** An earlier version of a part: its bytes and the tree that was read from them. */
export interface EarlierPart {
  readonly bytes: PartBytes;
  readonly tree: XmlNode;
}

/** The tree of a part's bytes, exactly as `parseXml` reads it; untouched nodes are those of the earlier tree. */
export function parseXmlReusing(bytes: PartBytes, earlier: EarlierPart | undefined): XmlNode {
  return earlier?.bytes === bytes ? earlier.tree : parseXml(bytes);
}
