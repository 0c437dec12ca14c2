// Drawings (SVG) of documents as painters take them.
import { toBase64 } from '#core/bytes/base64.ts';
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { shownSvg } from '#drawing/svg/themed-svg.ts';
import { checkedImageSource } from '#painting/painter/image-sources.ts';

/** In the colors of the theme; nothing for a drawing that can't be read, or that reaches for something outside itself. */
export function drawingUri(text: string, colors: ColorsBySlot): string | undefined {
  try {
    const svg = shownSvg(text, colors);
    if (svg === undefined) return undefined;
    const uri = `data:application/x-kestro-emf+svg;base64,${toBase64(new TextEncoder().encode(svg))}`;
    checkedImageSource(uri);
    return uri;
  } catch {
    return undefined;
  }
}

/** The same, made once for each version of a part and each theme. */
export const keptDrawingUri = (
  version: object,
  read: () => Uint8Array,
  colors: ColorsBySlot,
): string | undefined => uriIn(version, JSON.stringify(colors), read, colors);

const uriIn = rememberedPairs(
  (_version: object, _theme: string, read: () => Uint8Array, colors: ColorsBySlot) =>
    drawingUri(new TextDecoder().decode(read()), colors),
);
