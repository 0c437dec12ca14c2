// A table: rows of cells, each cell a story of its own. Lengths are in points.
import type { CellBorders, TableBorders } from './borders.ts';
import type { WordBlock } from './document.ts';
import type { WordParagraph } from './paragraph.ts';
import type { RevisionMark, ShadingPattern } from './run.ts';
import type { SourceRef } from './source-ref.ts';

export interface WordTable {
  readonly kind: 'table';
  readonly source: SourceRef;
  /** A row that the last read didn't have to read again is the same object as before. */
  readonly rows: readonly WordTableRow[];
  /** The widths of the grid's columns. */
  readonly columns: readonly number[];
  readonly borders: TableBorders;
  readonly cellSpacing?: number;
  /** The columns are as wide as the file says, whatever the cells hold. */
  readonly fixedLayout?: boolean;
  readonly positioning?: TablePosition;
  /** The table's own width; absent or `auto` leaves it to the columns. */
  readonly width?: TableWidth;
  /** From the text column's start edge to the first cell's text edge. */
  readonly indent?: number;
  readonly alignment?: 'start' | 'center' | 'end';
  /** Columns run from right to left. */
  readonly bidi?: boolean;
  readonly styleId?: string;
  /** The cells' default margins. */
  readonly margins: Margins;
}

/** `value` is in points for `dxa` and a share of the text width (0.5 is half) for `pct`. */
export interface TableWidth {
  readonly type: 'dxa' | 'pct' | 'auto' | 'nil';
  readonly value: number;
}

export interface Margins {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

/** Where a floating table stands. */
export interface TablePosition {
  /** `page`, `margin`, or else the text column. */
  readonly horizontalAnchor: string;
  /** `page`, `margin`, or else the paragraph it is anchored to (`text`). */
  readonly verticalAnchor: string;
  readonly xSpec?: string;
  readonly ySpec?: string;
  readonly x: number;
  readonly y: number;
  /** Clear distances to the text around it. */
  readonly distance: Margins;
  /** May lie over other floating tables unless `false`. */
  readonly overlap?: boolean;
}

export interface WordTableRow {
  readonly cells: readonly WordTableCell[];
  readonly source: SourceRef;
  /** Grid columns skipped before the first and after the last cell. */
  readonly gridBefore?: number;
  readonly gridAfter?: number;
  /** 0 where the row's height isn't set. */
  readonly minHeight: number;
  readonly exactHeight?: number;
  readonly exceptions?: RowExceptions;
  /** A tracked insertion or deletion of the row. */
  readonly revision?: RevisionMark;
  /** What the gaps between the cells of a spaced row are painted with. */
  readonly spacingFill?: string;
  readonly spacingFillPattern?: ShadingPattern;
  /** Repeats at the top of each page. */
  readonly header?: boolean;
  /** May not break across pages. */
  readonly cantSplit?: boolean;
}

/** What a row sets differently from its table. */
export interface RowExceptions {
  readonly borders?: TableBorders;
  readonly cellSpacing?: number;
  readonly spacedCells?: boolean;
  readonly indent?: number;
  readonly alignment?: 'start' | 'center' | 'end';
}

export interface WordTableCell {
  readonly source: SourceRef;
  /** The content; a cell of paragraphs only may have `paragraphs` alone. `cellContent` gives either. */
  readonly blocks?: readonly WordBlock[];
  readonly paragraphs: readonly WordParagraph[];
  /** Grid columns, at least 1. */
  readonly span: number;
  /** In points for `dxa`, a share of the table's width for `pct`, else 0. */
  readonly width: number;
  readonly widthType: 'dxa' | 'pct' | 'auto' | 'nil';
  readonly margins: Margins;
  readonly borders: CellBorders;
  readonly verticalMerge?: 'restart' | 'continue';
  readonly rowExceptions?: RowExceptions;
  /** A tracked insertion or deletion of this cell alone. */
  readonly revision?: RevisionMark;
  /** What its shading paints, as `#rrggbb`. */
  readonly fill?: string;
  readonly fillPattern?: ShadingPattern;
  readonly verticalAlign?: 'top' | 'center' | 'bottom';
  /** Turned text, such as `btLr` or `tbRl`. */
  readonly textDirection?: string;
  readonly noWrap?: boolean;
  /** The text is squeezed or stretched to the cell's width. */
  readonly fitText?: boolean;
  /** Doesn't make its row higher by its end-of-cell mark. */
  readonly hideMark?: boolean;
}

/** A cell's blocks, whichever way the cell keeps them. */
export function cellContent(cell: WordTableCell): readonly WordBlock[] {
  return cell.blocks ?? cell.paragraphs;
}
