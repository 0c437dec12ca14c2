// Pictures inside an outline: cropped, stretched into a part of it, or tiled over it.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill, RelativeRect } from '#drawing/model/paint.ts';
import { base64ImageHeaderBytes, readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { pictureTileImageSize, pictureTileLayout } from '#painting/pictures/picture-tiles.ts';
import { aroundTurned } from '#painting/scene/affine.ts';
import { turnWithin } from '#painting/scene/shape-frame.ts';
import type { Box, ImagePrimitive, PathPrimitive } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import { recolorFilters } from './recolor.ts';

const none: RelativeRect = { left: 0, top: 0, right: 0, bottom: 0 };

/** The box of the whole picture when `crop` of it is cut away and the rest fills `box`; nothing when nothing is left. */
export function wholePicture(box: Box, crop: RelativeRect = none): Box | undefined {
  // The shares that stay visible. A box at 10 that is 60 wide, with 0.2 cut at the left and at the
  // right, keeps 0.6: the whole is 100 wide and begins at 10 - 20 = -10.
  const kept = [1 - crop.left - crop.right, 1 - crop.top - crop.bottom] as const;
  // Asked this way round, shares that aren't numbers are turned down too.
  if (!(kept[0] > 0 && kept[1] > 0)) return undefined;
  const [width, height] = [box.width / kept[0], box.height / kept[1]];
  return { x: box.x - crop.left * width, y: box.y - crop.top * height, width, height };
}

/**
 * Insets are shares of the box, and negative ones make it larger.
 */
const inset = ({ x, y, width, height }: Box, by: RelativeRect = none): Box => ({
  x: x + by.left * width,
  y: y + by.top * height,
  width: width * (1 - by.left - by.right),
  height: height * (1 - by.top - by.bottom),
});

/** The picture of a fill within a path, whose own box it fills. */
export function pictureFill(
  fill: Fill,
  dataUri: string,
  { x, y, width, height, commands, transform, source }: PathPrimitive,
  colors: ColorsBySlot,
): ImagePrimitive[] {
  const filters = recolorFilters(fill, colors);
  // Only an explicit false keeps the picture upright; a fill that says nothing turns with its
  // shape.
  const turned = fill.imageRotateWithShape === false ? turnWithin(transform) : 0;
  const own = { x, y, width, height };
  const box = turned ? aroundTurned(own, turned) : own;
  // The insets come first and the crop is then measured on what they leave, so the cropped part
  // fills the target and not the box.
  const target = inset(box, fill.imageStretchInsets);
  const picture = wholePicture(target, fill.imageCrop);
  if (!picture || !(width > 0 && height > 0 && target.width > 0 && target.height > 0)) return [];
  // Tiles are laid over the box, without insets or crop. Where no layout can be found the picture
  // is stretched instead.
  const tile = fill.imageTileMode === 'tile' ? tileOf(fill, dataUri, box) : undefined;
  // The clip stays on the path's own box even where the picture is larger, and an upright picture
  // turns about the middle of that box.
  return [
    {
      kind: 'image',
      ...(tile ? box : picture),
      dataUri,
      ...(tile && { tile }),
      ...(turned && { upright: { degrees: turned, x: x + width / 2, y: y + height / 2 } }),
      ...(filters && { filters }),
      ...(fill.imageOpacity !== undefined &&
        fill.imageOpacity < 1 && { opacity: Math.max(0, fill.imageOpacity) }),
      clipPath: { x, y, commands, ...(!tile && !turned && fill.imageStretchInsets && { box: target }) },
      ...(transform && { transform }),
      ...(source && { source }),
    },
  ];
}

const mostSizes = 256;
const sizes = new Map<string, PictureSize | undefined>();

/** A picture's shown size, read once from its first bytes. */
export function shownSize(dataUri: string): PictureSize | undefined {
  // Asks for the key and not the value, because a picture whose size can't be read is kept as
  // undefined and shouldn't be read again.
  if (!sizes.has(dataUri)) {
    const bytes = base64ImageHeaderBytes(dataUri);
    const { imagePixelSize, imageDpi } = bytes ? readImageHeaderFields(bytes) : {};
    // A map lists its keys in the order they were added, so the one entered first goes, however
    // recently it was used.
    if (sizes.size >= mostSizes) sizes.delete(sizes.keys().next().value!);
    sizes.set(dataUri, imagePixelSize && pictureTileImageSize(imagePixelSize, imageDpi));
  }
  return sizes.get(dataUri);
}

function tileOf(fill: Fill, dataUri: string, box: Box): ImagePrimitive['tile'] {
  // A size stated by the fill wins and spares reading the picture.
  const size = fill.imageSize ?? shownSize(dataUri);
  const layout = size && fill.imageTile && pictureTileLayout(fill.imageTile, size, box, pointsPerPixel);
  if (!layout) return undefined;
  const { tileWidth: width, tileHeight: height, originX, originY, flipX, flipY } = layout;
  // The layout counts its origin from the box's corner, while the tile is placed in the same
  // coordinates as the box.
  return { x: box.x + originX, y: box.y + originY, width, height, flipX, flipY };
}
