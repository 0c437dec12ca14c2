// Where a shape stands on its slide: boxes of files, placed through the groups around them.
import { booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';

/** A box in EMU by its center, turned about it by `rotation` degrees after its flips. */
export interface PlacedBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

/** Takes a box from the coordinates inside a group to those of the slide. */
export type Placement = (box: PlacedBox) => PlacedBox;

export const onSlide: Placement = box => box;

/** The box that an `xfrm` states; nothing when it gives no place or no size. */
export function readBox(transform: XmlNode | undefined): PlacedBox | undefined {
  const offset = child(transform, 'off');
  const extent = child(transform, 'ext');
  if (offset === undefined || extent === undefined) return undefined;
  const [width, height] = [numberAttr(extent, 'cx', 0), numberAttr(extent, 'cy', 0)];
  return {
    x: numberAttr(offset, 'x', 0) + width / 2,
    y: numberAttr(offset, 'y', 0) + height / 2,
    width,
    height,
    rotation: turn(numberAttr(transform, 'rot', 0) / 60_000),
    flipH: booleanAttr(transform, 'flipH') ?? false,
    flipV: booleanAttr(transform, 'flipV') ?? false,
  };
}

/** A box that a placeholder takes over, turned and mirrored as its own `xfrm` says, even where that says nothing else. */
export const turnedAs = (box: PlacedBox, transform: XmlNode | undefined): PlacedBox => ({
  ...box,
  rotation: turn(numberAttr(transform, 'rot', box.rotation * 60_000) / 60_000),
  flipH: booleanAttr(transform, 'flipH') ?? box.flipH,
  flipV: booleanAttr(transform, 'flipV') ?? box.flipV,
});

/** The placement of what is inside a group whose `xfrm` this is, itself placed by `outer`. */
export function insideGroup(transform: XmlNode | undefined, outer: Placement): Placement {
  const group = readBox(transform);
  const childOffset = child(transform, 'chOff');
  const childExtent = child(transform, 'chExt');
  if (group === undefined || childOffset === undefined || childExtent === undefined) return outer;
  const [left, top] = [numberAttr(childOffset, 'x', 0), numberAttr(childOffset, 'y', 0)];
  const scaleX = ratio(group.width, numberAttr(childExtent, 'cx', 0));
  const scaleY = ratio(group.height, numberAttr(childExtent, 'cy', 0));
  return box => {
    const across = (box.x - left) * scaleX - group.width / 2;
    const down = (box.y - top) * scaleY - group.height / 2;
    const [x, y] = rotated(group.flipH ? -across : across, group.flipV ? -down : down, group.rotation);
    // A box that lies on its side is stretched along the axes that it shows, not along its own.
    const onSide = Math.round(box.rotation / 90) % 2 === 1;
    const mirrored = group.flipH !== group.flipV;
    return outer({
      x: group.x + x,
      y: group.y + y,
      width: box.width * (onSide ? scaleY : scaleX),
      height: box.height * (onSide ? scaleX : scaleY),
      rotation: turn((mirrored ? -box.rotation : box.rotation) + group.rotation),
      flipH: box.flipH !== group.flipH,
      flipV: box.flipV !== group.flipV,
    });
  };
}

/** The same angle from 0 up to 360. */
function turn(degrees: number): number {
  return ((degrees % 360) + 360) % 360;
}

function ratio(length: number, inner: number): number {
  return inner === 0 ? 1 : length / inner;
}

function rotated(x: number, y: number, degrees: number): readonly [number, number] {
  if (degrees === 0) return [x, y];
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
}
