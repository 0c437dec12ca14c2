// The lossless trees of a package's parts. Each version of a part has one, which never changes and which all
// versions of the document that hold the part share.
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { freezeTree } from '#core/lossless/edit.ts';
import { encodedTree, rememberEncoding } from '#core/lossless/encode.ts';
import { entryOf } from '#core/lossless/entry.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { versionBytes } from '#core/part/lazy-part.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import type { PartStore } from './part-store.ts';

const trees = new WeakMap<PartVersion, LosslessNode>();

/** The part's tree, read when somebody first asks. Fails when there is no such part. */
export function storedTree(store: PartStore, part: string): LosslessNode {
  const version = store.partVersion(part);
  if (version === undefined) throw new Error(`The package has no part ${part}`);
  return versionTree(version);
}

/** The root element of the part's tree, which can't be changed. */
export const storedRoot = (store: PartStore, part: string): LosslessNode => first(storedTree(store, part))!;

/** The tree of one version of a part, read when somebody first asks. */
export function versionTree(version: PartVersion): LosslessNode {
  const known = trees.get(version);
  return known ?? keep(version, parseLossless(decodeXmlPart(joinedBytes(versionBytes(version)))));
}

/** Lets go of a version's tree; who asks for it again has it read anew. */
export const forgetTree = (version: PartVersion): boolean => trees.delete(version);

/** Takes a tree that somebody has read from the part already. */
export function keepTree(store: PartStore, part: string, tree: LosslessNode): LosslessNode {
  return keep(store.partVersion(part)!, tree);
}

function keep(version: PartVersion, tree: LosslessNode): LosslessNode {
  freezeTree(tree);
  rememberEncoding(entryOf(tree), versionBytes(version));
  trees.set(version, tree);
  return tree;
}

/** The bytes of a changed tree, made of the earlier ones where both agree. The tree can't be changed any more. */
export function writtenTree(tree: LosslessNode, previous?: PartBytes): PartBytes {
  const bytes = encodedTree(entryOf(freezeTree(tree)), previous);
  trees.set(bytes, tree);
  return bytes;
}
