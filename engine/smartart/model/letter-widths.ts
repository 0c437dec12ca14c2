// How wide text is where there are no fonts to ask: whoever reads a diagram has none at hand.

/** How wide a text is, in parts of its font size. */
export type TextWidths = (text: string, isBold: boolean) => number;

/** Of the sans serif that most diagrams use: the signs from the blank to the tilde, in thousandths of the font size. */
const regular = [
  226, 326, 401, 498, 507, 715, 682, 221, 303, 303, 498, 498, 250, 306, 252, 386, 507, 507, 507, 507, 507,
  507, 507, 507, 507, 507, 268, 268, 498, 498, 498, 463, 894, 579, 544, 533, 615, 488, 459, 631, 623, 252,
  319, 520, 420, 855, 646, 662, 517, 673, 543, 459, 487, 642, 567, 890, 519, 487, 468, 307, 386, 307, 498,
  498, 291, 479, 525, 423, 525, 498, 305, 471, 525, 229, 239, 455, 229, 799, 525, 527, 525, 525, 349, 391,
  335, 525, 452, 715, 433, 453, 395, 314, 460, 314, 498,
];
const bold = [
  226, 326, 438, 498, 507, 729, 705, 233, 312, 312, 498, 498, 258, 306, 267, 430, 507, 507, 507, 507, 507,
  507, 507, 507, 507, 507, 276, 276, 498, 498, 498, 463, 898, 606, 561, 529, 630, 488, 459, 637, 631, 267,
  331, 547, 423, 874, 659, 676, 532, 686, 563, 473, 495, 653, 591, 906, 551, 520, 478, 325, 430, 325, 498,
  498, 300, 494, 537, 418, 537, 503, 316, 474, 537, 246, 255, 480, 246, 813, 537, 538, 537, 537, 355, 399,
  347, 537, 473, 745, 459, 474, 397, 344, 475, 344, 498,
];

/** The same of Arial, as wide as which most other families are. */
const arial = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278,
  500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469,
  556, 333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500,
  278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584,
];
const boldArial = [
  278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 333, 333, 584, 584, 584, 611, 975, 722, 722, 722, 722, 667, 611, 778, 722, 278,
  556, 722, 611, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 333, 278, 333, 584,
  556, 333, 556, 611, 556, 611, 556, 333, 611, 611, 278, 278, 556, 278, 889, 611, 611, 611, 611, 389, 556,
  333, 611, 556, 778, 556, 556, 500, 389, 280, 389, 584,
];

/** How wide other families are beside the first, regular and bold. */
const families: readonly (readonly [names: RegExp, regular: number, bold: number])[] = [
  [/^(?:calibri|carlito|candara|corbel|gill sans)/i, 1, 1],
  [/narrow|condensed/i, 0.9, 0.94],
  [/^(?:cambria|caladea|times|liberation serif|garamond|constantia|bodoni|baskerville)/i, 1.04, 1.08],
  [/^(?:verdana|century gothic|montserrat|lucida|dejavu)/i, 1.26, 1.34],
  [/courier|consolas|\bmono\b/i, 1.4, 1.38],
];

/** For texts in a family; in the sans serif that most diagrams use without one. */
export function widthsIn(family: string | undefined): TextWidths {
  if (!family) return usualWidths;
  const known = families.find(([names]) => names.test(family));
  if (!known) return (text, isBold) => widthOf(text, isBold ? boldArial : arial);
  const [, regular, bold] = known;
  return (text, isBold) => usualWidths(text, isBold) * (isBold ? bold : regular);
}

export const usualWidths: TextWidths = (text, isBold) => widthOf(text, isBold ? bold : regular);

function widthOf(text: string, widths: readonly number[]): number {
  let width = 0;
  for (const letter of text.normalize('NFD')) {
    const code = letter.codePointAt(0)!;
    // Accents stand above their letters.
    if (code >= 0x300 && code < 0x370) continue;
    width += widths[code - 32] ?? (letter > '\u2e80' ? 1000 : 500);
  }
  return width / 1000;
}
