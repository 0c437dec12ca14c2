// Drawn objects from slides and worksheets, which come as a small document.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { drawingsIn, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { resize, sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { documentBlocks, putBlocks } from './paste-document.ts';

export const pasteObjects = (source: OfficePackage): WordCommand => {
  const blocksIn = documentBlocks(source);
  return edit => {
    const blocks = blocksIn(edit);
    shrinkToText(edit, blocks);
    return putBlocks(edit, blocks);
  };
};

/** Slides are wider than most pages: what stands in the line would reach beyond the edge. */
function shrinkToText(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const most = textWidthAt(edit.document, edit.range.start.paragraph);
  for (const drawing of blocks.flatMap(block => [...drawingsIn(block)])) {
    const { width, height } = sizeOf(drawing);
    if (!isFloating(drawing) && width > most)
      resize(drawing, { width: most, height: (height * most) / width }, edit);
  }
}
