// A table on a slide: rows of cells over a grid, and the style that colors it.
import type { Bevel, Effects, OuterShadow } from '#drawing/model/effects.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { ColorText, Fill, GradientPath, Outline, RelativeRect } from '#drawing/model/paint.ts';
import type { SlideTextLine, TextAlign, TextEffects } from '#drawing/model/text.ts';

export interface SlideTableBorder {
  readonly color?: ColorText;
  /** Absent: the thinnest line. */
  readonly widthPt?: number;
  /** From 0 (opaque) to 1. */
  readonly transparency?: number;
  readonly dashStyle?: string;
  readonly cap?: 'rnd' | 'sq';
  readonly compound?: Outline['compound'];
}

/** A text gradient as cells carry it. */
export interface CellTextGradient {
  readonly stops: readonly { readonly positionPct: number; readonly color: ColorText }[];
  readonly angleDeg: number;
  readonly path?: GradientPath;
  readonly fillToRect?: RelativeRect;
}

export interface CellLinkSpan {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
  readonly link: SlideLink;
}

export interface SlideTableCell {
  /** Paragraphs joined by line feeds, line breaks as vertical tabs. */
  readonly text: string;
  readonly paragraphs: readonly SlideTextLine[];
  /** Covered by a neighbor that spans over it. */
  readonly isMerged: boolean;
  readonly colspan: number;
  readonly rowspan: number;
  readonly fill?: Fill;
  readonly borderLeft?: SlideTableBorder;
  readonly borderRight?: SlideTableBorder;
  readonly borderTop?: SlideTableBorder;
  readonly borderBottom?: SlideTableBorder;
  readonly borderDiagonalDown?: SlideTableBorder;
  readonly borderDiagonalUp?: SlideTableBorder;
  /** The sides that are explicitly without a line. */
  readonly borderNone: {
    readonly left: boolean;
    readonly right: boolean;
    readonly top: boolean;
    readonly bottom: boolean;
  };
  readonly marginLeftPt?: number;
  readonly marginRightPt?: number;
  readonly marginTopPt?: number;
  readonly marginBottomPt?: number;
  readonly verticalAlign?: 'top' | 'middle' | 'bottom';
  readonly anchorCtr?: boolean;
  readonly textDirection?: string;
  readonly textOverflow?: 'clip' | 'overflow';

  // The values of all the cell's text where its runs agree.
  readonly fontName?: string;
  readonly fontSizePt?: number;
  readonly fontBold?: boolean;
  readonly fontItalic?: boolean;
  readonly fontUnderline?: boolean;
  readonly fontStrikethrough?: boolean;
  readonly textColor?: ColorText;
  readonly textAlign?: TextAlign;
  readonly textNoFill?: boolean;
  readonly textFillGradient?: CellTextGradient;
  readonly textOutlineColor?: ColorText;
  readonly textOutlineWidthPt?: number;
  readonly textOutlineDash?: string;
  readonly textShadow?: OuterShadow;
  readonly textEffects?: TextEffects;
  readonly lang?: string;
  readonly noProof?: boolean;

  readonly bevel?: Bevel;
  readonly hyperlink?: SlideLink;
  readonly hyperlinkSpans?: readonly CellLinkSpan[];
}

export interface SlideTableRow {
  /** In points. */
  readonly height: number;
  readonly cells: readonly SlideTableCell[];
}

export interface SlideTable {
  /** Column widths in points. */
  readonly columnWidths: readonly number[];
  readonly rowData: readonly SlideTableRow[];
  readonly firstRow: boolean;
  readonly lastRow: boolean;
  readonly firstCol: boolean;
  readonly lastCol: boolean;
  readonly bandRow: boolean;
  readonly bandCol: boolean;
  readonly rtl: boolean;
  readonly fill?: Fill;
  /** What the whole table throws around itself. */
  readonly effects?: Effects;
  readonly tableStyleId?: string;
  readonly tableStyle?: TableStyle;
}

/** The parts of a table style, from the widest to the narrowest: later ones win. */
export type TableStylePartName =
  | 'wholeTbl'
  | 'band1H'
  | 'band2H'
  | 'band1V'
  | 'band2V'
  | 'lastCol'
  | 'firstCol'
  | 'lastRow'
  | 'seCell'
  | 'swCell'
  | 'firstRow'
  | 'neCell'
  | 'nwCell';

export type TableStyleEdge = 'left' | 'right' | 'top' | 'bottom' | 'insideH' | 'insideV' | 'tl2br' | 'tr2bl';

export interface TableStyleLine {
  readonly none?: true;
  readonly color?: ColorText;
  readonly widthEmu?: number;
  readonly dash?: string;
  readonly compound?: Outline['compound'];
}

export interface TableStylePart {
  readonly text?: {
    readonly bold?: boolean;
    readonly italic?: boolean;
    readonly color?: ColorText;
    readonly font?: 'major' | 'minor';
  };
  readonly borders?: Partial<Readonly<Record<TableStyleEdge, TableStyleLine>>>;
  readonly fill?: Fill;
}

export interface TableStyle {
  readonly id: string;
  readonly name: string;
  readonly background?: Fill;
  readonly parts: Partial<Readonly<Record<TableStylePartName, TableStylePart>>>;
}
