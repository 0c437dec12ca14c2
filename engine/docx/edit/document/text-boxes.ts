// The text boxes that a paragraph's drawings hold, numbered as the reader numbers them.
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { drawnBranch } from '#docx/edit/text/object-text.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';

/** The way from the paragraph to the content of each of its boxes; a box that continues another has none. */
export function textBoxContents(paragraph: LosslessNode): (TreePath | undefined)[] {
  const found: (TreePath | undefined)[] = [];
  const visit = (node: LosslessNode, path: TreePath) => {
    const name = localName(node);
    if (name === 'linkedTxbx') found.push(undefined);
    else if (name === 'txbxContent') found.push(path);
    else if (name === 'AlternateContent') {
      const branch = drawnBranch(node);
      if (branch) visit(branch, [...path, branch]);
    } else if (!name.endsWith('Pr')) for (const each of elements(node)) visit(each, [...path, each]);
  };
  for (const each of elements(paragraph)) visit(each, [each]);
  return found;
}
