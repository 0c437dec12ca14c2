// What a web page, a mail or another program's text holds, once somebody who knows HTML has read it.
import type { Alignment, BorderSpec, ListLevel, NewPicture } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';

export type WebBlock = WebParagraph | WebTable;

export interface WebParagraph {
  readonly kind: 'paragraph';
  readonly runs: readonly WebRun[];
  /** From 1 to 6. */
  readonly heading?: number;
  readonly style?: WebStyle;
  readonly align?: Alignment;
  readonly item?: WebItem;
  readonly setting?: WebSetting;
}

/** A named style with all that it gives to its paragraphs, which say the same for themselves. */
export interface WebStyle {
  readonly name: string;
  readonly look: WebLook;
  readonly align?: Alignment;
  readonly setting: WebSetting;
}

/** Where a paragraph stands, in points. Entries of lists stand where these put them. */
export interface WebSetting {
  readonly left?: number;
  readonly right?: number;
  /** Below 0, the first line begins further out. */
  readonly firstLine?: number;
  readonly before?: number;
  readonly after?: number;
  /** From one line to the next: a number of lines, a height, or the least one. */
  readonly line?: readonly [size: number, unit: 'lines' | 'points' | 'atLeast'];
  readonly isOnNewPage?: boolean;
  readonly tabs?: readonly TabStop[];
  readonly lines?: Readonly<Partial<Record<WebSide | 'between', BorderSpec>>>;
  /** As `#rrggbb`. */
  readonly background?: string;
}

/** An entry of a list; those with the same `list` go on counting. */
export interface WebItem {
  readonly list: number;
  readonly isOrdered: boolean;
  /** What its list counts from; 1 when absent. */
  readonly start?: number;
  /** Counts from 0. */
  readonly level: number;
  /** How the levels of its list are numbered, where that isn't as usual. */
  readonly levels?: readonly ListLevel[];
}

export interface WebRun {
  /** A line ends with U+000A; U+000C by itself ends a page. */
  readonly text: string;
  readonly look?: WebLook;
  readonly link?: string;
  /** The markup of an equation that the text says on one line. */
  readonly equation?: string;
  /** The text is a formula, written as in LaTeX: part of its line, or in the middle of one of its own. */
  readonly formula?: 'inLine' | 'alone';
  /** Pages count anew what the text says, such as their own number. */
  readonly field?: 'PAGE' | 'NUMPAGES' | 'SECTIONPAGES';
  /** What a footnote says whose mark stands in place of the text. */
  readonly footnote?: readonly WebRun[];
  /** Stands in place of the text. */
  readonly picture?: NewPicture;
}

/** Only what differs from plain text. */
export interface WebLook {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly smallCaps?: boolean;
  readonly capitals?: boolean;
  readonly raised?: 'superscript' | 'subscript';
  readonly family?: string;
  /** In points. */
  readonly size?: number;
  /** As `#rrggbb`. */
  readonly color?: string;
  readonly background?: string;
  /** Points between letters; below 0, they stand nearer to each other. */
  readonly spacing?: number;
}

export interface WebTable {
  readonly kind: 'table';
  readonly rows: readonly (readonly WebCell[])[];
  /** Of its columns, in points; without them, all are equally wide. */
  readonly widths?: readonly number[];
  /** Only what its cells say is drawn; else there are lines around all of them. */
  readonly hasOwnLines?: boolean;
}

export type WebSide = 'top' | 'left' | 'bottom' | 'right';

export interface WebCell {
  readonly blocks: readonly WebBlock[];
  readonly columns: number;
  readonly rows: number;
  /** Where its text stands, if that isn't at the top. */
  readonly align?: 'center' | 'bottom';
  readonly background?: string;
  readonly lines?: Readonly<Partial<Record<WebSide, BorderSpec>>>;
}

/** The paragraph as it is once its text has ended; nothing where none shows, unless that is kept. */
export function endedParagraph(open: WebParagraph, keepsEmpty: boolean): WebParagraph | undefined {
  const last = open.runs.at(-1);
  // The line end before the paragraph's own shows nothing, and blanks there don't either.
  const all =
    last && !last.picture
      ? [...open.runs.slice(0, -1), { ...last, text: last.text.replace(/ ?\n?$/, '') }]
      : open.runs;
  const runs = all.filter(({ text, picture }) => text !== '' || picture);
  return runs.length > 0 || keepsEmpty || last?.text === '\n' ? { ...open, runs } : undefined;
}
