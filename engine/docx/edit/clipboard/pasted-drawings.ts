// Pasted drawings stand a little aside: exactly on their originals nobody would see that they came.
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type Drawing, drawingsIn, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { moveBy } from '#docx/edit/objects/place/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const aside = 9;

/** Where a floating drawing stands from its paragraph; nothing for one that is aligned, or in the line. */
function offsetsOf(drawing: Drawing): string | undefined {
  const offsets = ['positionH', 'positionV'].map(name => first(first(drawing.position, name), 'posOffset'));
  return isFloating(drawing) && offsets.every(each => each !== undefined)
    ? offsets.map(each => textContent(each!)).join()
    : undefined;
}

/** `blocks` are to run into the paragraph at the caret. */
export function standAside({ document, range }: WordEdit, blocks: readonly LosslessNode[]): void {
  const { node } = document.paragraph(range.start.paragraph)!;
  const taken = new Set([...drawingsIn(node)].map(offsetsOf));
  for (const drawing of blocks.flatMap(block => [...drawingsIn(block)])) {
    for (let at = offsetsOf(drawing); at !== undefined && taken.has(at); at = offsetsOf(drawing))
      moveBy(drawing, aside, aside);
    taken.add(offsetsOf(drawing));
  }
}
