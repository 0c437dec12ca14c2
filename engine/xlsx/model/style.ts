// How a cell looks: the resolved format that painting reads, and the change of a format that commands make.

/** A color as "#RRGGBB". */
export type Color = string;

/** A color as the user chose it: a slot of the theme (with a tint from -1 to 1), a fixed one, or the window's. */
export type ColorChoice = { readonly theme: number; readonly tint?: number } | Color | 'automatic';

export type Underline = 'single' | 'double' | 'singleAccounting' | 'doubleAccounting';

export interface CellFont {
  readonly family: string;
  /** In points. */
  readonly size: number;
  /** Nothing stands for the window's text color. */
  readonly color?: Color;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: Underline;
  readonly strike?: boolean;
  readonly verticalAlign?: 'superscript' | 'subscript';
  /** The theme's font that this one follows. */
  readonly scheme?: 'major' | 'minor';
}

export type BorderLine =
  | 'thin'
  | 'medium'
  | 'thick'
  | 'hair'
  | 'dotted'
  | 'dashed'
  | 'double'
  | 'dashDot'
  | 'dashDotDot'
  | 'mediumDashed'
  | 'mediumDashDot'
  | 'mediumDashDotDot'
  | 'slantDashDot';

export interface Border {
  readonly line: BorderLine;
  /** Nothing stands for the window's text color. */
  readonly color?: Color;
}

export interface Borders {
  readonly left?: Border;
  readonly right?: Border;
  readonly top?: Border;
  readonly bottom?: Border;
  /** One line for both diagonals; which of them are drawn is told beside it. */
  readonly diagonal?: Border;
  readonly diagonalUp?: boolean;
  readonly diagonalDown?: boolean;
}

export interface GradientStop {
  readonly position: number;
  readonly color: Color;
}

export type Fill =
  | { readonly kind: 'solid'; readonly color: Color }
  | {
      readonly kind: 'pattern';
      /** The stored name, such as "darkGrid" or "gray125". */
      readonly pattern: string;
      readonly foreground?: Color;
      readonly background?: Color;
    }
  | { readonly kind: 'linear'; readonly degrees: number; readonly stops: readonly GradientStop[] }
  | {
      readonly kind: 'path';
      /** Where the inner rectangle lies, as shares of the cell. */
      readonly left: number;
      readonly right: number;
      readonly top: number;
      readonly bottom: number;
      readonly stops: readonly GradientStop[];
    };

export type HorizontalAlignment =
  'general' | 'left' | 'center' | 'right' | 'fill' | 'justify' | 'centerContinuous' | 'distributed';
export type VerticalAlignment = 'top' | 'center' | 'bottom' | 'justify' | 'distributed';

export interface CellStyle {
  /** The number format's code, "General" for General. */
  readonly numberFormat: string;
  /** The id of the built-in format; these follow the user's region. */
  readonly builtinNumberFormat?: number;
  readonly font: CellFont;
  readonly fill?: Fill;
  readonly borders: Borders;
  readonly horizontal: HorizontalAlignment;
  readonly vertical: VerticalAlignment;
  readonly wrap: boolean;
  readonly shrinkToFit: boolean;
  readonly indent: number;
  /** Degrees counterclockwise from -90 to 90, or "stacked" for letters one below another. */
  readonly textRotation: number | 'stacked';
  readonly readingOrder?: 'leftToRight' | 'rightToLeft';
  readonly justifyLastLine: boolean;
  readonly protection: { readonly locked: boolean; readonly hidden: boolean };
  /** The text was typed behind an apostrophe: it is text whatever it looks like. */
  readonly quotePrefix: boolean;
  /** TRUE and FALSE show as a box to be ticked. */
  readonly checkbox?: true;
  /** Other programs show the arrow of a PivotTable's field only where the format says so. */
  readonly pivotButton?: true;
}

/**
 * A change of a cell's format: what it doesn't name stays. A patch is never changed once made. `null` takes away what
 * the format has: a fill, a border side.
 */
export interface StylePatch {
  readonly numberFormat?: string;
  /** With `numberFormat`: the built-in id when the code is a built-in one. */
  readonly numberFormatBuiltin?: number;
  readonly font?: {
    readonly family?: string;
    readonly size?: number;
    readonly color?: ColorChoice;
    readonly bold?: boolean;
    readonly italic?: boolean;
    readonly underline?: Underline | null;
    readonly strike?: boolean;
    readonly verticalAlign?: 'superscript' | 'subscript' | null;
    readonly scheme?: 'major' | 'minor' | null;
  };
  readonly borders?: {
    readonly [side in 'left' | 'right' | 'top' | 'bottom' | 'diagonal']?: {
      readonly line: BorderLine;
      readonly color?: ColorChoice;
    } | null;
  } & { readonly diagonalUp?: boolean; readonly diagonalDown?: boolean };
  /** A solid fill. */
  readonly fill?: ColorChoice | null;
  readonly pattern?: {
    readonly pattern: string;
    readonly foreground?: ColorChoice;
    readonly background?: ColorChoice;
  };
  readonly gradient?: {
    readonly degrees?: number;
    readonly path?: {
      readonly left: number;
      readonly right: number;
      readonly top: number;
      readonly bottom: number;
    };
    readonly stops: readonly { readonly position: number; readonly color: ColorChoice }[];
  };
  readonly horizontal?: HorizontalAlignment;
  readonly vertical?: VerticalAlignment;
  readonly wrap?: boolean;
  readonly shrinkToFit?: boolean;
  readonly indent?: number;
  readonly textRotation?: number | 'stacked';
  readonly readingOrder?: 'leftToRight' | 'rightToLeft' | null;
  readonly justifyLastLine?: boolean;
  readonly protection?: { readonly locked?: boolean; readonly hidden?: boolean };
  readonly quotePrefix?: boolean;
  readonly checkbox?: boolean;
  readonly pivotButton?: boolean;
  /** The named cell style that the format follows from now on. */
  readonly cellStyle?: CellStyleLink;
}

export interface CellStyleLink {
  readonly name: string;
  /** Nothing for a style that somebody made. */
  readonly builtinId?: number;
  /** What the style says of its cells. */
  readonly defines: Readonly<Record<'font' | 'fill' | 'border' | 'numberFormat', boolean>> & {
    readonly alignment?: boolean;
    readonly protection?: boolean;
  };
}
