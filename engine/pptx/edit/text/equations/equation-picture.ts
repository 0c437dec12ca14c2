// Equations for programs before 2010: their copy of the shape shows a picture of it.
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import { fillElement } from '#drawing/write/fill.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { pictureRegister } from '#pptx/edit/pictures/register-picture.ts';
import { findShape, rewrittenElement } from '#pptx/edit/shapes/edit-shape.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { patchScopedNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';

/**
 * With a left inset of 0.1, the picture starts 20 points inside a box that is 200 points wide.
 */
export interface EquationPicture {
  readonly shapeId: string;
  /** Of the shape without its line: a data address. */
  readonly picture: string;
  /** How far inside the shape's box the picture's edges lie, as shares of the box. */
  readonly insets: RelativeRect;
}

/**
 * The fills a shape's properties can hold. They are taken out before the picture goes in, since
 * only one of them may stand there.
 */
const fills = ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'];
/**
 * Pairs such as noRot and 1, which become the attributes of the lock element.
 */
const locked = ['Rot', 'ChangeAspect', 'Move', 'Resize', 'EditPoints', 'AdjustHandles']
  .concat('ChangeArrowheads', 'ChangeShapeType', 'TextEdit')
  .map(what => [`no${what}`, 1] as const);

/** Leaves shapes alone that have no such copy, and tables, whose copy shows formulas on one line. */
export function showEquationsAsPicture(
  scope: EditScope,
  part: string,
  { shapeId, picture, insets }: EquationPicture,
): void {
  const text = scope.text(part);
  const owner = findShape(text, scope.shapeId(part, shapeId));
  const copy = owner?.alternate?.fallback;
  // The first test also ends the call when the shape isn't found or has no copy, which is why
  // `owner` can be relied on after it. The second is a plain search of the shape's markup, so it
  // finds equations in a line and those in a paragraph of their own.
  if (copy?.localName !== 'sp' || !owner!.frame.xml.includes('oMath')) return;
  // Made only after the checks, so that a shape that is left alone brings no picture into the
  // package.
  const fill = fillElement(
    { type: 'picture', imageData: picture, imageStretchInsets: insets },
    pictureRegister(scope.parts, part),
  );
  // Hands over the copy as if it were the whole shape, so the markup with the real equation isn't
  // touched.
  const shown = patchScopedNativeShape({ frame: copy }, xml =>
    rewrittenElement(xml, shape => showOnly(shape, fill)),
  );
  // The positions of the copy count in `text` as it was read above. Nothing may write the part
  // between that reading and this splice.
  const next = spliced(text, [{ start: copy.start, end: copy.end, text: shown! }]);
  scope.write(part, text, next);
  // Comes after the write and compares against the new text: the replaced markup may have named
  // relationships that the slide still uses elsewhere.
  releaseDeletedShapeRelationships(scope.parts, part, copy.xml, next);
}

/**
 * Changes the tree in place: the picture becomes the fill, and the text gives way to a single
 * invisible character. Without shape properties there is nowhere to put the fill, so only the
 * locks and the text change.
 */
function showOnly(shape: LosslessNode, fill: LosslessNode): void {
  const properties = first(shape, 'spPr');
  if (properties) {
    removeChildren(properties, ...fills);
    insertInOrder(opened(properties), fill);
  }
  // Locks that are there already stay as they are, even when they forbid less than these.
  const [kind] = walk(shape, 'cNvSpPr');
  if (kind && !first(kind, 'spLocks'))
    setChild(opened(kind), create('a:spLocks', Object.fromEntries(locked)));
  // Has to be read before the text body is replaced below, as the first run properties in the
  // shape usually go with it. Their language is kept; en-US stands in where none is given.
  const [look] = walk(shape, 'rPr');
  const unseen = create('a:rPr', { lang: (look && attribute(look, 'lang')) ?? 'en-US' }, [
    create('a:noFill'),
  ]);
  // A no-break space without fill: the paragraph has a run in it, but nothing is drawn over the
  // picture.
  const letters = create('a:r', {}, [unseen, create('a:t', {}, ['\u00a0'])]);
  const body = [create('a:bodyPr'), create('a:lstStyle'), create('a:p', {}, [letters])];
  setChild(shape, create('p:txBody', {}, body));
}
