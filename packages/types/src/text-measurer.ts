// How layouts learn the size of text. Layouts of Word documents, worksheets and drawings take a
// measurer; the page, the main process and tests each have one of their own.
import type { SceneFont } from './scene.ts';

/** Ascent and descent are both positive, in the unit of the font's size. */
export interface FontMetrics {
  readonly ascent: number;
  readonly descent: number;
}

/** What a font file says of its lines, at the font's size. */
export interface FontTableMetrics extends FontMetrics {
  readonly lineGap: number;
}

export interface TextMeasurer {
  /** The advance width of the text, as the painter will draw it. */
  measure(text: string, font: SceneFont): number;
  /** The face's ascent and descent for this text, or nothing when they are unknown. */
  fontMetrics(font: SceneFont, text?: string): FontMetrics | undefined;
  fontTableMetrics?(font: SceneFont): FontTableMetrics | undefined;
  /** Whether the font's feature settings change what is measured here. */
  readonly appliesFontFeatures?: boolean;
}
