// Drawings as the format has them: other programs refuse a document with a single wrong name in them.
import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { renamedTree } from '#core/lossless/edit.ts';
import { elements, walk, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, prefixOf } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { storyParts } from './edited-parts.ts';

/** Objects taken out of a group once came with the corner that they had there. */
const hasCorner = (extent: LosslessNode): boolean =>
  extent.name === 'wp:extent' && attribute(extent, 'x') !== undefined;

/** Text boxes from slides once came with names of shapes for what says how their text fits. */
const isMisnamed = (inner: LosslessNode): boolean => prefixOf(inner) === 'wps';
const holdsMisnamed = (frame: LosslessNode): boolean => elements(frame).some(isMisnamed);

export function withSoundDrawings(pkg: OfficePackage, main: string): OfficePackage {
  const held = storyParts(pkg, main).filter(part => {
    const tree = storedTree(pkg, part);
    return walkShared(tree, 'extent').some(hasCorner) || walkShared(tree, 'bodyPr').some(holdsMisnamed);
  });
  if (held.length === 0) return pkg;
  const staged = new StagedParts(pkg);
  for (const part of held) {
    const tree = staged.write(part);
    for (const extent of walk(tree, 'extent').filter(hasCorner))
      for (const name of ['x', 'y']) removeAttribute(extent, name);
    for (const frame of walk(tree, 'bodyPr').filter(holdsMisnamed))
      frame.children = frame.children.map(each =>
        typeof each === 'string' || !isMisnamed(each)
          ? each
          : renamedTree(each, name => name.replace(/^wps:/, 'a:')),
      );
  }
  return writtenPackage(pkg, staged);
}
