// Keeps pictures as large as fits into their placeholders, wherever those stand, and charts and diagrams as large as these.
import { first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, idOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { diagramsToRedraw } from '#pptx/edit/shapes/update/resized-diagrams.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';
import { isPlaced, transformOf, writeBox } from '#shapes/place/write-box.ts';

/** A picture, chart, diagram or embedded object in a placeholder, with the place of its own that it has there. */
export interface HeldPicture {
  readonly id: string;
  readonly own: PlacedBox;
  /** It has no proportions to keep. */
  readonly fills: boolean;
}

const isFrame = (shape: LosslessNode) => hasLocalName(shape, 'graphicFrame');

/** Tables are as high as their text. */
const picturesIn = (root: LosslessNode) => [
  ...walk(root, 'pic'),
  ...walk(root, 'graphicFrame').filter(frame => walk(frame, 'tbl').length === 0),
];

export function heldPictures(scope: EditScope, slide: string): readonly HeldPicture[] {
  const text = scope.text(slide);
  return picturesIn(parseLossless(text))
    .filter(shape => placeholderOf(shape) && isPlaced(shape))
    .map(shape => ({
      id: idOf(shape),
      own: placeIn(scope, slide, text, idOf(shape)),
      fills: isFrame(shape) && walk(shape, 'oleObj').length === 0,
    }));
}

/** Those that are as large as fits into their placeholders: nobody has moved them from there. */
export function fittedPictures(scope: EditScope, slide: string): readonly HeldPicture[] {
  return heldPictures(scope, slide).filter(picture => {
    const { id, own } = picture;
    const there = fittedBox(picture, roomOf(scope, slide, id));
    return (
      there !== undefined && (['x', 'y', 'cx', 'cy'] as const).every(key => isNear(there[key], own[key]))
    );
  });
}

/** Within a millimeter: programs round differently. In EMU. */
export const isNear = (one: number, other: number) => Math.abs(one - other) < 36_000;

/** As large as fits into its placeholder, in the proportions that it had. Without one it stays, or is where it was. */
export function fitPicture(scope: EditScope, slide: string, picture: HeldPicture): void {
  const { id, own } = picture;
  const fitted = fittedBox(picture, roomOf(scope, slide, id));
  const redrawDiagram = diagramsToRedraw(scope, slide, id);
  editShape(scope, slide, id, shape => {
    if (fitted || !isPlaced(shape)) writeBox(shape, fitted ?? own);
  });
  redrawDiagram();
}

function fittedBox({ own, fills }: HeldPicture, room: PlacedBox): PlacedBox | undefined {
  const { x, y } = room;
  if (fills) return room.cx * room.cy > 0 ? { ...own, x, y, cx: room.cx, cy: room.cy } : undefined;
  const scale = Math.min(room.cx / own.cx, room.cy / own.cy);
  if (!(scale > 0 && Number.isFinite(scale))) return undefined;
  const [cx, cy] = [own.cx * scale, own.cy * scale];
  return { ...own, x: x + (room.cx - cx) / 2, y: y + (room.cy - cy) / 2, cx, cy };
}

export const placeIn = ({ parts }: EditScope, slide: string, text: string, id: string): PlacedBox =>
  boxOfView(readShapeView(parts, slide, text, shapeWithId(text, id)));

/** The place of its placeholder on the layout. */
export function roomOf(scope: EditScope, slide: string, id: string): PlacedBox {
  const root = parseLossless(scope.text(slide));
  const all = [...walk(root, 'pic'), ...walk(root, 'graphicFrame')];
  const picture = all.find(shape => idOf(shape) === id)!;
  const place = transformOf(picture);
  const holder = isFrame(picture) ? picture : first(picture, 'spPr');
  if (holder) holder.children = holder.children.filter(each => each !== place);
  return placeIn(scope, slide, serialize(root), id);
}
