import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';

/** Part names to new bytes. */
export type PendingParts = Record<string, Uint8Array>;

/** A part's lossless tree, from the pending parts first; nothing when there is no such part. */
export function pendingTree(pkg: OfficePackage, parts: PendingParts, name: string): LosslessNode | undefined {
  const stored = pkg.partName(name);
  const bytes = parts[stored] ?? (pkg.has(stored) ? pkg.bytes(stored) : undefined);
  return bytes && parseLossless(new TextDecoder().decode(bytes));
}

/** Puts a changed tree among the pending parts. */
export function setPendingTree(
  pkg: OfficePackage,
  parts: PendingParts,
  name: string,
  tree: LosslessNode,
): void {
  parts[pkg.partName(name)] = new TextEncoder().encode(serialize(tree));
}
