// Drawings are often stored twice, the second time for old programs. What is typed into one's text box goes into both.
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import type { WordEdit } from './word-edit.ts';

/**
 * Nothing happens where the story is no text box, the other version has none in its place, or the command wrote the text
 * around the box, and with it both versions.
 */
export function mirrorTextBox(edit: WordEdit): void {
  const { bodyPath } = edit.document;
  const at = bodyPath.findLastIndex(node => hasLocalName(node, 'AlternateContent'));
  const shown = bodyPath[at + 1];
  const fallback = first(bodyPath[at], 'Fallback');
  if (at < 0 || !shown || !fallback || fallback === shown || edit.owns(bodyPath.slice(0, at + 1))) return;
  const number = walk(shown, 'txbxContent').indexOf(edit.document.body);
  if (!walk(fallback, 'txbxContent')[number]) return;
  const copy = edit.own([...bodyPath.slice(0, at + 1), fallback]);
  const { children } = edit.body;
  opened(walk(copy, 'txbxContent')[number]!).children = children.map(each =>
    typeof each === 'string' ? each : cloneTree(each),
  );
}
