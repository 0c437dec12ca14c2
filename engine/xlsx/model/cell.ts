// One cell of a worksheet. Cells are values: a change makes a new record (`{ ...cell, value: 3 }`) and puts it into
// the grid through the editor.
import type { Range } from './address.ts';
import type { CellFont, CellStyle } from './style.ts';

/** What a cell holds; an error cell holds the error's text, such as "#N/A", and an empty one null. */
export type CellValue = number | string | boolean | null;

/** Characters of a text; signs outside the first plane count as two. */
export const longestText = 32_767;

/** As stored: number (or empty), text, text that a formula gave, true or false, error. */
export type ValueType = 'n' | 's' | 'str' | 'b' | 'e';

/** A stretch of a cell's text with a font of its own; without one it has the cell's. */
export interface TextRun {
  readonly text: string;
  readonly font?: CellFont;
  /** How the file holds the font, with all that `font` doesn't tell. */
  readonly stored?: StoredFont;
}

export interface StoredFont {
  /** What `properties` was read as: where a run's font differs, that alone is written anew. */
  readonly font: CellFont;
  /** Names without prefix, and attributes. */
  readonly properties: readonly (readonly [name: string, attributes: Readonly<Record<string, string>>])[];
}

/** A formula that is entered once for a whole area. The cell that carries it is the area's first. */
export interface ArrayFormula {
  readonly range: Range;
  /** True where the result decides how large the area is (it spills); false for an area that the user chose. */
  readonly dynamic: boolean;
}

/** The settings of a What-If data table, on the first cell of its results. */
export interface DataTable {
  readonly range: Range;
  readonly twoInputs: boolean;
  /** For one input: whether it is a row input cell. */
  readonly rowInput: boolean;
  readonly firstInput?: string;
  readonly secondInput?: string;
}

export interface Cell {
  /** The A1 address without dollar signs. */
  readonly address: string;
  readonly row: number;
  readonly column: number;
  readonly value: CellValue;
  readonly valueType: ValueType;
  /** The resolved format: the same object for all cells of one format. */
  readonly style: CellStyle;
  /** The format's place in the workbook's `formats`. */
  readonly styleIndex: number;
  /** The stored form, without the equals sign. */
  readonly formula?: string;
  readonly array?: ArrayFormula;
  readonly dataTable?: DataTable;
  /** The formula was saved without a result. */
  readonly uncached?: true;
  /** The cell shows a part of the result of an array formula, or of a data table, in another cell. */
  readonly spilled?: true;
  /** The text's parts, where they have fonts of their own. */
  readonly richText?: readonly TextRun[];
  /** The stored string that the text came from, as long as it is unchanged. */
  readonly sharedString?: number;
  /** Index of the rich value behind the value (a picture in a cell, a linked record, the kind of an error). */
  readonly valueMetadata?: number;
}

/** Whether the cell shows nothing and calculates nothing: only its format is of interest. */
export function isBlank(cell: Cell | undefined): boolean {
  return cell === undefined || (cell.value === null && cell.formula === undefined);
}

/** Whether the cell holds a formula and its value, and nothing else. */
export function isPlainFormula(cell: Cell): boolean {
  return (
    cell.formula !== undefined &&
    cell.array === undefined &&
    cell.dataTable === undefined &&
    cell.spilled === undefined &&
    cell.richText === undefined &&
    cell.sharedString === undefined &&
    cell.valueMetadata === undefined
  );
}

/**
 * The record of such a cell with another value. There may be a million of them: written out like this, all have the same
 * form, which takes half the room and time of a copy with changes.
 */
export const plainFormula = (cell: Cell, value: CellValue, valueType: ValueType): Cell => ({
  address: cell.address,
  row: cell.row,
  column: cell.column,
  value,
  valueType,
  style: cell.style,
  styleIndex: cell.styleIndex,
  formula: cell.formula!,
});
