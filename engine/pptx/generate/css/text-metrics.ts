// How wide and high text is where no font can be asked.
import { numericCss } from './declarations.ts';

export interface TextWidthMetrics {
  measureTextWidthPt(text: string, fontName: string, fontSizePt: number): number;
}

/** The advances of a usual sans-serif face from the blank on, in thousandths of an em. */
const advances =
  '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 278 278 584 584 584 556 1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 667 778 722 667 611 722 667 944 667 667 611 278 278 278 469 556 333 556 556 500 556 556 278 556 556 222 222 500 222 833 556 556 556 556 333 500 278 556 500 722 500 500 500 334 260 334 584'
    .split(' ')
    .map(Number);
const usualAdvance = 556;
/** From here on most characters fill a square. */
const firstWide = 0x2e80;

const advanceOf = (character: string) => {
  const code = character.codePointAt(0)!;
  return code >= firstWide ? 1000 : (advances[code - 32] ?? usualAdvance);
};

/** How wide a family sets text beside that face. */
const familyScales: readonly (readonly [RegExp, number])[] = [
  [/calibri|carlito|segoe/i, 0.91],
  [/times|garamond|cambria|georgia|palatino/i, 0.92],
  [/narrow|condensed/i, 0.82],
  [/courier|consolas|mono/i, 1.25],
];
const familyScale = (fontName: string) => familyScales.find(([name]) => name.test(fontName))?.[1] ?? 1;

const createHeuristicMetrics = ({
  widthScale = 1,
}: {
  readonly widthScale?: number;
} = {}): TextWidthMetrics => ({
  measureTextWidthPt(text, fontName, fontSizePt) {
    let width = 0;
    for (const character of text) width += advanceOf(character);
    return (width / 1000) * fontSizePt * familyScale(fontName) * widthScale;
  },
});

export const heuristicMetrics = createHeuristicMetrics();

export function cssLineHeightPx(value: string | undefined, fontSizePx: number): number {
  const text = value?.trim() ?? '';
  const number = Number.parseFloat(text);
  if (text === '' || Number.isNaN(number)) return 1.2 * fontSizePx;
  if (text.endsWith('%')) return (number / 100) * fontSizePx;
  return /^-?[\d.]+(?:em)?$/i.test(text) ? number * fontSizePx : numericCss(text);
}
