// A line of a paragraph as it was laid out.

import type { TextPlace } from '#lines/fill-line.ts';
import type { TextLine } from '#lines/text-line.ts';
import type { LayoutRun } from './layout-run.ts';

export interface WordLine extends TextLine<LayoutRun> {
  /** Where its text begins, and where the next line goes on. */
  readonly from: TextPlace;
  readonly next: TextPlace;
  /** The height that its text shows; line spacing adds room below it that may reach beyond a page's text. */
  readonly shown: number;
  /** The gap that its faces ask for between lines: the lowest part of what it shows, without letters. */
  readonly lineGap: number;
  /** The text is over behind this line. */
  readonly last: boolean;
}
