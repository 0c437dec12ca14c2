// Under which prefix new markup is written into a part. Elements may stand in the default namespace, without any; their
// attributes never do.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, prefixOf } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

const usual = 'w';

/** The part's own namespace where its elements go without a prefix, and the one that stands for it too. */
function defaultNamespace(root: LosslessNode) {
  const declared = attributeEntries(root).filter(([name]) => name.startsWith('xmlns'));
  const uri = declared.find(([name]) => name === 'xmlns')?.[1];
  const other = declared.find(([name, own]) => name !== 'xmlns' && own === uri);
  return { uri, prefix: other?.[0].slice('xmlns:'.length) };
}

/** Never empty: `writtenPackage` sees to a part that has none. */
export const prefixOfRoot = (root: LosslessNode): string =>
  prefixOf(root) || (defaultNamespace(root).prefix ?? usual);

/** Declares the prefix that edits write with, in a part of Word's that went without any so far. */
function declarePrefix(root: LosslessNode): void {
  if (prefixOf(root)) return;
  const { uri, prefix } = defaultNamespace(root);
  if (uri && !prefix && /wordprocessingml|wordml/.test(uri)) setAttribute(root, `xmlns:${usual}`, uri);
}

/** The next version of a document's package, with what a command has staged. */
export function writtenPackage(pkg: OfficePackage, parts: StagedParts): OfficePackage {
  for (const tree of parts.changedTrees()) declarePrefix(first(tree)!);
  return changedPackage(pkg, parts);
}
