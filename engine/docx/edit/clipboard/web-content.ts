// What a web page, a mail or another program's text holds, once somebody who knows HTML has read it.
import type { Alignment } from '#docx/edit/format/paragraph-changes.ts';
import type { NewPicture } from '#docx/edit/objects/pictures/new-picture.ts';

export type WebBlock = WebParagraph | WebTable;

export interface WebParagraph {
  readonly kind: 'paragraph';
  readonly runs: readonly WebRun[];
  /** From 1 to 6. */
  readonly heading?: number;
  readonly align?: Alignment;
  readonly item?: WebItem;
}

/** An entry of a list; those with the same `list` go on counting. */
export interface WebItem {
  readonly list: number;
  readonly isOrdered: boolean;
  /** What its list counts from; 1 when absent. */
  readonly start?: number;
  /** Counts from 0. */
  readonly level: number;
}

export interface WebRun {
  /** A line ends with U+000A. */
  readonly text: string;
  readonly look?: WebLook;
  readonly link?: string;
  /** The markup of an equation that the text says on one line. */
  readonly equation?: string;
  /** Stands in place of the text. */
  readonly picture?: NewPicture;
}

/** Only what differs from plain text. */
export interface WebLook {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly raised?: 'superscript' | 'subscript';
  readonly family?: string;
  /** In points. */
  readonly size?: number;
  /** As `#rrggbb`. */
  readonly color?: string;
  readonly background?: string;
}

export interface WebTable {
  readonly kind: 'table';
  readonly rows: readonly (readonly WebCell[])[];
  /** Of its columns, in points; without them, all are equally wide. */
  readonly widths?: readonly number[];
}

export interface WebCell {
  readonly blocks: readonly WebBlock[];
  readonly columns: number;
  readonly rows: number;
  readonly background?: string;
}
