// Borders of paragraphs, tables, cells and pages.

/** The border that was switched off by name; it gives way to a neighbor's. */
export interface NoBorder {
  readonly kind: 'none';
}

export interface DrawnBorder {
  readonly kind?: undefined;
  /** `#rrggbb`. */
  readonly color: string;
  /** Points. */
  readonly width: number;
  /** A border style's name, such as `single` or `double`. */
  readonly style: string;
  readonly autoColor?: boolean;
  /** Points between the border and what it frames; paragraph and page borders have it. */
  readonly space?: number;
  readonly shadow?: boolean;
}

/** `null` says that there is no border here whatever an outer source gives; an absent one leaves it to that source. */
export type WordBorder = DrawnBorder | NoBorder | null;

export interface TableBorders {
  readonly top?: WordBorder;
  readonly left?: WordBorder;
  readonly bottom?: WordBorder;
  readonly right?: WordBorder;
  readonly insideH?: WordBorder;
  readonly insideV?: WordBorder;
}

export interface CellBorders {
  readonly top?: WordBorder;
  readonly bottom?: WordBorder;
  readonly left?: WordBorder;
  readonly right?: WordBorder;
  readonly tl2br?: WordBorder;
  readonly tr2bl?: WordBorder;
}

export interface ParagraphBorders {
  readonly top?: WordBorder;
  readonly left?: WordBorder;
  readonly bottom?: WordBorder;
  readonly right?: WordBorder;
  /** Between paragraphs that share their borders. */
  readonly between?: WordBorder;
  readonly bar?: WordBorder;
}
