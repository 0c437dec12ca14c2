// What the formulas of an old workbook refer to by number.

/** A span of sheets: of the workbook itself or of another one, by their indexes there. */
export interface SheetSpan {
  readonly supBook: number;
  readonly first: number;
  readonly last: number;
}

export interface SupBook {
  /** `other` is a link to another program. */
  readonly kind: 'self' | 'addIn' | 'book' | 'other';
  /** The names that it offers, in order: functions of an add-in, defined names of a workbook. */
  readonly names: readonly { readonly name: string; readonly sheet?: number }[];
  /** Of another workbook. */
  readonly path?: string;
  readonly sheets?: readonly string[];
  /** The number that formulas of new workbooks give it, from 1. */
  readonly link?: number;
}

export interface FormulaContext {
  readonly xtis: readonly SheetSpan[];
  readonly supBooks: readonly SupBook[];
  readonly sheetNames: readonly string[];
  /** The workbook's own defined names, in order. */
  readonly names: readonly KnownName[];
  /** The index of the sheet whose formulas these are. */
  readonly sheet?: number;
  /** Told of each call of a macro. */
  readonly callsMacro?: () => void;
}

export interface KnownName {
  readonly name: string;
  /** The index of the only sheet that knows it by this name alone. */
  readonly sheet?: number;
  readonly isMacro?: true;
}

/** The cell that relative references count from, and the size of the sheet in which they go round. */
export interface RelativeBase {
  readonly base: { readonly row: number; readonly col: number };
  readonly rows: number;
  readonly cols: number;
}

/** References of cells count round in a sheet of the old size. */
export const relativeTo = (row: number, col: number): RelativeBase => ({
  base: { row, col },
  rows: 65_536,
  cols: 256,
});

/** A formula that isn't converted; the message names what stopped it. */
export class UnsupportedFormula extends Error {
  override name = 'UnsupportedFormula';
}
