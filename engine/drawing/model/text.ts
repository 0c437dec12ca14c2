// The text of a shape: paragraphs as they are shown, each with its runs. A line break inside a paragraph
// stands as a vertical tab in its text.
//
// Fields that begin with `_` tell what the file states at that very place. Later steps fill in only what a
// paragraph or run did not state itself, and the writers need them to leave untouched markup as it was.
import type { InnerShadow, OuterShadow, Reflection } from '#drawing/model/effects.ts';
import type {
  ColorText,
  GradientPath,
  GradientStop,
  PictureTile,
  RelativeRect,
} from '#drawing/model/paint.ts';
import type { SlideLink } from './links.ts';

export type TextAlign =
  'left' | 'center' | 'right' | 'justify' | 'justifyLow' | 'distribute' | 'thaiDistribute';

export interface TextGradientFill {
  readonly gradientStops: readonly GradientStop[];
  /** Degrees; absent on path gradients. */
  readonly gradientAngle?: number;
  readonly gradientPath?: GradientPath;
  readonly gradientFillToRect?: RelativeRect;
}

export interface TextPatternFill {
  readonly preset: string;
  readonly foreground: ColorText;
  readonly background: ColorText;
}

export interface TextPictureFill {
  /** The relationship of the part that names the picture. */
  readonly rId?: string;
  /** That of the drawing (SVG) of which it is a picture. */
  readonly svgRelationshipId?: string;
  readonly imageData?: string;
  readonly imageContentType?: string;
  /** A new drawing as pixels, for programs that can't draw it. */
  readonly imageFallbackData?: string;
  readonly imageTileMode?: 'tile' | 'stretch';
  readonly imageTile?: PictureTile;
  readonly imageOpacity?: number;
  readonly imageRotateWithShape?: boolean;
}

/** Effects that stand beside the shadow of a run. */
export interface TextEffects {
  readonly glow?: { readonly color: ColorText; readonly radiusPt: number; readonly opacity?: number };
  readonly reflection?: Partial<Reflection>;
  readonly softEdgeRadiusPt?: number;
  readonly innerShadow?: InnerShadow;
}

/** How characters look. On a paragraph these are the values of its runs where all agree, else the first run's. */
export interface CharacterLook {
  /** Points. */
  readonly fontSize?: number;
  /** The Latin typeface, with theme references (`+mn-lt`) already looked up. */
  readonly fontName?: string;
  /** Which theme font the typeface came from. */
  readonly themeFontKind?: 'major' | 'minor';
  /** The typeface that the theme gave. */
  readonly themeFontResolved?: string;
  readonly eastAsianFontName?: string;
  readonly complexScriptFontName?: string;
  readonly symbolFont?: string;
  /** The typeface that the text had before its symbols were turned into Unicode characters. */
  readonly sourceFontName?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  /** The underline as DrawingML names it, such as `sng` or `wavyHeavy`. */
  readonly underlineStyle?: string;
  readonly underlineColor?: ColorText;
  readonly strikethrough?: boolean;
  readonly doubleStrikethrough?: boolean;
  readonly color?: ColorText;
  /** The theme slot of the color, such as `ACCENT_1`. */
  readonly themeColor?: string;
  readonly highlightColor?: ColorText;
  /** Percent of the font size by which the text is raised (positive) or lowered. */
  readonly baseline?: number;
  /** Points between characters. */
  readonly letterSpacing?: number;
  /** The smallest font size, in points, from which pairs are kerned. */
  readonly kerningMinPt?: number;
  readonly effectiveKerningMinPt?: number;
  readonly normalizeHeight?: boolean;
  readonly allCaps?: boolean;
  readonly smallCaps?: boolean;
  readonly textNoFill?: boolean;
  readonly textGradientFill?: TextGradientFill;
  readonly textPatternFill?: TextPatternFill;
  readonly textPictureFill?: TextPictureFill;
  readonly textOutlineColor?: ColorText;
  readonly textOutlineGradient?: TextGradientFill;
  readonly textOutlineWidthPt?: number;
  readonly textOutlineDash?: string;
  readonly textShadow?: OuterShadow;
  readonly textEffects?: TextEffects;
  readonly lang?: string;
  readonly altLang?: string;
  readonly noProof?: boolean;
}

/** What a run's own properties state: all else it has from its paragraph, its shape, the master or the theme. */
export interface OwnCharacters {
  readonly fontSize?: true;
  readonly fontName?: true;
  readonly bold?: true;
  readonly italic?: true;
  readonly underline?: true;
  readonly caps?: true;
  readonly kerning?: true;
  readonly color?: true;
  readonly fill?: true;
  readonly outline?: true;
}

export interface SlideTextRun extends CharacterLook {
  readonly text: string;
  /** An edit took its look away: what it has from its paragraph isn't written. */
  readonly isCleared?: true;
  readonly own?: OwnCharacters;
  readonly hyperlink?: SlideLink;
  /** `tx`: the linked text keeps its own color. */
  readonly hyperlinkColor?: 'tx';
  readonly hoverHyperlink?: SlideLink;
  /** The type of the field that the run shows, such as `slidenum` or `datetime1`. */
  readonly fieldType?: string;
  /** The markup of the equation that the run is; its text are the equation's letters. */
  readonly equation?: string;
  /** Which stored run of the paragraph this one is. */
  readonly _sourceRunIndex?: number;
}

export interface TabStop {
  readonly positionPt: number;
  readonly align: 'l' | 'ctr' | 'r' | 'dec';
}

/** How a paragraph is set. */
export interface ParagraphLook {
  readonly align?: TextAlign;
  readonly rtl?: boolean;
  readonly marginLeftPt?: number;
  readonly marginRightPt?: number;
  /** Of the first line; negative hangs. */
  readonly indentPt?: number;
  readonly defaultTabSizePt?: number;
  readonly tabStops?: readonly TabStop[];
  readonly spaceBeforePt?: number;
  readonly spaceAfterPt?: number;
  /** Percent of a line. */
  readonly spaceBeforePct?: number;
  readonly spaceAfterPct?: number;
  readonly lineSpacingPt?: number;
  /** Percent of single spacing. */
  readonly lineSpacingPct?: number;
  readonly bulletChar?: string;
  readonly bulletFont?: string;
  readonly bulletColor?: ColorText;
  readonly bulletSizePt?: number;
  /** Percent of the text's size. */
  readonly bulletSizePct?: number;
  /** The scheme of an automatic number, such as `arabicPeriod`. */
  readonly bulletNumberingFormat?: string;
  readonly bulletNumberingStartAt?: number;
  /** The number itself, as it is shown. */
  readonly bulletNumberText?: string;
  readonly bulletImageData?: string;
  readonly bulletImageContentType?: string;
  readonly bulletImageRId?: string;
  /** Its width by its height. */
  readonly bulletImageAspect?: number;
  readonly latinLineBreak?: boolean;
  readonly hangingPunctuation?: boolean;
  readonly eastAsianLineBreak?: boolean;
  readonly fontAlign?: 'auto' | 't' | 'ctr' | 'base' | 'b';
}

/** What a paragraph's own properties state. */
export interface OwnParagraph {
  readonly align?: true;
  readonly bullet?: true;
  readonly marginLeft?: true;
  readonly indent?: true;
  readonly lineSpacing?: true;
  readonly spaceBefore?: true;
  readonly spaceAfter?: true;
}

/** One paragraph. */
export interface SlideTextLine extends CharacterLook, ParagraphLook {
  readonly text: string;
  readonly own?: OwnCharacters & OwnParagraph;
  /** What the paragraph would have without its own: the alignment, and the left margin of each level. */
  readonly inherited?: {
    readonly align?: TextAlign;
    readonly levelMarginsPt?: readonly number[];
    /** How its characters look that state nothing themselves. */
    readonly characters?: CharacterLook;
  };
  /** The outline level, from 0. */
  readonly level: number;
  readonly runs: readonly SlideTextRun[];
  readonly hyperlink?: SlideLink;
  readonly hyperlinkColor?: 'tx';
  /** The stored paragraph has no properties for its mark. */
  readonly paragraphMarkAbsent?: boolean;
}

/** The look of one outline level, as a placeholder hands it to its paragraphs. */
export interface LevelStyle extends CharacterLook, ParagraphLook {
  readonly level: number;
}
