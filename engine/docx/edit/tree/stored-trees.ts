// The lossless trees of a package's parts. Each version of a part has one, which never changes and which all
// versions of the document that hold the part share.
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { freezeTree } from '#core/lossless/edit.ts';
import { encodedTree, rememberEncoding } from '#core/lossless/encode.ts';
import { entryOf } from '#core/lossless/entry.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';

const trees = new WeakMap<object, LosslessNode>();

/** The part's tree, read when somebody first asks. Fails when there is no such part. */
export function storedTree(pkg: OfficePackage, part: string): LosslessNode {
  const known = trees.get(pkg.partVersion(part) ?? pkg);
  return known ?? keepTree(pkg, part, parseLossless(decodeXmlPart(pkg.bytes(part))));
}

/** Takes a tree that somebody has read from the part already. */
export function keepTree(pkg: OfficePackage, part: string, tree: LosslessNode): LosslessNode {
  freezeTree(tree);
  rememberEncoding(entryOf(tree), pkg.partData(part));
  trees.set(pkg.partVersion(part)!, tree);
  return tree;
}

/** The bytes of a changed tree, made of the earlier ones where both agree. The tree can't be changed any more. */
export function writtenTree(tree: LosslessNode, previous?: PartBytes): PartBytes {
  const bytes = encodedTree(entryOf(freezeTree(tree)), previous);
  trees.set(bytes, tree);
  return bytes;
}
