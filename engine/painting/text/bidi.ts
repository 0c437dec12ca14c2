// Text of both directions: embedding levels, and the order in which pieces stand on a line.
import bidiFactory, { type Bidi } from 'bidi-js';

const rightToLeft =
  /[\u0590-\u08ff\u200f\u202b\u202e\u2067\ufb1d-\ufdff\ufe70-\ufeff]|[\ud802\ud803\ud83a\ud83b]/;

const letterToTheRight =
  /[\p{L}--[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]]/v;

let bidi: Bidi | undefined;

/** The package is written as a module whose types speak of a namespace. */
const makeBidi = bidiFactory as unknown as () => Bidi;

/** Whether the text has letters or marks of scripts that are written from right to left. */
export const hasRightToLeft = (text: string): boolean => rightToLeft.test(text);

/**
 * Whether the text goes on to the left: as its letters run, or as its paragraph does where it has letters of both
 * directions, or none.
 */
export function goesOnToTheLeft(text: string, isRightToLeft = false): boolean {
  const [toLeft, toRight] = [hasRightToLeft(text), letterToTheRight.test(text)];
  return toLeft === toRight ? isRightToLeft : toLeft;
}

/** The level of each code unit, in a paragraph that itself runs in one of the two directions. */
export function embeddingLevels(text: string, rtl: boolean): Uint8Array {
  bidi ??= makeBidi();
  return bidi.getEmbeddingLevels(text, rtl ? 'rtl' : 'ltr').levels;
}

/** The items' indexes from left to right: every stretch of a level or higher is reversed, from the highest down. */
export function levelOrder(levels: readonly number[]): number[] {
  const order = levels.map((_, index) => index);
  for (let level = Math.max(0, ...levels); level > 0; level--) {
    for (let at = 0; at < order.length; at++) {
      if (levels[order[at]!]! < level) continue;
      const from = at;
      while (at < order.length && levels[order[at]!]! >= level) at++;
      order.splice(from, at - from, ...order.slice(from, at).reverse());
    }
  }
  return order;
}

/** The text with its brackets turned round, as a line that runs from right to left shows them. */
export function mirrored(text: string): string {
  bidi ??= makeBidi();
  let shown = '';
  for (const character of text) shown += bidi.getMirroredCharacter(character) ?? character;
  return shown;
}
