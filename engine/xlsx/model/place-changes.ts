// How cells, sheets, names and tables of a workbook came to be called otherwise while it is open: other workbooks that
// name them follow.
import type { Range } from './address.ts';
import type { LineShift } from './sheet.ts';

interface NamedArea extends Range {
  readonly sheet: string;
}

export type PlaceChange =
  | {
      readonly kind: 'shift';
      readonly sheet: string;
      readonly shift: LineShift & { readonly band?: { readonly start: number; readonly end: number } };
      /** The sheets beside each other, this one among them, that all shifted so by now: spans of them follow. */
      readonly together: readonly string[];
    }
  | { readonly kind: 'rename'; readonly from: string; readonly to: string }
  | RenamedName
  | { readonly kind: 'table'; readonly from: string; readonly to: string }
  /** Columns of a table, all at once: two may have exchanged their names. */
  | {
      readonly kind: 'columns';
      readonly table: string;
      readonly from: readonly string[];
      readonly to: readonly string[];
    }
  /** Cells that were cut and pasted. */
  | { readonly kind: 'move'; readonly from: NamedArea; readonly to: NamedArea }
  | MovedAway
  /** A list got subtotals in these columns: nothing is called otherwise, but sums over it count them. */
  | { readonly kind: 'subtotals'; readonly list: NamedArea; readonly columns: readonly number[] };

/** A defined name that is called otherwise. */
interface RenamedName {
  readonly kind: 'name';
  readonly from: string;
  readonly to: string;
  /** Whether the name means this one where no sheet stands before it. */
  readonly isOfBook: boolean;
  /** Behind which sheets it does; others have one of their own that is called so. */
  readonly sheets: readonly string[];
}

/** Cells that were cut and pasted into another workbook. */
export interface MovedAway {
  readonly kind: 'leave';
  readonly from: NamedArea;
  readonly to: NamedArea;
  /** Without a path it was never saved. */
  readonly book: { readonly name: string; readonly filePath?: string | null };
  /** The number by which the reader names that workbook; without it, formulas stay. */
  readonly link?: number;
  /** Taken back: what had followed returns to what it was. */
  readonly isBack?: boolean;
}

/** A change as other workbooks hear of it. Its undo has the same id, and so has what is made again. */
export type ToldChange = PlaceChange & { readonly id: string; readonly isUndone: boolean };

/** A workbook's last change, and the one before it. Versions that share what was done share these, too. */
export interface PlaceHistory {
  /** Unlike all others, also of other workbooks. */
  readonly id: string;
  readonly change: PlaceChange;
  readonly before: PlaceHistory | undefined;
}

/** How far a workbook has followed the changes of another one that it reads. */
export interface FollowedPlaces {
  /** The other's last change that formulas here know of, or how it was opened. */
  readonly asOf: string;
  /** Formulas of which cells were deleted there, as long as that may still be undone. */
  readonly lost: readonly LostReference[];
}

export interface LostReference {
  /** Where the formula stands: in a cell, under a name, or in a part. */
  readonly place: string;
  readonly before: string;
  readonly after: string;
  /** What happened there since it was as `before` says. */
  readonly since: readonly ToldChange[];
}
