// The records of an equation: what layout lays out, and what an editor finds its places in.

/** Where a node begins among the items of its argument, which the path of the argument's element names. */
export interface MathStop {
  /** Indexes of child elements from the equation inwards, such as `0.3.1`; empty for the equation itself. */
  readonly argument: string;
  readonly index: number;
}

export interface MathFont {
  /** Points, as the file states them; scripts are drawn smaller. */
  readonly size: number;
  readonly family: string;
  readonly italic: boolean;
  readonly bold: boolean;
  readonly color?: string;
  /** A line under the letters, or through them. */
  readonly line?: LetterLine;
}

export type LetterLine = 'under' | 'through';

export type LetterStyle = 'plain' | 'italic' | 'bold' | 'boldItalic';

interface Placed {
  readonly stop?: MathStop;
}

interface Structure extends Placed {
  /** That of the signs which the structure draws itself. */
  readonly font: MathFont;
}

export interface MathRow extends Placed {
  readonly kind: 'row';
  readonly items: readonly MathNode[];
  /** The path of an argument without content, in which a caret can stand all the same. */
  readonly argument?: string;
  /** Of such an argument: that of what will be typed there. */
  readonly font?: MathFont;
}

export interface MathText extends Placed {
  readonly kind: 'text';
  readonly text: string;
  readonly font: MathFont;
  readonly style: LetterStyle;
  /** Words between formulas rather than letters of them. */
  readonly normal: boolean;
}

/** An argument that is still to be filled. */
export interface MathPlaceholder extends Structure {
  readonly kind: 'placeholder';
  /** It may stay empty: nothing shows there, and it takes no room. */
  readonly isQuiet?: boolean;
}

export interface MathFraction extends Structure {
  readonly kind: 'fraction';
  readonly shape: 'bar' | 'noBar' | 'skewed' | 'linear';
  readonly numerator: MathNode;
  readonly denominator: MathNode;
  /** Within another fraction it is smaller, also on lines of its own. */
  readonly isSmallWithin?: boolean;
}

export interface MathScripts extends Structure {
  readonly kind: 'scripts';
  readonly base: MathNode;
  readonly sub?: MathNode;
  readonly sup?: MathNode;
  /** The scripts stand before the base. */
  readonly pre?: boolean;
}

export interface MathRadical extends Structure {
  readonly kind: 'radical';
  readonly body: MathNode;
  readonly degree?: MathNode;
}

export interface MathDelimiters extends Structure {
  readonly kind: 'delimiters';
  /** Either may be empty. */
  readonly open: string;
  readonly close: string;
  readonly separator: string;
  readonly parts: readonly MathNode[];
  /** They are as high as what stands between them. */
  readonly grows: boolean;
}

export interface MathOperator extends Structure {
  readonly kind: 'operator';
  readonly sign: string;
  readonly sub?: MathNode;
  readonly sup?: MathNode;
  readonly body: MathNode;
  /** The limits stand above and below the sign rather than behind it. */
  readonly limitsAround: boolean;
}

export interface MathLimit extends Structure {
  readonly kind: 'limit';
  readonly base: MathNode;
  readonly limit: MathNode;
  readonly side: 'above' | 'below';
}

export interface MathFunction extends Structure {
  readonly kind: 'function';
  readonly name: MathNode;
  readonly body: MathNode;
}

/** A sign or line over or under its body. */
export interface MathAccent extends Structure {
  readonly kind: 'accent';
  readonly body: MathNode;
  readonly mark: string;
  readonly side: 'above' | 'below';
  /** It reaches over the whole body. */
  readonly stretches: boolean;
}

export interface MathBordered extends Structure {
  readonly kind: 'bordered';
  readonly body: MathNode;
  readonly lines: readonly BorderLine[];
}

/** A side of a frame, or a line through what it holds: level, upright, or from corner to corner. */
export type BorderLine = 'top' | 'bottom' | 'left' | 'right' | 'level' | 'upright' | 'rising' | 'falling';

export interface MathPhantom extends Structure {
  readonly kind: 'phantom';
  readonly body: MathNode;
  /** Only its room is taken. */
  readonly hidden: boolean;
  /** Room that it doesn't take. */
  readonly without?: readonly ('width' | 'ascent' | 'descent')[];
}

export interface MathMatrix extends Structure {
  readonly kind: 'matrix';
  readonly rows: readonly (readonly MathNode[])[];
}

/** Equations below one another, which stand under their first `&`. */
export interface MathArray extends Structure {
  readonly kind: 'array';
  readonly rows: readonly MathNode[];
}

export type MathNode =
  | MathRow
  | MathText
  | MathPlaceholder
  | MathFraction
  | MathScripts
  | MathRadical
  | MathDelimiters
  | MathOperator
  | MathLimit
  | MathFunction
  | MathAccent
  | MathBordered
  | MathPhantom
  | MathMatrix
  | MathArray;
