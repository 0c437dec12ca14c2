// A small landscape with each artistic effect, for galleries.
import { toBase64 } from '#core/bytes/base64.ts';
import { encodePng } from '#painting/metafiles/png.ts';
import { type ArtisticEffect, withEffect } from './effects.ts';
import type { Pixels } from './layers.ts';

const [width, height] = [72, 48];

/** A hill under the sky, with the sun over it. */
function landscape(): Pixels {
  const data = new Uint8ClampedArray(width * height * 4);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const isHill = y > 30 - 12 * Math.sin((x / width) * 2.6 * Math.PI + 0.4);
      const isSun = Math.hypot(x - 54, y - 13) < 8;
      const light = isHill ? 1.25 - y / height / 1.6 : 0.85 + y / height / 4;
      const color = isHill ? [0x5c, 0x9a, 0x4a] : isSun ? [0xf6, 0xc3, 0x3c] : [0xa0, 0xcc, 0xf3];
      data.set([...color.map(channel => channel * light), 255], at);
    }
  }
  return { data, width, height };
}

/** As an address that a tile shows; without an effect, the landscape itself. */
export function effectSample(effect?: ArtisticEffect): string {
  const rgba = new Uint8Array(effect ? withEffect(landscape(), effect) : landscape().data);
  return `data:image/png;base64,${toBase64(encodePng({ width, height, rgba }))}`;
}
