// How far a text reaches at the most, told without measuring it.
import type { Box, TextPrimitive } from '#types/scene.ts';

/** In any usual face these are narrower than two thirds of its height. */
const numberSigns = /^[\d.,:/()$€+\-\s]*$/;

/** Whether all of a text without effects surely lies in the box: hardly a letter is wider than its font is high. */
export function isSurelyWithin(item: TextPrimitive, box: Box): boolean {
  const { text, font } = item;
  const widest = (numberSigns.test(text) ? 0.8 : 1.2) * font.size * (font.scaleX ?? 1);
  return isWithin(item, text.length * (widest + Math.max(0, font.letterSpacing ?? 0)), box);
}

/** The same of a text that is so wide. */
export function isWithin({ x, y, font: { size } }: TextPrimitive, width: number, box: Box): boolean {
  const isAcross = x - size / 4 >= box.x && x + width <= box.x + box.width;
  return isAcross && y - 1.25 * size >= box.y && y + size / 2 <= box.y + box.height;
}
