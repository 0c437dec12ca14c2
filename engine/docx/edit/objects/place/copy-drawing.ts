// Copies of drawings right beside them, as with Ctrl+D.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { renewIds } from '#docx/edit/clipboard/carried/carried-parts.ts';
import { unlinkTextBoxes } from '#docx/edit/clipboard/unlinked-boxes.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { type DrawingPlace, drawingsIn, isFloating } from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { MoveTarget } from './move-drawing.ts';
import { moveAlong } from './positions.ts';
import { holderOf } from './relocate-drawing.ts';

/** The copy follows its original in the text; `to` tells where a floating one stands, seen from there and on the page. */
export const copyDrawing =
  (place: DrawingPlace, to: MoveTarget): WordCommand =>
  edit => {
    const paragraph = edit.paragraph(place.paragraph);
    const items = flattenInline(paragraph);
    const original = holderOf(items, place);
    if (!original) return undefined;
    const node = cloneTree(original.node);
    // Text in it is text of its own from now on.
    const holder = { name: '', open: '', close: '', children: [node] };
    renewIds(edit, [holder]);
    unlinkTextBoxes(holder, edit.prefix);
    renumber(node, edit);
    const copy: InlineItem = { ...original, node };
    const all = items.toSpliced(items.indexOf(original) + 1, 0, copy);
    rebuildInline(paragraph, all, edit.nextId);
    for (const drawing of drawingsIn(holder)) {
      if (!isFloating(drawing)) continue;
      moveAlong(drawing, 'positionH', to.dx, to.x);
      moveAlong(drawing, 'positionV', to.dy, to.y);
    }
    return undefined;
  };

/** No two drawings of a document have one number, and names that end with it tell them apart. */
function renumber(node: LosslessNode, edit: WordEdit): void {
  let next = Number(newDrawingId(edit));
  for (const named of walk(node, 'docPr')) {
    setAttribute(named, 'id', String(next));
    setAttribute(named, 'name', (attribute(named, 'name') ?? '').replace(/\d+$/, String(next++)));
  }
}
