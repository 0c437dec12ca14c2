// Sections: stretches of the body with a page, columns, headers and footers of their own. Lengths in points.
import type { DrawnBorder } from './borders.ts';
import type { WordBlock } from './document.ts';
import type { WordParagraph } from './paragraph.ts';

export interface PageSettings {
  readonly width: number;
  readonly height: number;
  /** Negative margins are exact: header and footer don't push the text. */
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
  /** From the page's edge to the header's top and the footer's bottom. */
  readonly header: number;
  readonly footer: number;
}

export interface WordSection {
  /** The half-open range of the document's `blocks`; the sections tile the body in order. */
  readonly startBlock: number;
  readonly endBlock: number;
  readonly page: PageSettings;
  /** One column when absent. */
  readonly columns?: SectionColumns;
  /** `nextPage`, `continuous`, `evenPage`, `oddPage` or `nextColumn`. */
  readonly breakType: string;
  readonly bidi?: boolean;
  readonly headers: HeaderFooterSet;
  readonly footers: HeaderFooterSet;
  readonly pageBorders?: PageBorders;
  /** The number of its last heading of this level stands before that of the page. */
  readonly pageNumberChapter?: {
    readonly level: number;
    readonly styleIds: readonly string[];
    readonly separator: string;
  };
  /** The gutter's width, at the page's inner side or its top. */
  readonly gutter?: number;
  readonly gutterAtTop?: boolean;
  /** The gutter stands at the right. */
  readonly rtlGutter?: boolean;
  /** How page numbers are written, such as `lowerRoman`. */
  readonly pageNumberFormat?: string;
  /** The section's first page number; counting goes on when absent. */
  readonly pageNumberStart?: number;
  /** The first page has a header and footer of its own. */
  readonly titlePage?: boolean;
  readonly verticalAlign?: 'top' | 'center' | 'both' | 'bottom';
  readonly textDirection?: string;
  readonly lineNumbers?: LineNumbers;
  readonly grid?: LineGrid;
  readonly footnotes?: NoteOptions;
  readonly endnotes?: NoteOptions;
  /** Columns of the footnotes themselves; those of the text when absent. */
  readonly footnoteColumns?: number;
  /** Its endnotes go to the next section that takes them. */
  readonly suppressEndnotes?: boolean;
}

export interface SectionColumns {
  /** 1 to 12. */
  readonly count: number;
  readonly gap: number;
  /** A line between the columns. */
  readonly separator?: boolean;
  /** Of unequal columns: the width of each, and the gap behind each but the last. */
  readonly widths?: readonly number[];
  readonly gaps?: readonly number[];
}

export interface PageBorders {
  readonly offsetFrom: 'text' | 'page';
  readonly top?: DrawnBorder;
  readonly right?: DrawnBorder;
  readonly bottom?: DrawnBorder;
  readonly left?: DrawnBorder;
  /** Pages that have them; all when absent. */
  readonly display?: 'firstPage' | 'notFirstPage';
  /** Drawn behind the text. */
  readonly behind?: boolean;
}

export interface LineNumbers {
  /** Only every n-th line shows its number. */
  readonly countBy: number;
  readonly start: number;
  readonly distance?: number;
  readonly restart: 'newPage' | 'newSection' | 'continuous';
}

/** The grid that East Asian text is set on. */
export interface LineGrid {
  readonly type: 'lines' | 'linesAndChars' | 'snapToChars';
  readonly linePitch?: number;
  /** Points that the grid adds to each character's width. */
  readonly characterSpace?: number;
}

export interface NoteOptions {
  /** `pageBottom`, `beneathText`, `sectEnd` or `docEnd`. */
  readonly position?: string;
  readonly format?: string;
  readonly start?: number;
  readonly restart?: string;
}

export type StoryKind = 'default' | 'first' | 'even';

/** One part can stand in the sets of several sections, as the same record. */
export type HeaderFooterSet = { readonly [kind in StoryKind]?: WordStory };

/** A header or footer. */
export interface WordStory {
  readonly part: string;
  /** The top-level paragraphs; those of tables are reached through `blocks`. */
  readonly paragraphs: readonly WordParagraph[];
  /** The whole content, kept where it holds a table. */
  readonly blocks?: readonly WordBlock[];
  /** An empty paragraph after a closing table, measured where the body stands below the header. */
  readonly storyEnd?: WordParagraph;
}

/** A story's blocks, whichever way it keeps them. */
export function storyContent(story: Pick<WordStory, 'blocks' | 'paragraphs'>): readonly WordBlock[] {
  return story.blocks ?? story.paragraphs;
}
