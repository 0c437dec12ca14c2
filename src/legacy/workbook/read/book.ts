// An old workbook as it is read, before anything of it is written anew. Rows and columns count from 0.
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import type { RichText } from '#legacy/workbook/records/texts.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { OldCellFormat, OldFont, OldStyle } from './looks.ts';

export interface BookSheet {
  readonly name: string;
  /** Where its part begins in the stream. */
  readonly at: number;
  readonly kind: 'sheet' | 'chart' | 'macros';
  readonly state: 'visible' | 'hidden' | 'veryHidden';
}

export interface OldName {
  readonly name: string;
  /** Index of the only sheet that knows it. */
  readonly sheet?: number;
  readonly hidden: boolean;
  readonly isFunction: boolean;
  readonly rgce: Uint8Array;
  readonly rgcb: Uint8Array;
}

/** Another workbook whose cells formulas read, with the values that were kept of them. */
export interface OldLink {
  readonly path: string;
  readonly sheets: readonly string[];
  readonly names: readonly string[];
  readonly values: ReadonlyMap<number, readonly KeptValue[]>;
}

export interface KeptValue {
  readonly row: number;
  readonly col: number;
  readonly value: OldValue;
}

export interface OldError {
  readonly error: string;
}

export type OldValue = number | string | boolean | OldError;

export interface BookWindow {
  readonly front: number;
  readonly firstTab: number;
  readonly tabRatio: number;
  readonly hidesTabs: boolean;
}

/** What all sheets look like, under a name. */
export interface OldView {
  /** A guid in braces, by which sheets tell of it. */
  readonly id: string;
  readonly name: string;
  /** Index of the sheet in front. */
  readonly front: number;
  /** Shared workbooks keep one for everybody who has them open. */
  readonly isPersonal: boolean;
}

export interface OldBook {
  readonly views: readonly OldView[];
  readonly sheets: readonly BookSheet[];
  readonly texts: readonly RichText[];
  readonly fonts: readonly OldFont[];
  readonly xfs: readonly OldCellFormat[];
  readonly styles: readonly OldStyle[];
  /** The codes of number formats by their numbers. */
  readonly formats: ReadonlyMap<number, string>;
  /** The colors from 8 on, as six digits, where the workbook has its own. */
  readonly palette?: readonly string[];
  readonly theme?: Uint8Array;
  readonly context: FormulaContext;
  readonly names: readonly OldName[];
  readonly links: readonly OldLink[];
  readonly date1904: boolean;
  readonly fullPrecision: boolean;
  /** Whether the results of formulas can be trusted. Some other programs store 0 for each that is a text. */
  readonly isCalculated: boolean;
  readonly window?: BookWindow;
  readonly protection?: { readonly structure: boolean; readonly windows: boolean; readonly hash: number };
  /** What the sheet in front shows while the workbook is an object within another document. */
  readonly shownCells?: Range;
  /** The pictures that all sheets share. */
  readonly drawingGroup: readonly BiffRecord[];
}
