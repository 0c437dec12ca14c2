// Colors of old workbooks, which name them by a place in the palette, or since later exactly.

import { attributes } from '#legacy/shared/markup.ts';
import type { ExactColor } from '#legacy/workbook/read/looks.ts';
import { usualPalette } from '#xlsx/read/styles/colors.ts';

/** The first place behind the palette: from there on, colors are those of the window. */
const windowColors = 64;

/** A color element. An exact color is the newer truth; nothing for the color that follows the window. */
export function colorMarkup(name: string, index: number, exact?: ExactColor): string {
  const tint = exact?.tint ? Number(exact.tint.toFixed(15)) : undefined;
  if (exact?.rgb) return `<${name}${attributes({ rgb: `FF${exact.rgb}`, tint })}/>`;
  if (exact?.theme !== undefined) return `<${name}${attributes({ theme: exact.theme, tint })}/>`;
  return index > windowColors + 1 ? '' : `<${name} indexed="${index}"/>`;
}

/** The 56 colors from number 8 on, as six digits. */
export function bookPalette(own: readonly string[] = []): readonly string[] {
  return usualPalette.slice(8).map((color, at) => own[at] ?? color.slice(1));
}

/** The whole palette of a workbook that has its own. */
export function indexedColors(own: readonly string[]): string {
  const colors = [...usualPalette.slice(0, 8).map(color => color.slice(1)), ...bookPalette(own)];
  return `<indexedColors>${colors.map(color => `<rgbColor rgb="00${color}"/>`).join('')}</indexedColors>`;
}

/** A color of the palette as eight digits; nothing for those of the window. */
export function paletteColor(index: number, palette: readonly string[]): string | undefined {
  const color = index < 8 ? usualPalette[index]?.slice(1) : palette[index - 8];
  return color && `FF${color}`;
}
