// Comments are counted from 0 in the order in which they are stored, as other programs write them. The open document keeps
// the ids that its comments have had all along.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { storyParts } from './edited-parts.ts';

const marks = ['commentRangeStart', 'commentRangeEnd', 'commentReference'];

/** What nobody edited stays as it was stored, gaps and all. */
export function withCountedComments(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  const part = pkg.related(main, 'comments');
  if (part === undefined || !pkg.has(part)) return pkg;
  if (opened.has(part) && opened.partVersion(part) === pkg.partVersion(part)) return pkg;
  const ids = elements(first(storedTree(pkg, part))!, 'comment').map(each => attribute(each, 'id') ?? '');
  const counted = new Map(ids.map((id, at) => [id, String(at)]));
  // Of two comments with one id nobody can tell which one a mark means.
  if (counted.size < ids.length || ids.every((id, at) => id === String(at))) return pkg;
  const stories = storyParts(pkg, main);
  const isTaken = (mark: LosslessNode) => !counted.has(attribute(mark, 'id') ?? '');
  const marksIn = (tree: LosslessNode) => marks.flatMap(name => [...walkShared(tree, name)]);
  // Nor may the mark of a lost comment come to mean another one.
  if (stories.some(each => marksIn(storedTree(pkg, each)).some(isTaken))) return pkg;
  const staged = new StagedParts(pkg);
  const number = (node: LosslessNode) => {
    const next = counted.get(attribute(node, 'id') ?? '');
    if (next !== undefined) setAttribute(node, attributeName(node, 'id')!, next);
  };
  for (const comment of elements(first(staged.write(part))!, 'comment')) number(comment);
  for (const story of stories) {
    const isMoved = (mark: LosslessNode) => {
      const id = attribute(mark, 'id') ?? '';
      return counted.get(id) !== id;
    };
    if (!marksIn(storedTree(pkg, story)).some(isMoved)) continue;
    const tree = staged.write(story);
    for (const name of marks) for (const mark of walk(tree, name)) number(mark);
  }
  return writtenPackage(pkg, staged);
}
