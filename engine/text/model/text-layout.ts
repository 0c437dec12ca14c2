// The records of laid-out slide text. Drawing, carets and selections all read the same ones.
//
// A text body is set in a plane of its own: x runs along its lines, y from line to line, both in points from the
// corner where reading begins. `plane` leads from there to the shape's upright box; for plain text it only moves.

import type { TextPictureFill } from '#drawing/model/text.ts';
import type { MathBox } from '#math/layout/math-box.ts';
import type { Matrix, SceneFont, TextPrimitive } from '#types/scene.ts';

export interface EquationBox extends MathBox {
  /** It stands on a line of its own. */
  readonly isDisplay: boolean;
  /** Where on that line. */
  readonly align: 'left' | 'center' | 'right';
  /** The equation without its number, and this. */
  readonly numbered?: { readonly equation: MathBox; readonly number: MathBox };
}

/** A stretch of a paragraph in one look: a run, or the part of it that one typeface shows. */
export interface TextSpan {
  /** The run's place in its paragraph; the span of an empty paragraph has none. */
  readonly run?: number;
  /** Where it begins in the paragraph's text. */
  readonly start: number;
  readonly text: string;
  readonly font: SceneFont;
  /** What the text counts as where lines get their height: raised and small text doesn't make them lower. */
  readonly lineSize: number;
  /** Points by which the text stands above its line. */
  readonly raise?: number;
  readonly highlight?: string;
  /** Shows in the letters in the place of their color. */
  readonly picture?: { readonly uri: string; readonly fill: TextPictureFill };
  readonly hyperlink?: TextPrimitive['hyperlink'];
  /** How characters are shown where that isn't what is stored. */
  readonly shownAs?: ShownAs;
}

export type ShownAs =
  | { readonly kind: 'capitals' }
  /** Of a font whose letters are signs. */
  | { readonly kind: 'symbols'; readonly font: string }
  /** A field: its text is shown and broken as a whole. */
  | { readonly kind: 'field'; readonly text: string }
  /** Letters that stand upright, one below the other. */
  | { readonly kind: 'stacked' }
  | {
      readonly kind: 'equation';
      readonly box: EquationBox;
      /** Of a part of one that takes several lines: where the whole begins in the text. */
      readonly equationStart?: number;
      /** Another part follows, which may stand on the next line. */
      readonly goesOn?: boolean;
    };

/** What one span leaves on one line. */
export interface LinePiece {
  readonly span: TextSpan;
  /** The part of the paragraph's text that it covers. */
  readonly start: number;
  readonly end: number;
  /** As it is drawn. */
  readonly text: string;
  readonly x: number;
  readonly width: number;
  /** Runs from right to left: its first character stands at its right end. */
  readonly rtl?: boolean;
  /** Replaces the span's font where a filled line spreads its letters. */
  readonly font?: SceneFont;
  /** The gap that such a font leaves behind the line's last letter, beyond the piece's width. */
  readonly lastGap?: number;
}

/** The bullet, number or picture in front of a paragraph. */
export type Marker =
  | { readonly kind: 'text'; readonly text: string; readonly font: SceneFont; readonly width: number }
  | { readonly kind: 'picture'; readonly uri: string; readonly width: number; readonly height: number };

export interface TextLine {
  /** The part of the paragraph's text on this line, with the blanks or the break at its end. */
  readonly start: number;
  readonly end: number;
  /** In the order in which they are read. */
  readonly pieces: readonly LinePiece[];
  /** Where its ink begins and how wide it is, blanks at the end left out. */
  readonly x: number;
  readonly width: number;
  readonly height: number;
  /** Below the line's top. */
  readonly baseline: number;
  readonly marker?: {
    readonly x: number;
    readonly shown: Marker;
    /** The paragraph is empty: only who types into it sees its bullet. */
    readonly waits?: true;
  };
}

/** One paragraph in a column of a given width. */
export interface SetParagraph {
  readonly lines: readonly TextLine[];
  readonly spaceBefore: number;
  readonly spaceAfter: number;
  readonly rtl: boolean;
}

/** A line where it stands in the body's plane. */
export interface PlacedLine {
  /** The paragraph's place in the body. */
  readonly paragraph: number;
  readonly line: TextLine;
  /** The left edge of the line's column, and the line's top. */
  readonly x: number;
  readonly y: number;
  readonly rtl: boolean;
}

/** Text that follows a curve or fills the room between two. */
export interface TextBend {
  /** Where a point of the line, as it lies in the body's plane, shows in the shape's upright box. */
  at(line: PlacedLine, x: number, y: number): readonly [x: number, y: number];
  /**
   * Of letters that stand on a curve, each as it is: where that curve ends for the line. Letters beyond aren't shown.
   * Without it, letters bend with the room.
   */
  readonly endOf?: (line: PlacedLine) => number;
}

export interface TextLayout {
  /** In reading order; every paragraph has at least one. */
  readonly lines: readonly PlacedLine[];
  /** The room that the body has in its plane. */
  readonly width: number;
  readonly height: number;
  /** How high the text is. */
  readonly textHeight: number;
  readonly plane: Matrix;
  /** Leads to the shape's box in the place of the plane. */
  readonly bend?: TextBend;
  /** Ideographs stand upright while the line runs down the page. */
  readonly upright?: boolean;
  /** What happens to lines that the room has no place for; without it they are shown all the same. */
  readonly overflow?: 'clip' | 'ellipsis';
  /** Lines that are cut off below may reach out at the sides. */
  readonly reachesOut?: boolean;
}
