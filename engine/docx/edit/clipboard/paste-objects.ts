// Drawn objects from slides and worksheets, which come as a small document.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { type Drawing, drawingsIn, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { moveBy, positionOf } from '#docx/edit/objects/place/positions.ts';
import { highestLayer, setLayer } from '#docx/edit/objects/place/stack.ts';
import { resize, sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lineWidthAt, textHeightAt } from '#docx/edit/tables/grid/text-width.ts';
import { usualInsets } from '#shapes/format/read-text-body.ts';
import { documentBlocks, putBlocks } from './paste-document.ts';

export const pasteObjects = (source: OfficePackage): WordCommand => {
  const blocksIn = documentBlocks(source);
  return edit => {
    const blocks = blocksIn(edit);
    shrinkToText(edit, blocks);
    putInFront(edit, blocks);
    return putBlocks(edit, blocks);
  };
};

/** As new shapes are: beneath others nobody might see that they came. */
function putInFront({ document }: WordEdit, blocks: readonly LosslessNode[]): void {
  let layer = highestLayer(document.tree);
  for (const drawing of blocks.flatMap(block => [...drawingsIn(block)]).filter(isFloating))
    setLayer(drawing, ++layer);
}

/** Slides are wider than most pages: what is in the line would reach beyond the edge, and what floats lie beside it. */
function shrinkToText(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const { document, range } = edit;
  const most = lineWidthAt(document, range.start.paragraph);
  const drawings = blocks.flatMap(block => [...drawingsIn(block)]);
  for (const drawing of drawings) {
    const { width, height } = sizeOf(drawing);
    if (!isFloating(drawing) && width > most)
      resize(drawing, { width: most, height: (height * most) / width }, edit);
  }
  const floating = drawings.filter(isFloating).map(drawing => ({ drawing, ...frameOf(drawing) }));
  const right = Math.max(...floating.map(({ x, width }) => x + width));
  const lowest = Math.max(...floating.map(({ y, height }) => y + height));
  const share = Math.min(most / right, textHeightAt(document, range.start.paragraph) / lowest);
  if (share >= 1) return;
  // All by the same share, so that each stays where it is to the others, and its text within it.
  for (const { drawing, x, y, width, height } of floating) {
    resize(drawing, { width: width * share, height: height * share }, edit);
    moveBy(drawing, x * (share - 1), y * (share - 1));
    shrinkText(drawing.drawing, share);
  }
}

/** With the room around it. */
function shrinkText(node: LosslessNode, share: number): void {
  for (const size of ['sz', 'szCs'].flatMap(name => walk(node, name))) {
    const halfPoints = Math.round(numberOf(size, 'val') * share);
    setAttribute(size, attributeName(size, 'val')!, Math.max(2, halfPoints));
  }
  for (const body of walk(node, 'bodyPr'))
    for (const [name, usual] of Object.entries(usualInsets))
      setNumbers(body, { [name]: Number(attribute(body, name) ?? usual) * share });
}

function frameOf(drawing: Drawing) {
  const [x, y] = (['positionH', 'positionV'] as const).map(name =>
    Number(positionOf(drawing.position, name).at),
  ) as [number, number];
  return { x, y, ...sizeOf(drawing) };
}
