// How far a text reaches at the most, told without measuring it.
import type { Box, TextPrimitive } from '#types/scene.ts';

/** Whether all of a text without effects surely lies in the box: hardly a letter is wider than its font is high. */
export function isSurelyWithin({ x, y, text, font }: TextPrimitive, box: Box): boolean {
  const { size } = font;
  const width = text.length * (1.2 * size * (font.scaleX ?? 1) + Math.max(0, font.letterSpacing ?? 0));
  const isAcross = x - size / 4 >= box.x && x + width <= box.x + box.width;
  return isAcross && y - 1.25 * size >= box.y && y + size / 2 <= box.y + box.height;
}
