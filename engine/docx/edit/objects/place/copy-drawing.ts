// Copies of drawings right beside them, as with Ctrl+D.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { renewIds } from '#docx/edit/clipboard/carried/carried-parts.ts';
import { unlinkTextBoxes } from '#docx/edit/clipboard/unlinked-boxes.ts';
import { type DrawingPlace, drawingsIn, isFloating, olderPictures } from '#docx/edit/objects/find-drawing.ts';
import { moveOlder } from '#docx/edit/objects/older/older-frames.ts';
import { vmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { MoveTarget } from './move-drawing.ts';
import { moveAlong } from './positions.ts';
import { holderOf } from './relocate-drawing.ts';

/**
 * The copy follows its original in the text; `to` tells where a floating one stands, seen from there and on the page. `made`
 * gets the element that holds it.
 */
export const copyDrawing =
  (place: DrawingPlace, to: MoveTarget, made?: (holder: LosslessNode) => void): WordCommand =>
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
    rename(node);
    const copy: InlineItem = { ...original, node };
    const all = items.toSpliced(items.indexOf(original) + 1, 0, copy);
    rebuildInline(paragraph, all, edit.nextId);
    made?.(node);
    const drawings = [...drawingsIn(holder)];
    for (const drawing of drawings.filter(isFloating)) {
      moveAlong(drawing, 'positionH', to.dx, to.x);
      moveAlong(drawing, 'positionV', to.dy, to.y);
    }
    if (drawings.length === 0) for (const shape of floatingOlder(holder)) moveOlder(shape, to);
    return undefined;
  };

const floatingOlder = (holder: LosslessNode): readonly LosslessNode[] =>
  olderPictures(holder, 'pict')
    .flatMap(picture => elements(picture))
    .filter(shape => vmlStyle(shape).get('position') === 'absolute');

/** Names that end with a drawing's number tell it from its original. */
function rename(node: LosslessNode): void {
  for (const named of walk(node, 'docPr'))
    setAttribute(
      named,
      'name',
      (attribute(named, 'name') ?? '').replace(/\d+$/, attribute(named, 'id') ?? ''),
    );
}
