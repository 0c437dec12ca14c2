// The sheets of labels and the envelopes that shops sell. All lengths are in twips.
import { tr } from '#types/tr.ts';

/**
 * Rows have no pitch of their own: labels touch from top to bottom, and only columns may have a
 * gap, which is `pitch` less `width`.
 */
export interface LabelSheet {
  readonly id: string;
  readonly name: string;
  readonly across: number;
  readonly down: number;
  readonly width: number;
  readonly height: number;
  /** From the left edge of a label to that of the next one. */
  readonly pitch: number;
  readonly page: { readonly width: number; readonly height: number };
  /**
   * From the upper edge of the paper to the first row.
   */
  readonly top: number;
  /**
   * From the left edge of the paper to the first column; the right margin is worked out from what
   * remains.
   */
  readonly side: number;
}

const letter = { width: 12240, height: 15840 };
const a4 = { width: 11906, height: 16838 };

/**
 * The order matters, since all six are plain numbers and a swap would still compile.
 */
type Measures = readonly [
  down: number,
  width: number,
  height: number,
  pitch: number,
  top: number,
  side: number,
];

const sheet = (
  id: string,
  size: string,
  page: LabelSheet['page'],
  across: number,
  [down, width, height, pitch, top, side]: Measures,
): LabelSheet => {
  // Compares the object itself, not its lengths: a sheet must be given the constant `a4`, or its
  // name will say Letter.
  const paper = page === a4 ? 'A4' : tr('Letter ¦paper');
  const name = tr('{size}, {count} on {paper}', { size, count: across * down, paper });
  return { id, name, across, down, width, height, pitch, page, top, side };
};

/**
 * The first sheet also serves for an id that isn't found. Rows have to fit the paper: for
 * "letter30", 720 + 10 × 1440 = 15120 of 15840.
 */
export const labelSheets: readonly LabelSheet[] = [
  sheet('letter30', '2⅝ × 1 in', letter, 3, [10, 3780, 1440, 3960, 720, 270]),
  sheet('letter20', '4 × 1 in', letter, 2, [10, 5760, 1440, 6030, 720, 225]),
  sheet('letter14', '4 × 1⅓ in', letter, 2, [7, 5760, 1920, 6030, 1200, 225]),
  sheet('letter10', '4 × 2 in', letter, 2, [5, 5760, 2880, 6030, 720, 225]),
  sheet('letter6', '4 × 3⅓ in', letter, 2, [3, 5760, 4800, 6030, 720, 225]),
  sheet('a4-24', '70 × 37 mm', a4, 3, [8, 3969, 2098, 3969, 28, 0]),
  sheet('a4-21', '63.5 × 38.1 mm', a4, 3, [7, 3600, 2160, 3744, 859, 408]),
  sheet('a4-14', '99.1 × 38.1 mm', a4, 2, [7, 5618, 2160, 5760, 859, 264]),
  sheet('a4-8', '99.1 × 67.7 mm', a4, 2, [4, 5618, 3838, 5760, 743, 264]),
];

export interface EnvelopeSize {
  readonly id: string;
  readonly name: string;
  readonly width: number;
  readonly height: number;
  /** By which printers know the paper. */
  readonly code: number;
}

/**
 * Width is the longer side, as envelopes are written in landscape. The first size stands in for an
 * unknown id.
 */
export const envelopeSizes: readonly EnvelopeSize[] = [
  { id: 'long', name: '9½ × 4⅛ in', width: 13680, height: 5940, code: 20 },
  { id: 'personal', name: '6½ × 3⅝ in', width: 9360, height: 5220, code: 38 },
  { id: 'monarch', name: '7½ × 3⅞ in', width: 10800, height: 5580, code: 37 },
  { id: 'dl', name: 'DL, 220 × 110 mm', width: 12474, height: 6237, code: 27 },
  { id: 'c5', name: 'C5, 229 × 162 mm', width: 12984, height: 9185, code: 28 },
  { id: 'c6', name: 'C6, 162 × 114 mm', width: 9185, height: 6463, code: 31 },
];
