// A paragraph with its resolved properties. Lengths are in points unless a field says otherwise.
import type { ParagraphBorders } from './borders.ts';
import type { Font } from './font.ts';
import type { LeftOut, LookChange, RevisionMark, ShadingPattern, WordTextRun } from './run.ts';
import type { SourceRef } from './source-ref.ts';

export interface WordParagraph {
  readonly kind: 'paragraph';
  readonly source: SourceRef;
  /** The content in order; a shown list label is the first run. Empty for an empty paragraph. */
  readonly runs: readonly WordTextRun[];
  /** The stored paragraphs that a view shows as this one, where it leaves out the ends between them. */
  readonly joined?: readonly JoinedPart[];
  readonly style: ParagraphStyle;
  /** The paragraph mark's font: the height of an empty paragraph. */
  readonly paragraphMarkFont: Font;
  /** Which list counts the paragraph, and at which level. */
  readonly listItem?: { readonly list: string; readonly level: number };
  /** The list label as drawn. */
  readonly listMarker?: string;
  /** The counter's value, where the label shows one. */
  readonly listValue?: number;
  readonly listNumbers?: ListNumberTexts;
  /** The level's number format, `none` where it draws nothing. */
  readonly listFormat?: string;
  /** Its bookmarks, by which references find its number and page. */
  readonly bookmarks?: readonly string[];
  /** How the label stands at its place; at its start when absent. */
  readonly listAlignment?: 'center' | 'right';
  readonly hiddenMark?: boolean;
  readonly hasInlineDrawing?: boolean;
  readonly hasAnchoredDrawing?: boolean;
  /** The tracked changes in which floating objects came or went. */
  readonly objectChanges?: readonly RevisionMark[];
  /** What the view makes of them, where it isn't how they are stored. */
  readonly objectView?: string;
  /** The height that undrawn inline objects take from the line. */
  readonly unrenderedInlineDrawingHeight?: number;
  /** A page break stands in the paragraph and ends it. */
  readonly pageBreakAfter?: boolean;
  /** The page break stands before the paragraph's pictures. */
  readonly pageBreakBeforePictures?: boolean;
  /** A column break stands in the paragraph and ends it. */
  readonly columnBreakAfter?: boolean;
  readonly markRevision?: RevisionMark;
  /** All of its text, where the view leaves that out. */
  readonly goneText?: readonly LeftOut[];
  /** Somebody changed how the paragraph is set; this is how it was before. */
  readonly settingChange?: LookChange & { readonly style: ParagraphStyle; readonly isListed: boolean };
}

/** What a numbered paragraph's label says, for references to it. */
export interface ListNumberTexts {
  /** The level's own part of the label, and the label with the levels above it. */
  readonly own: string;
  readonly full: string;
  /** The same without words and trailing marks. */
  readonly ownNumber: string;
  readonly fullNumber: string;
}

export interface JoinedPart {
  readonly source: SourceRef;
  /** Where its text begins in that of the whole. */
  readonly start: number;
}

/** The length of a paragraph's text, as offsets count it. */
export function paragraphLength({ runs, joined }: WordParagraph): number {
  const last = runs.findLast(run => !run.numberingMarker && !run.numberingMarkerTab);
  return last ? (last.source.offset ?? 0) + last.text.length : (joined?.at(-1)?.start ?? 0);
}

export interface ParagraphStyle {
  readonly styleId?: string;
  /** Indents; of a right-to-left paragraph they are its start and end. */
  readonly left: number;
  readonly right: number;
  /** A hanging indent is negative. */
  readonly firstLine: number;
  /** The first line's indent is as wide as so many of the paragraph's characters, and no length is stored with it. */
  readonly firstLineCharacters?: number;
  readonly before: number;
  readonly after: number;
  /** `auto`: in 240ths of a line; `exact` and `atLeast`: in twentieths of a point. */
  readonly line: number;
  readonly lineRule: 'auto' | 'exact' | 'atLeast';
  readonly contextualSpacing?: boolean;
  readonly keepNext?: boolean;
  readonly keepLines?: boolean;
  /** On unless `false`. */
  readonly widowControl?: boolean;
  readonly pageBreakBefore?: boolean;
  readonly suppressAutoHyphens?: boolean;
  readonly suppressLineNumbers?: boolean;
  readonly align: 'left' | 'center' | 'right' | 'start' | 'end';
  readonly justify?: boolean;
  /** The stored kind of justification: `both`, `distribute`, `thaiDistribute`, a kashida width … */
  readonly justification?: string;
  /** The paragraph runs from right to left. */
  readonly bidi?: boolean;
  readonly tabs: readonly TabStop[];
  readonly borders?: ParagraphBorders;
  /** What its shading paints, as `#rrggbb`. */
  readonly shading?: string;
  readonly shadingPattern?: ShadingPattern;
  readonly frame?: TextFrame;
  readonly dropCap?: DropCap;
  /** 0 to 8; absent for body text. */
  readonly outlineLevel?: number;
  /** Lines keep to the section's grid unless `false`. */
  readonly snapToGrid?: boolean;
  /** Where characters of different heights stand in a line: `top`, `center`, `baseline`, `bottom`, `auto`. */
  readonly textAlignment?: string;
  /** Punctuation may hang over the right margin unless `false`. */
  readonly overflowPunctuation?: boolean;
  /** Space is added between Latin and East Asian text, and between digits and it, unless `false`. */
  readonly autoSpaceLatin?: boolean;
  readonly autoSpaceDigits?: boolean;
  /** East Asian line-start and line-end rules hold unless `false`. */
  readonly kinsoku?: boolean;
  readonly wordWrap?: boolean;
  readonly mirrorIndents?: boolean;
  /** `before` or `after` come from automatic (web page) spacing. */
  readonly beforeAuto?: boolean;
  readonly afterAuto?: boolean;
  /** `before` or `after` are counted in lines of the page's grid; where it has none, they are right as they are. */
  readonly beforeLines?: number;
  readonly afterLines?: number;
}

export interface TabStop {
  /** From the text column's edge. */
  readonly position: number;
  /** How text stands at it; `bar` draws a line and stops nothing. */
  readonly alignment: 'left' | 'center' | 'right' | 'decimal' | 'bar' | 'num';
  readonly leader?: 'dot' | 'hyphen' | 'underscore' | 'heavy' | 'middleDot';
}

/** The frame that a paragraph stands in, outside the text flow. */
export interface TextFrame {
  /** `page`, `margin`, or else the text column. */
  readonly hAnchor: string;
  /** `page`, `text`, or else the margin. */
  readonly vAnchor: string;
  readonly x: number;
  readonly y: number;
  readonly xAlign?: string;
  readonly yAlign?: string;
  readonly width?: number;
  readonly height?: number;
  readonly heightRule?: 'exact' | 'atLeast' | 'auto';
  /** Clear distances around it. */
  readonly hSpace: number;
  readonly vSpace: number;
  readonly wrap?: string;
}

export interface DropCap {
  readonly mode: 'drop' | 'margin';
  /** Lines of the following text that the capital spans. */
  readonly lines: number;
  /** Between the capital and that text. */
  readonly hSpace: number;
}
