// A copied picture goes where the slide has an empty place for one.
import { removeAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, idOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { type ShapeUpdate, updateShape } from '#pptx/edit/shapes/update-shape.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { isEmptyPlaceholder } from '#pptx/edit/slides/new-slide.ts';
import { coverBox } from '#shapes/format/cover-box.ts';

/**
 * The picture takes the place of an empty placeholder, as large as fits; it covers one that is made for pictures. Whatever
 * is no picture, or fills a placeholder already, stays where it is.
 */
export function fillPlaceholder(scope: EditScope, part: string, id: string, placeholder: string): void {
  const text = scope.text(part);
  // Both views are read before the edit, since the placeholder is gone from the slide afterwards
  // and its box is still needed.
  const [picture, place] = [id, placeholder].map(each =>
    readShapeView(scope.parts, part, text, shapeWithId(text, each)),
  );
  let isFilled = false;
  editPart(scope, part, root => {
    const tree = first(first(root, 'cSld'), 'spTree')!;
    // Only direct children of the shape tree are looked at, so a picture or placeholder inside a
    // group is left alone.
    const copy = elements(tree, 'pic').find(each => idOf(each) === id);
    const empty = elements(tree, 'sp').find(each => idOf(each) === placeholder);
    if (!copy || !empty || !isEmptyPlaceholder(empty)) return;
    // Any child of `nvPr` other than `extLst` stops the filling; that covers media as well as a
    // `ph` that is already there.
    const [properties] = walk(copy, 'nvPr');
    // Films and sounds show a picture, too.
    if (!properties || elements(properties).some(each => localName(each) !== 'extLst')) return;
    const ph = cloneTree(placeholderOf(empty)!);
    removeAttribute(ph, 'hasCustomPrompt');
    // The schema wants `ph` as the first child of `nvPr`, ahead of an `extLst`.
    properties.children.unshift(ph);
    tree.children = tree.children.filter(each => each !== empty);
    isFilled = true;
  });
  // The box is set only after a real change; otherwise a copy that stays a free shape would be
  // moved into the placeholder.
  if (isFilled) updateShape(scope, part, id, placed(picture!, place!), 'emu');
}

type View = ReturnType<typeof readShapeView>;

function placed(picture: View, place: View): ShapeUpdate {
  const [now, room] = [boxOfView(picture), boxOfView(place)];
  if (place.placeholderType === 'PICTURE') {
    const size = { width: now.cx, height: now.cy };
    const { imageCrop: cut } = coverBox(
      { type: 'picture', imageFit: 'cover', imageSize: size },
      room.cx,
      room.cy,
    );
    // The new cut is measured on the part still visible, so it is scaled by that share before it
    // is added to the old crop. With 0.2 gone on the left and a cut of 0.25 on each side, left
    // becomes 0.2 + 0.25 × 0.8 = 0.4 and right 0.2.
    const { left = 0, top = 0, right = 0, bottom = 0 } = picture.imageCrop ?? {};
    const [across, down] = [1 - left - right, 1 - top - bottom];
    const imageCrop = cut && {
      left: left + cut.left * across,
      top: top + cut.top * down,
      right: right + cut.right * across,
      bottom: bottom + cut.bottom * down,
    };
    return { left: room.x, top: room.y, width: room.cx, height: room.cy, ...(imageCrop && { imageCrop }) };
  }
  // The smaller ratio lets the whole picture fit, and the space left over is split evenly on both
  // sides. The crop is not part of this update.
  const scale = Math.min(room.cx / now.cx, room.cy / now.cy);
  const [width, height] = [Math.round(now.cx * scale), Math.round(now.cy * scale)];
  const left = room.x + Math.round((room.cx - width) / 2);
  return { left, top: room.y + Math.round((room.cy - height) / 2), width, height };
}
