// A new line of a plain list calculates like the lines above it as soon as it holds what their formulas read. Tables see to
// that themselves.
import { likeNeighbor } from '#xlsx/edit/tables/fill-lines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { relativeKey } from '#xlsx/formula/parser/program.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Position, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { copiedArray } from '#xlsx/model/copied-array.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { cellOrBlank } from './enter.ts';

/** So many lines that calculate alike make a list. */
const fewest = 3;

/** Call it within the step that typed a value into the cell, which was blank. Gives the cells that got a formula. */
export function goOnWithFormulas(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: Position,
): readonly Position[] {
  const { row, column } = place;
  const sheet = editor.sheet(ref);
  if (sheet.protection || isBlank(sheet.cells.at(row, column)) || !isLikeAbove(sheet, row, column)) return [];
  const waiting = formulasAbove(sheet, row);
  const known = new Set([column]);
  const filled: Position[] = [];
  const isReady = ({ read }: Waiting) =>
    read.some(each => known.has(each)) &&
    read.every(each => known.has(each) || isLikeAbove(sheet, row, each));
  // What one formula gives, the next may read.
  for (let at = waiting.findIndex(isReady); at >= 0; at = waiting.findIndex(isReady)) {
    const [{ model }] = waiting.splice(at, 1) as [Waiting];
    const own = cellOrBlank(editor, ref, row, model.column);
    const formula = formulaTranslator(model.formula!)(1, 0);
    const cell = likeNeighbor(editor, sheet, own, model);
    editor.putCell(ref, { ...cell, formula, ...copiedArray(model, row, model.column), uncached: true });
    known.add(model.column);
    filled.push({ row, column: model.column });
  }
  return filled;
}

interface Waiting {
  /** The cell above. */
  readonly model: Cell;
  /** The columns that it reads in its own row. */
  readonly read: readonly number[];
}

/** The formulas that several rows above have in common, where this one has nothing. */
function formulasAbove({ cells, tables }: Sheet, row: number): Waiting[] {
  const found: Waiting[] = [];
  const above = { top: row - 1, bottom: row - 1, left: 1, right: cells.usedBounds().columns };
  if (row <= fewest) return found;
  cells.forEachIn(above, model => {
    const { formula, column } = model;
    if (formula === undefined || (model.array && !model.array.dynamic) || !isBlank(cells.at(row, column)))
      return;
    if (tables.some(({ range }) => rangeHolds(range, row - 1, column))) return;
    const key = relativeKey(formula, row - 1, column);
    for (let up = 2; up <= fewest; up++) {
      const other = cells.at(row - up, column);
      if (other?.formula === undefined || relativeKey(other.formula, row - up, column) !== key) return;
    }
    found.push({ model, read: columnsRead(formula, row - 1) });
  });
  return found;
}

/** A note or a total below the list has other kinds of cells than its lines. */
function isLikeAbove({ cells }: Sheet, row: number, column: number): boolean {
  const [own, above] = [cells.at(row, column), cells.at(row - 1, column)];
  const isSameKind = typeof (own?.value ?? null) === typeof (above?.value ?? null);
  return isSameKind && (own?.formula === undefined) === (above?.formula === undefined);
}

function columnsRead(formula: string, row: number): readonly number[] {
  const read = new Set<number>();
  const add = (reference: FormulaReference): FormulaReference => {
    const { sheet, start, end = start } = reference;
    const isOwn = [start, end].some(part => part.row === row && !part.absRow);
    if (sheet === undefined && isOwn)
      for (let column = start.column ?? 1; column <= (end.column ?? 0); column++) read.add(column);
    return reference;
  };
  try {
    mapReferences(formula, add);
  } catch (error) {
    if (!(error instanceof FormulaSyntaxError)) throw error;
  }
  return [...read];
}
