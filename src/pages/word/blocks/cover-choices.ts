// Small pictures of the ready-made cover pages.
import type { CoverDesign } from '#docx/edit/blocks/cover-designs.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

/**
 * A bar that stands for a line of text; `x` and `y` are its upper left corner in the 54 × 72 page
 * drawn below.
 */
const words = (x: number, y: number, width: number, color: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="4" rx="1" fill="${color}"/>`;
/**
 * Two lines of small print, the second shorter and 7 lower: `small(8, 58)` draws bars at 58 and
 * 65, and the last ends at 69, still on the page.
 */
const small = (x: number, y: number) => words(x, y, 16, '#a8afb8') + words(x, y + 7, 10, '#c8ccd2');
const accent = '#4472c4';

/**
 * The `Record` type makes a new `CoverDesign` without a picture here a type error.
 */
const pictures: Readonly<Record<CoverDesign, readonly [label: string, svg: string]>> = {
  plain: [
    tr('Plain'),
    `${words(8, 26, 34, '#333')}<rect x="8" y="34" width="38" height="1.5" fill="${accent}"/>${small(8, 58)}`,
  ],
  band: [
    tr('Band'),
    `<rect x="6" y="16" width="42" height="20" fill="${accent}"/>${words(10, 24, 28, '#fff')}${small(8, 58)}`,
  ],
  frame: [
    tr('Frame'),
    `<rect x="8" y="20" width="38" height="22" fill="none" stroke="${accent}" stroke-width="1.5"/>${words(14, 29, 26, '#333')}${small(19, 58)}`,
  ],
  side: [
    tr('Side'),
    `<rect x="6" y="6" width="9" height="60" fill="${accent}"/>${words(19, 28, 28, '#333')}${small(19, 42)}`,
  ],
};

/**
 * Each key becomes the `design` that `cover.insert` gets. The SVG has to be encoded, because the
 * `#` of a colour would otherwise end the data address and begin a fragment.
 */
export const coverChoices: readonly Choice[] = Object.entries(pictures).map(([value, [label, svg]]) => ({
  value,
  label,
  picture: `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 54 72" width="54" height="72"><rect x=".5" y=".5" width="53" height="71" fill="#fff" stroke="#c8ccd2"/>${svg}</svg>`,
  )}`,
}));
