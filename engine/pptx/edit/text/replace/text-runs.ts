// Text as a flat list of runs, as translations and agents write it, in the words of the deck model.
import type { TabStop, TextAlign } from '#drawing/model/text.ts';
import type { ParagraphStyleLook } from '#pptx/edit/text/paragraphs/paragraph-values.ts';
import type { RunLook } from '#pptx/edit/text/runs/run-values.ts';

export interface TextRunFont {
  readonly name?: string | null;
  readonly color?: string | null;
  /** A slot of the theme; it wins over `color`. */
  readonly themeColor?: string | null;
  readonly highlightColor?: string | null;
  readonly textOutlineColor?: string | null;
  readonly textOutlineWidthPt?: number | null;
  readonly underline?: string | null;
  readonly size?: number | null;
  readonly baselinePct?: number | null;
  readonly bold?: boolean | null;
  readonly italic?: boolean | null;
  readonly strikethrough?: boolean | null;
  readonly doubleStrikethrough?: boolean | null;
  readonly subscript?: boolean | null;
  readonly superscript?: boolean | null;
  readonly allCaps?: boolean | null;
  readonly smallCaps?: boolean | null;
  readonly textNoFill?: boolean | null;
}

export interface TextRunParagraph {
  readonly horizontalAlignment?: string | null;
  readonly bulletFormatVisible?: boolean | null;
  readonly bulletChar?: string | null;
  readonly bulletFont?: string | null;
  readonly bulletColor?: string | null;
  readonly bulletNumberingFormat?: string | null;
  readonly bulletNumberingStartAt?: number | null;
  readonly bulletSizePt?: number | null;
  readonly bulletImageData?: string | null;
  readonly bulletImageContentType?: string | null;
  readonly bulletImageRId?: string | null;
  readonly indentLevel?: number | null;
  readonly marginLeftPt?: number | null;
  readonly marginRightPt?: number | null;
  readonly indentPt?: number | null;
  readonly spaceBeforePt?: number | null;
  readonly spaceAfterPt?: number | null;
  readonly spaceBeforePct?: number | null;
  readonly spaceAfterPct?: number | null;
  readonly lineSpacingPct?: number | null;
  readonly lineSpacingPt?: number | null;
  readonly defaultTabSizePt?: number | null;
  readonly tabStopsPt?: readonly number[] | null;
  readonly tabStops?: readonly TabStop[] | null;
  readonly latinLineBreak?: boolean | null;
  readonly hangingPunctuation?: boolean | null;
  readonly eastAsianLineBreak?: boolean | null;
  readonly fontAlign?: 'auto' | 't' | 'ctr' | 'base' | 'b' | null;
}

/** A stretch of text; a line feed in it ends a paragraph. */
export interface TextRun {
  readonly text: string;
  readonly font?: TextRunFont | null;
  readonly paragraph?: TextRunParagraph | null;
  /** A whole `a:rPr` element that is written instead of what `font` says. */
  readonly rPrOverride?: string | null;
}

/** The runs cut at their line ends; text that ends with one has no empty paragraph after it. */
export function groupRunsIntoParagraphs(runs: readonly TextRun[]): TextRun[][] {
  const paragraphs: TextRun[][] = [[]];
  for (const run of runs) {
    for (const [index, text] of run.text.split(/\r\n|\r|\n/).entries()) {
      if (index > 0) paragraphs.push([]);
      if (text !== '') paragraphs.at(-1)!.push({ ...run, text });
    }
  }
  while (paragraphs.at(-1)?.length === 0) paragraphs.pop();
  return paragraphs;
}

const stated = (values: object) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined && value !== null));

/** What a run's font says of its look. */
export function lookOfFont(font: TextRunFont | null | undefined): RunLook {
  if (!font) return {};
  const { underline, subscript, superscript, baselinePct } = font;
  const color = font.themeColor ? `theme:${font.themeColor}` : font.color;
  return stated({
    fontName: font.name,
    color,
    highlightColor: font.highlightColor,
    textOutlineColor: font.textOutlineColor,
    textOutlineWidthPt: font.textOutlineColor ? font.textOutlineWidthPt : undefined,
    underline: underline == null ? undefined : underline !== 'none',
    underlineStyle: underline === 'none' || underline === 'sng' ? undefined : underline,
    fontSize: font.size,
    baseline: baselinePct ?? (superscript ? 30 : subscript ? -25 : undefined),
    bold: font.bold,
    italic: font.italic,
    strikethrough: font.strikethrough,
    doubleStrikethrough: font.doubleStrikethrough,
    allCaps: font.allCaps,
    smallCaps: font.smallCaps,
    textNoFill: font.textNoFill || undefined,
  });
}

/** The look without the color that a font takes away: the inherited one shows again. */
export function withoutClearedColor<Look extends object>(
  look: Look,
  font: TextRunFont | null | undefined,
): Look {
  if (font?.color !== null || font.themeColor) return look;
  return Object.fromEntries(Object.entries(look).filter(([name]) => name !== 'color')) as Look;
}

/** What a run says of its paragraph. */
export function lookOfParagraph(paragraph: TextRunParagraph | null | undefined): ParagraphStyleLook {
  if (!paragraph) return {};
  const { horizontalAlignment, indentLevel, tabStopsPt, bulletFormatVisible: _, ...look } = paragraph;
  return stated({
    ...look,
    align: horizontalAlignment as TextAlign,
    level: indentLevel,
    tabStops: paragraph.tabStops ?? tabStopsPt?.map(positionPt => ({ positionPt, align: 'l' })),
  });
}
