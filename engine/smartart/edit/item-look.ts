// How the shape of an item looks, for editors in which people choose items and not shapes.

import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import type { FillWithPicture, FormatChange } from '#shapes/format/object-format.ts';
import { writeFormat } from '#shapes/format/write-format.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import type { StoredItem } from '#smartart/data/stored-items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type Draft, drawnShapes } from './draft.ts';
import { changeDiagramShape, frameOfBox } from './one-shape.ts';

/** What remains of the look that shapes have; nothing goes back to that of the diagram. */
export type ItemLook = Pick<FormatChange, 'fill' | 'outline' | 'autoShapeType'>;

export const changeItemLook = (draft: Draft, item: string, look: ItemLook): void =>
  changeDiagramShape(draft, placeOf(draft, item), shape =>
    writeFormat(shape, withColorNames(look, usualColorName)),
  );

/** `place` is the id that the shape has in the drawing. */
export function fillWithPicture(draft: Draft, place: string, fill: FillWithPicture): void {
  const { parts, data } = draft.diagram;
  const [folder] = data.split('/');
  const picture = pictureRegister(parts, data, `${folder}/media/`);
  changeDiagramShape(draft, place, shape => writeFormat(shape, { fill }, { picture }));
}

/** Makes the shape so many times as large as it is, in its middle. */
export function scaleItem(draft: Draft, item: string, by: number): void {
  const before = { x: 0, y: 0, width: 1, height: 1 };
  const start = (1 - by) / 2;
  const after = { x: start, y: start, width: by, height: by };
  changeDiagramShape(draft, placeOf(draft, item), () => {}, [frameOfBox(before), frameOfBox(after)]);
}

/** The shape that stands for an item, or for the nearest above it that has one of its own. */
function placeOf(draft: Draft, item: string): string {
  for (let of: StoredItem | undefined = draft.items.find(item); of; of = of.parent) {
    const place = of === draft.items.document ? undefined : ownPlace(draft, of.id);
    if (place !== undefined) return place;
  }
  throw new UserFacingError(tr('This item has no shape of its own.'));
}

/** Of the shapes of an item the one that is seen, and shows its text if there is such a one. */
function ownPlace(draft: Draft, item: string): string | undefined {
  const { root } = draft;
  const own = new Set([
    ...walk(root, 'pt')
      .filter(point => attribute(first(point, 'prSet'), 'presAssocID') === item)
      .map(point => attribute(point, 'modelId')),
    // Some layouts have places of their own, in which items only stand.
    ...walk(root, 'cxn')
      .filter(link => attribute(link, 'type') === 'presOf' && attribute(link, 'srcId') === item)
      .map(link => attribute(link, 'destId')),
  ]);
  const seen = drawnShapes(draft).filter(shape => own.has(attribute(shape, 'modelId')) && isSeen(shape));
  return attribute(seen.find(shape => first(shape, 'txBody')) ?? seen[0], 'modelId');
}

function isSeen(shape: LosslessNode): boolean {
  const properties = first(shape, 'spPr');
  return (
    !first(properties, 'noFill') ||
    (first(properties, 'ln') !== undefined && !first(first(properties, 'ln'), 'noFill'))
  );
}
