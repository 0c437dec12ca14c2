// The records of broken text: what a paragraph's runs become once they stand in lines.
// Lengths are in points. A line's x coordinates count from the left edge of the column that it stands in, so
// that indents, tabs and objects beside the text are already in them; y coordinates count from its top.
import type { SceneFont, SceneSource } from '#types/scene.ts';

/** A stretch of text in one look, as line breaking takes it. */
export interface TextRun {
  /** What is measured and drawn: `\n` ends the line, `\t` goes to the next tab stop. */
  readonly text: string;
  readonly font: SceneFont;
  /** A fixed width that replaces measuring; such a run never breaks. */
  readonly advance?: number;
  /** Points by which the text stands lower than its line. */
  readonly baselineShift?: number;
  /** Of an object in line with the text: how far it reaches above and below the baseline. */
  readonly extent?: LineExtent;
  /** A tab that leads to a place of the line instead of a tab stop. */
  readonly positionalTab?: PositionalTab;
  /** Its blanks count as ink where lines are aligned. */
  readonly significantWhitespace?: boolean;
  readonly source?: SceneSource;
}

export interface PositionalTab {
  readonly alignment: 'left' | 'center' | 'right';
  /** The place is counted in the column, or between the paragraph's indents. */
  readonly relativeTo: 'margin' | 'indent';
  readonly leader?: string;
}

export interface LineExtent {
  readonly ascent: number;
  readonly descent: number;
  /** What the font asks for between lines, half of it in each of them. */
  readonly leading?: number;
}

/** A piece of a run on one line: the whole run, or what line breaks and spaces of justified lines leave of it. */
export interface LinePiece<R extends TextRun = TextRun> {
  readonly run: R;
  /** Where the piece begins in its run's text. */
  readonly start: number;
  /** The characters of the run that it covers; soft hyphens among them show only at a line's end. */
  readonly text: string;
  readonly x: number;
  readonly width: number;
  /** Runs from right to left: its first character stands at its right end. */
  readonly rtl?: boolean;
  /** What fills a tab, such as a row of dots. */
  readonly leader?: string;
  /** The line breaks here inside a word, and shows this behind the text. */
  readonly hyphen?: string;
}

export interface TextLine<R extends TextRun = TextRun> {
  /** In the order in which they are read. */
  readonly runs: readonly LinePiece<R>[];
  /** Where the line's ink begins, and how wide it is without the blanks at its end. */
  readonly x: number;
  readonly width: number;
  /** From the line's top to its bottom, and down to its baseline. */
  readonly height: number;
  readonly baseline: number;
  /** The text goes on behind a line break that somebody set. */
  readonly manualBreak?: boolean;
}

/** The room that a line has, in the column's coordinates. */
export interface LineRoom {
  readonly start: number;
  readonly end: number;
}
