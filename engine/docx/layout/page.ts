// What layout makes of a document: pages, and on them lines, tables and objects where they stand.
// Lengths are in points, y grows downwards. Records never change; a page that an edit doesn't touch stays the same
// object, so whatever was made of it (a scene, a picture) can be kept by it.
import type { WordLine } from '#docx/layout/text/word-line.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { Primitive } from '#types/scene.ts';
import type { PageAlignment } from './borders/page-alignment.ts';
import type { TableBox } from './tables/table-box.ts';
import type { LineFrame } from './text/paragraph-frame.ts';

export interface LaidPage {
  readonly width: number;
  readonly height: number;
  /** The section that the page began with: its page size, header and footer. */
  readonly section: WordSection;
  readonly isFirstOfSection: boolean;
  /** The number that page fields show. */
  readonly number: number;
  /** In the order in which they are painted. */
  readonly items: readonly PlacedItem[];
}

export type PlacedItem = PlacedLine | PlacedFrame | PlacedPaint | PlacedRow;

/** One line of a paragraph. */
export interface PlacedLine {
  readonly kind: 'line';
  /** The left edge of the text column and the line's top. */
  readonly x: number;
  readonly y: number;
  /** The column's width. */
  readonly width: number;
  readonly line: WordLine;
  readonly paragraph: WordParagraph;
  /** The line begins its paragraph. */
  readonly first: boolean;
  /** From a paragraph's first line up to where its objects count from, where that isn't its space before. */
  readonly anchorAbove?: number;
  /** Borders and shading that the line shows of its paragraph. */
  readonly frame?: LineFrame;
}

/** Items that stand together: a table's cell, a header, a text box. Theirs count from its top left corner. */
export interface PlacedFrame {
  readonly kind: 'frame';
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly items: readonly PlacedItem[];
  /** Degrees by which its content is turned, clockwise about its top left corner. */
  readonly turn?: number;
  /** East Asian letters stand upright all the same. */
  readonly upright?: boolean;
  /** Nothing of its content shows outside its box. */
  readonly clips?: boolean;
  /** Of a text box: shows in the place of its items, except to who edits them. */
  readonly bent?: readonly Primitive[];
  /** What it shows. A person goes into all but cells to edit them; cells belong to the text around them. */
  readonly story?: StoryFrame;
  /** The address of the cell, text box or note. */
  readonly address?: string;
  /** Shows again what stands on an earlier page, such as a table's heading row. */
  readonly repeated?: boolean;
  /** Of a text box: what it was made of. */
  readonly drawing?: DrawingImage | DrawingTextBox;
}

export type StoryFrame = 'header' | 'footer' | 'note' | 'textBox' | 'cell';

/** What a table's row, or the part of it that stands here, draws around its text. */
export interface PlacedRow {
  readonly kind: 'row';
  readonly x: number;
  readonly y: number;
  readonly height: number;
  readonly table: TableBox;
  /** The row's index in the table's box. */
  readonly row: number;
  /** It draws the edges above and below it. */
  readonly opens: boolean;
  readonly closes: boolean;
  /** Where the page's border stands, counted from the row, if its own edges meet it. */
  readonly aligned?: PageAlignment;
}

/** Shading, borders, pictures and shapes; their coordinates count from the item's place. */
export interface PlacedPaint {
  readonly kind: 'paint';
  readonly x: number;
  readonly y: number;
  readonly primitives: readonly Primitive[];
  /** The picture or shape that is painted: its frame begins at the item's place. */
  readonly drawing?: DrawingImage | DrawingTextBox;
}

/** The items elsewhere. */
export const moved = (items: readonly PlacedItem[], dx: number, dy: number): PlacedItem[] =>
  items.map(item => ({ ...item, x: item.x + dx, y: item.y + dy }));

/** A paragraph's first line whose objects count from `top`. */
export function anchoredAt(line: PlacedLine, top: number): PlacedLine {
  const anchorAbove = line.y - top;
  return Math.abs(anchorAbove - line.paragraph.style.before) < 0.01 ? line : { ...line, anchorAbove };
}
