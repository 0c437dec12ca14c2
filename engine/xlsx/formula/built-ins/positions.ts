// Functions that tell where a reference is, without reading it.
import { type BuiltIn, type Evaluation, Ref, type SheetArea } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';

/**
 * One line gives a plain number and several give an array lying the way they do: rows 2 to 4
 * become a column of 2, 3 and 4.
 */
function lines(from: number, to: number, isRow: boolean): FormulaValue {
  if (from === to) return from;
  const numbers = Array.from({ length: to - from + 1 }, (_, index) => from + index);
  return isRow ? Arr.column(numbers) : Arr.row(numbers);
}

/** Whole rows and columns count only as far as the sheet is used. */
function usedEnd(evaluation: Evaluation, area: SheetArea, isRow: boolean): number {
  // Only an area that reaches the last row or column of the sheet is shortened, and at least its
  // first line remains. With three used rows, an area from row 5 to the end has min 3 and max 5,
  // which gives row 5 alone.
  const used = evaluation.host.bounds(area.sheet);
  if (isRow)
    return area.bottom === lastRow ? Math.max(Math.min(area.bottom, used.rows), area.top) : area.bottom;
  return area.right === lastColumn ? Math.max(Math.min(area.right, used.columns), area.left) : area.right;
}

function rowOrColumn(isRow: boolean): BuiltIn {
  return (evaluation, [node]) => {
    const { site } = evaluation;
    if (!node || node.k === 'missing') {
      // In an array formula ROW() and COLUMN() tell of the whole range that the formula fills, not
      // only of its first cell.
      const range = site.arrayRange;
      if (range) return isRow ? lines(range.top, range.bottom, true) : lines(range.left, range.right, false);
      return isRow ? site.row : site.column;
    }
    const value = evaluation.eval(node);
    if (!(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.value;
    // Of a reference with several areas only the first is told of.
    const [area] = value.areas;
    return lines(isRow ? area.top : area.left, usedEnd(evaluation, area, isRow), isRow);
  };
}

/**
 * An array knows its rows and columns itself, a reference has them worked out from its edges, and
 * any other value counts as one by one. Several areas have no common size and give #REF!.
 */
function sizeOf(measure: (area: { rows: number; cols: number }) => number): BuiltIn {
  return (evaluation, args) => {
    if (args.length !== 1) return ERR.value;
    const value = evaluation.eval(args[0]);
    if (value instanceof FormulaError) return value;
    if (value instanceof Arr) return measure(value);
    if (!(value instanceof Ref)) return 1;
    const [{ top, left, bottom, right }] = value.areas;
    return value.areas.length === 1 ? measure({ rows: bottom - top + 1, cols: right - left + 1 }) : ERR.ref;
  };
}

/**
 * Errors count as no reference too, so ISREF of an error is false and not the error.
 */
function referenceOf(evaluation: Evaluation, node: FormulaNode | undefined): Ref | undefined {
  const value = node && node.k !== 'missing' ? evaluation.eval(node) : undefined;
  return value instanceof Ref ? value : undefined;
}

const SHEET: BuiltIn = (evaluation, [node]) => {
  const { host, site } = evaluation;
  const place = (sheet: number | undefined) => {
    // The position in the host's list of sheets is what counts, from 1. An unknown sheet, or one
    // that isn't in the list, gives #N/A.
    const index = sheet === undefined ? -1 : host.sheets().indexOf(sheet);
    return index < 0 ? ERR.na : index + 1;
  };
  if (!node || node.k === 'missing') return place(site.sheet);
  // A reference is tried first. Only when there is none is the argument evaluated again as a value
  // and taken for a sheet's name.
  const reference = referenceOf(evaluation, node);
  if (reference) return place(reference.areas[0].sheet);
  const name = scalarOf(evaluation.value(node));
  return typeof name === 'string' ? place(host.sheetNamed(name)) : ERR.na;
};

const SHEETS: BuiltIn = (evaluation, [node]) => {
  if (!node || node.k === 'missing') return evaluation.host.sheets().length;
  const reference = referenceOf(evaluation, node);
  // The set counts a sheet once, however many of the areas lie on it.
  return reference ? new Set(reference.areas.map(area => area.sheet)).size : ERR.na;
};

export const positionFunctions = {
  ROW: rowOrColumn(true),
  COLUMN: rowOrColumn(false),
  ROWS: sizeOf(area => area.rows),
  COLUMNS: sizeOf(area => area.cols),
  // An area in brackets may hold several parts: AREAS((A1,B2:C3)) is 2.
  AREAS: (evaluation, [node]) => referenceOf(evaluation, node)?.areas.length ?? ERR.value,
  ISREF: (evaluation, [node]) => referenceOf(evaluation, node) !== undefined,
  SHEET,
  SHEETS,
} satisfies Readonly<Record<string, BuiltIn>>;
