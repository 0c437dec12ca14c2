// How a picture repeats over a box: the size of one tile and where the first one stands.
import type { PictureTile } from '#drawing/model/paint.ts';
import { emuPerPixel } from '#types/units.ts';
import type { PictureResolution, PictureSize } from './picture-size.ts';

/** Resolutions below this are leftovers of programs that had none to state. */
const leastDpi = 10;

export interface TileLayout {
  readonly tileWidth: number;
  readonly tileHeight: number;
  readonly originX: number;
  readonly originY: number;
  readonly flipX: boolean;
  readonly flipY: boolean;
}

/** The picture's size in pixels of 1/96 inch, going by its resolution. */
export function pictureTileImageSize({ width, height }: PictureSize, dpi?: PictureResolution): PictureSize {
  if (!dpi || dpi.x < leastDpi || dpi.y < leastDpi) return { width, height };
  return { width: (width * 96) / dpi.x, height: (height * 96) / dpi.y };
}

/** `scale` is how many units of the box a pixel covers. Nothing for tiles without a size. */
export function pictureTileLayout(
  tile: PictureTile,
  picture: PictureSize,
  box: PictureSize,
  scale = 1,
): TileLayout | undefined {
  const tileWidth = picture.width * tile.sx * scale;
  const tileHeight = picture.height * tile.sy * scale;
  if (!(tileWidth > 0 && tileHeight > 0)) return undefined;
  const across = tile.algn.endsWith('l') ? 0 : tile.algn.endsWith('r') && tile.algn !== 'ctr' ? 1 : 0.5;
  const down = tile.algn.startsWith('t') ? 0 : tile.algn.startsWith('b') ? 1 : 0.5;
  return {
    tileWidth,
    tileHeight,
    originX: across * (box.width - tileWidth) + (tile.tx / emuPerPixel) * scale,
    originY: down * (box.height - tileHeight) + (tile.ty / emuPerPixel) * scale,
    flipX: tile.flip.includes('x'),
    flipY: tile.flip.includes('y'),
  };
}
