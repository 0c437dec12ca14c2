// The fonts of cells as painters take them.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { SceneFont } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';
import type { CellFont } from '#xlsx/model/style.ts';

/** Raised and lowered text beside plain text. */
const smallShare = 2 / 3;

/**
 * The same record for the same font, scale and color, so that measurers and painters know it again. Without a color of
 * its own the text has `color`.
 */
export const sceneFont = (font: CellFont, scale: number, color = font.color ?? '#000000'): SceneFont =>
  fontLike(font, `${scale} ${color}`, scale, color);

const fontLike = rememberedPairs((font: CellFont, _look: string, scale: number, color: string): SceneFont => {
  const { family, size, bold, italic, underline, strike, verticalAlign } = font;
  return {
    family,
    size: size * pixelsPerPoint * scale * (verticalAlign ? smallShare : 1),
    color,
    ...(bold && { bold }),
    ...(italic && { italic }),
    ...(underline && { underline: underline.startsWith('double') ? 'double' : 'single' }),
    ...(strike && { strike }),
  };
});

/** How far the text stands above its line. */
export function textRaise({ size, verticalAlign }: CellFont, scale: number): number {
  if (!verticalAlign) return 0;
  return size * pixelsPerPoint * scale * (verticalAlign === 'superscript' ? 0.33 : -0.14);
}
