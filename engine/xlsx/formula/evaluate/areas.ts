// From a reference as written to the cells that it means.
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { ERR, FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { cellCount, lastColumn, lastRow } from '#xlsx/model/address.ts';
import { type FormulaHost, Ref, type SheetArea } from './context.ts';

/** How far a formula's relative references are moved; in defined names they come in again at the opposite edge. */
export interface Shift {
  readonly rows: number;
  readonly columns: number;
  readonly wraps: boolean;
}

export const noShift: Shift = { rows: 0, columns: 0, wraps: false };

/** The moved line; 0 when it lies outside of the sheet. */
function moved(line: number, absolute: boolean, by: number, last: number, wraps: boolean): number {
  if (absolute || by === 0) return line;
  const to = line + by;
  if (to >= 1 && to <= last) return to;
  return wraps ? ((((to - 1) % last) + last) % last) + 1 : 0;
}

export function rowOf(part: RefPart, shift: Shift, fallback: number): number {
  return part.row === undefined ? fallback : moved(part.row, part.absRow, shift.rows, lastRow, shift.wraps);
}

export function columnOf(part: RefPart, shift: Shift, fallback: number): number {
  const { column, absColumn } = part;
  return column === undefined ? fallback : moved(column, absColumn, shift.columns, lastColumn, shift.wraps);
}

/** The cells of a reference on one sheet after another; an error when there are none. */
export function referenceAreas(
  reference: FormulaReference,
  host: FormulaHost,
  sheet: number,
  shift: Shift,
): Ref | FormulaError {
  const sheets = reference.sheet === undefined ? [sheet] : sheetsOf(reference.sheet, host);
  if (!Array.isArray(sheets)) return sheets;
  const { start, end = start } = reference;
  const rows = [rowOf(start, shift, 1), rowOf(end, shift, lastRow)];
  const columns = [columnOf(start, shift, 1), columnOf(end, shift, lastColumn)];
  if (rows.includes(0) || columns.includes(0)) return ERR.ref;
  const top = Math.min(...rows);
  const bottom = Math.max(...rows);
  const left = Math.min(...columns);
  const right = Math.max(...columns);
  const areas = sheets.map(each => ({ sheet: each, top, left, bottom, right }));
  if (reference.sheet !== undefined && isExternalPrefix(reference.sheet))
    for (const area of areas) host.noteLinked(area);
  return new Ref(areas);
}

function sheetsOf(prefix: string, host: FormulaHost): number[] | FormulaError {
  if (isExternalPrefix(prefix)) {
    const linked = host.linkedSheet(prefix);
    if (linked === undefined) throw new UnsupportedFormula('External workbook reference');
    return linked instanceof FormulaError ? linked : [linked];
  }
  const ends = prefixSheets(prefix).map(name => host.sheetNamed(name));
  const [first, last = first] = ends;
  if (first === undefined || last === undefined || ends.includes(undefined)) return ERR.ref;
  if (first === last) return [first];
  const order = host.sheets();
  const places = [order.indexOf(first), order.indexOf(last)];
  return order.slice(Math.min(...places), Math.max(...places) + 1);
}

/** Areas of more cells than this are read only as far as their sheet is used. */
const fullSizeCells = 4096;

export interface CutArea {
  readonly area: SheetArea;
  /** The rows and columns that were left out; they are blank. */
  readonly beyond: { readonly rows: number; readonly columns: number } | undefined;
}

/** A large area without its unused end. */
export function cutToUsed(area: SheetArea, host: FormulaHost): CutArea {
  const cells = cellCount(area);
  if (cells <= fullSizeCells) return { area, beyond: undefined };
  const used = host.bounds(area.sheet);
  const bottom = Math.max(Math.min(area.bottom, used.rows), area.top);
  const right = Math.max(Math.min(area.right, used.columns), area.left);
  if (bottom === area.bottom && right === area.right) return { area, beyond: undefined };
  return {
    area: { ...area, bottom, right },
    beyond: { rows: area.bottom - bottom, columns: area.right - right },
  };
}
