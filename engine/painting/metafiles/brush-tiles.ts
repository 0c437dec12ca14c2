// Brushes that fill with lines or with a small picture, as tiles.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { Brush, DeviceContext } from './device-context.ts';
import { pngDataUri, type Raster } from './png.ts';

export interface BrushTile {
  readonly size: readonly [width: number, height: number];
  readonly markup: string;
}

/** In pixels of the screen, whatever the picture was made for. */
const hatchSize = 8;

/** The lines of each direction, across a tile of eight by eight. */
const hatches: readonly string[] = [
  'M0 4H8',
  'M4 0V8',
  'M-1 -1L9 9M7 -1L9 1M-1 7L1 9',
  'M-1 9L9 -1M-1 1L1 -1M7 9L9 7',
  'M0 4H8M4 0V8',
  'M-1 -1L9 9M-1 9L9 -1',
];

/** Nothing for a brush of one color. `pixel` is how large a pixel of the screen is. */
export function brushTile(
  { style, color, hatch = 0, tile }: Brush,
  { textColor, backColor, isOpaque }: DeviceContext,
  pixel: number,
): BrushTile | undefined {
  if (style === 'picture' && tile) {
    const raster = tile.isPlain ? recolored(tile.raster, `${textColor} ${backColor}`) : tile.raster;
    const size = [raster.width * pixel, raster.height * pixel] as const;
    const markup = `<image width="${size[0]}" height="${size[1]}" preserveAspectRatio="none" xlink:href="${pngDataUri(raster)}"/>`;
    return { size, markup };
  }
  const lines = style === 'hatch' && hatches[hatch];
  if (!lines) return undefined;
  const back = isOpaque ? `<rect width="8" height="8" fill="${backColor}"/>` : '';
  const markup = `<g transform="scale(${pixel})">${back}<path d="${lines}" fill="none" stroke="${color}"/></g>`;
  return { size: [hatchSize * pixel, hatchSize * pixel], markup };
}

/** Black and white in the colors of text and background. */
const recolored = rememberedPairs((raster: Raster, colors: string): Raster => {
  const [text, back] = colors.split(' ').map(color => Number.parseInt(color.slice(1), 16)) as [
    number,
    number,
  ];
  const rgba = raster.rgba.slice();
  for (let at = 0; at < rgba.length; at += 4) {
    const color = rgba[at]! < 128 ? text : back;
    rgba.set([color >> 16, (color >> 8) & 255, color & 255], at);
  }
  return { ...raster, rgba };
});
