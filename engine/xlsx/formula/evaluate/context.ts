// What a calculation asks of the workbook, and the values that only exist while it runs.
import type { DateSystem } from '#formats/dates/serials.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import type { Arr, FormulaValue, Scalar } from '#xlsx/formula/values/arr.ts';
import type { FormulaError } from '#xlsx/formula/values/errors.ts';
import type { EqualKey } from '#xlsx/functions/criteria/equal-cells.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { Table } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';

/** A rectangle of cells on the sheet with that id. */
export interface SheetArea extends Range {
  readonly sheet: number;
}

/** A reference that isn't read yet: functions such as OFFSET and ROW ask where it is. */
export class Ref {
  readonly areas: readonly SheetArea[];

  constructor(areas: readonly SheetArea[]) {
    this.areas = areas;
  }
}

/** Names bound by LET and LAMBDA, the newest first. */
export interface Bindings {
  readonly name: string;
  readonly value: RawValue;
  readonly outer: Bindings | undefined;
}

/** A function that a formula made. */
export class Lambda {
  readonly parameters: readonly string[];
  readonly apply: (args: readonly RawValue[]) => RawValue;

  constructor(parameters: readonly string[], apply: (args: readonly RawValue[]) => RawValue) {
    this.parameters = parameters;
    this.apply = apply;
  }
}

export type RawValue = FormulaValue | Ref | Lambda;

/** Where a formula stands. */
export interface Site {
  readonly sheet: number;
  readonly row: number;
  readonly column: number;
  /** The area of an array formula that the user chose. */
  readonly arrayRange?: Range;
}

/**
 * The workbook as formulas see it. Sheets go by their ids. Reading a cell gives its current value, for which the host
 * may have to calculate other formulas first.
 */
export interface FormulaHost {
  readonly dateSystem: DateSystem;
  /** Whether a character such as an emoji counts as one. */
  readonly wholeCharacters: boolean;
  /** The region in which texts are read as numbers; nothing for en-US. */
  readonly locale?: string;
  /** Where the file of a sheet's workbook is, which may be another one, and the sheet's name; the path may be empty. */
  placeOf(sheet: number): { readonly filePath: string; readonly name: string };
  /** The workbook's macros may have functions of any name. */
  readonly hasMacros?: boolean;
  value(sheet: number, row: number, column: number): Scalar;
  /** All values of an area. The same array may come again while nothing in the area changed. */
  area(area: SheetArea): Arr;
  /** The sum of the area's numbers in reading order, or the first error there. */
  sum(area: SheetArea): number | FormulaError;
  /** How many cells have the value of that key, where that is known from a shorter area; nothing otherwise. */
  countEqual(area: SheetArea, key: EqualKey): number | undefined;
  /** The last row and column that hold something; 0 for an empty sheet. */
  bounds(sheet: number): { readonly rows: number; readonly columns: number };
  /** In the order of their tabs. */
  sheets(): readonly number[];
  sheetNamed(name: string): number | undefined;
  sheetName(sheet: number): string;
  /**
   * A sheet of another workbook, by the text before the reference's "!", as far as its values were kept. Nothing when
   * none of them were, an error when the sheet is gone.
   */
  linkedSheet(prefix: string): number | FormulaError | undefined;
  /** A formula names these cells of another workbook: where it reads some of them alone, they are known as well. */
  noteLinked(area: SheetArea): void;
  /** What a name of another workbook stands for, said with that workbook before its sheets. */
  linkedName(prefix: string, name: string): string | undefined;
  /**
   * A table of another workbook; nothing until that was read since this one was opened, an error when the table is gone.
   */
  linkedTable(
    prefix: string,
    name: string,
  ): { readonly sheet: number; readonly table: Table } | FormulaError | undefined;
  /**
   * A defined name as seen from a sheet: the names of the sheet come before those of the workbook, which count alone
   * without one.
   */
  definedName(
    name: string,
    sheet: number | undefined,
  ): { readonly formula: string; readonly sheet?: number } | undefined;
  table(name: string): { readonly sheet: number; readonly table: Table } | undefined;
  tableAt(sheet: number, row: number, column: number): Table | undefined;
  formula(sheet: number, row: number, column: number): string | undefined;
  /** Whether the sheet's protection keeps the cell's formula from being read. */
  hidesFormula?(sheet: number, row: number, column: number): boolean;
  /** A field of the linked data that the cell holds. */
  linkedField?(sheet: number, row: number, column: number, field: string): number | string | undefined;
  /** Where the dynamic array of that cell spills. */
  spill(sheet: number, row: number, column: number): Range | undefined;
  /** Whether the row is hidden; with `byFilter`, whether a filter hides it. */
  rowHidden(sheet: number, row: number, byFilter: boolean): boolean;
  /** How a cell is formatted, and how many characters its column shows. */
  look(
    sheet: number,
    row: number,
    column: number,
  ): { readonly style: CellStyle; readonly width: number; readonly defaultWidth: boolean };
  /** The cell of the PivotTable at a place that shows a value field for these items of its fields. */
  pivotCell(
    sheet: number,
    row: number,
    column: number,
    valueField: string,
    items: readonly { readonly field: string; readonly item: Scalar }[],
  ): Position | undefined;
  /** How the text that was typed into a cell is read aloud; empty for other cells. */
  phonetic(sheet: number, row: number, column: number): string;
  /** The current moment as a date serial in local time. */
  now(): number;
  random(): number;
}

/** What the functions that are part of the language see of the evaluator. */
export interface Evaluation {
  readonly host: FormulaHost;
  readonly site: Site;
  /** References stay as they are. */
  eval(node: FormulaNode): RawValue;
  /** References are read. */
  value(node: FormulaNode): FormulaValue;
  /** One value: of a range the cell beside the formula where the formula calculates the old way, else the first. */
  single(node: FormulaNode): Scalar;
  read(value: RawValue): FormulaValue;
  /**
   * Whether the call with these arguments stands where one value is wanted, in a formula of before arrays could spill: an
   * IF takes one branch there, by the first value of its condition. Asked before any argument is read.
   */
  decidesOnce(args: readonly FormulaNode[]): boolean;
  /** The value of a node while the names are bound. */
  withBindings(bindings: Bindings | undefined, node: FormulaNode): RawValue;
  bound<T>(bindings: Bindings | undefined, run: () => T): T;
  readonly bindings: Bindings | undefined;
  /** Ranges in place of single values are calculated element by element while this runs. */
  withArrays<T>(run: () => T): T;
  callLibrary(name: string, args: readonly FormulaNode[]): RawValue;
}

/** A function that needs its arguments unread or reads them only when they are needed. */
export type BuiltIn = (evaluation: Evaluation, args: readonly FormulaNode[]) => RawValue;
