// How layouts learn the size of text. Layouts of Word documents, worksheets and drawings take a
// measurer; the page, the main process and tests each have one of their own.
import type { SceneFont } from './scene.ts';

/** Ascent and descent are both positive, in the unit of the font's size. */
export interface FontMetrics {
  readonly ascent: number;
  readonly descent: number;
}

/**
 * What a font file says of its lines, at the font's size. Ascent and descent each hold half of the line gap
 * already: together they are the height of a line.
 */
export interface FontTableMetrics extends FontMetrics {
  readonly lineGap: number;
}

/**
 * Widths leave out the font's `scaleX`, which layouts apply themselves. Whoever keeps widths may key them by
 * the measurer itself. Every member but `measure` may be missing, or answer nothing.
 */
export interface TextMeasurer {
  /** The advance width of the text, with letter spacing and with kerning unless the font turns it off. */
  measure(text: string, font: SceneFont): number;
  /** The face's ascent and descent for this text, or nothing when they are unknown. */
  fontMetrics(font: SceneFont, text?: string): FontMetrics | undefined;
  fontTableMetrics?(font: SceneFont): FontTableMetrics | undefined;
  /** The width of a single character as the face gives it: unkerned and without letter spacing. */
  glyphAdvance?(character: string, font: SceneFont): number | undefined;
  /** How far the letters of this text themselves reach above and below the baseline. */
  inkHeight?(text: string, font: SceneFont): FontMetrics | undefined;
  /** How far the face reaches below the baseline, in ems. */
  fontDescender?(font: SceneFont): number | undefined;
  /** Where a line through the text lies above the baseline, and how thick it is, in ems. */
  strikeoutMetrics?(font: SceneFont): { readonly position: number; readonly size: number } | undefined;
  /** Whether the font's feature settings change what is measured here. */
  readonly appliesFontFeatures?: boolean;
}
