// Sizes of drawings as the format has them: objects taken out of a group once came with the corner that they had there.
import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { storyParts } from './edited-parts.ts';

const hasCorner = (extent: LosslessNode): boolean =>
  extent.name === 'wp:extent' && attribute(extent, 'x') !== undefined;

export function withPlainExtents(pkg: OfficePackage, main: string): OfficePackage {
  const held = storyParts(pkg, main).filter(part =>
    walkShared(storedTree(pkg, part), 'extent').some(hasCorner),
  );
  if (held.length === 0) return pkg;
  const staged = new StagedParts(pkg);
  for (const part of held)
    for (const extent of walk(staged.write(part), 'extent').filter(hasCorner))
      for (const name of ['x', 'y']) removeAttribute(extent, name);
  return writtenPackage(pkg, staged);
}
