// What decides how much text a line takes and where its pieces stand.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { TabRules } from './tab-stops.ts';

export interface LineRules {
  readonly measure: TextMeasurer;
  readonly tabs: TabRules;
  readonly align?: 'left' | 'center' | 'right';
  /** The width of the column that the line stands in. */
  readonly column?: number;
  /** Blanks grow until the line fills its room; the last line stays as it is. */
  readonly justify?: boolean;
  /** The last line, and lines behind which somebody set a break, are filled too. */
  readonly justifyLast?: boolean;
  readonly justifyBreaks?: boolean;
  /**
   * The column's width, of a paragraph that runs from right to left: room, indents and tabs then count from its
   * right edge, while the line's own coordinates always count from its left.
   */
  readonly mirrorAt?: number;
  /** No line may end at an optional hyphen. */
  readonly unhyphenated?: boolean;
  /** The places in an atom of the text, by its index, behind which its word may go on in the next line. */
  readonly hyphenate?: (atom: number) => readonly number[];
  /** Room at a line's end that is left as it is instead of breaking a word. */
  readonly hyphenationZone?: number;
  /** Blanks of filled lines may shrink to this share of their width when one more word fits by that. */
  readonly leastBlank?: number;
  /** East Asian punctuation of filled lines may shrink to half its width when one more letter fits by that. */
  readonly narrowsPunctuation?: boolean;
}
