// Adds shapes to a slide's shape tree.
import { appendElement } from '#pptx/stored/markup/children.ts';
import { childrenIn } from '#pptx/stored/markup/vocabularies.ts';
import { scopeNativeFragment } from './rescope.ts';
import { nativeShapeTree } from './slide-root.ts';

/** The slide's text with the shapes in front of all others. Fails when it has no shape tree. */
export function appendNativeShapeFragments(text: string, fragments: readonly string[]): string {
  if (fragments.length === 0) return text;
  const tree = nativeShapeTree(text);
  if (tree === undefined) throw new Error('Slide has no native shape tree to append to');
  const shapes = fragments.map(fragment => scopeNativeFragment(fragment, tree.namespaces)).join('');
  const extensions = childrenIn(tree, 'p', 'extLst');
  if (extensions.length > 1) throw new Error('Ambiguous native shape-tree extensions');
  const at = extensions[0]?.start;
  return at === undefined ? appendElement(text, tree, shapes) : text.slice(0, at) + shapes + text.slice(at);
}
