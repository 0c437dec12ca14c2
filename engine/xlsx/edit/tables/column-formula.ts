// A formula that stands alone in a column of a table is meant for all its rows, also for those to come.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef, Table } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  localName,
  rawChild,
  rawElement,
  sameNamespace,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { bodyOf } from './table-lines.ts';

/** The table whose column has nothing but the formula in this cell. */
export function tableToCalculate(sheet: Sheet, row: number, column: number): Table | undefined {
  if (sheet.protection || sheet.cells.at(row, column)?.formula === undefined) return undefined;
  const table = sheet.tables.find(each => rangeHolds(bodyOf(each), row, column));
  return table && loneFormula(sheet, table, column) && table;
}

/** Call it within a step. */
export function calculateColumn(step: WorkbookStep, ref: SheetRef, table: Table, column: number): void {
  const only = loneFormula(step.sheet(ref), table, column);
  if (!only) return;
  const { top, bottom, left } = bodyOf(table);
  const formulaAt = formulaTranslator(only.formula);
  for (let row = top; row <= bottom; row++) {
    if (row === only.row) continue;
    const sheet = step.sheet(ref);
    const cell = emptied(sheet.cells.at(row, column) ?? blankCell(sheet, row, column));
    step.putCell(ref, { ...cell, formula: formulaAt(row - only.row, 0), uncached: true });
  }
  rememberFormula(step, table, column - left, formulaAt(top - only.row, 0));
}

function loneFormula(
  { cells }: Sheet,
  table: Table,
  column: number,
): (Cell & { formula: string }) | undefined {
  const filled: Cell[] = [];
  cells.forEachIn({ ...bodyOf(table), left: column, right: column }, cell => {
    if (!isBlank(cell)) filled.push(cell);
  });
  const [{ formula, array } = {}] = filled;
  return filled.length === 1 && formula !== undefined && !array ? { ...filled[0], formula } : undefined;
}

/** New rows get the formula that the table's part tells. */
function rememberFormula(step: WorkbookStep, { part }: Table, at: number, formula: string): void {
  editPart(step, part, root => {
    const column = elementChildren(rawChild(root, 'tableColumns'))[at];
    if (!column) return false;
    const others = elementChildren(column).filter(each => localName(each.name) !== 'calculatedColumnFormula');
    setChildren(column, [
      rawElement(sameNamespace(column, 'calculatedColumnFormula'), {}, [formula]),
      ...others,
    ]);
    return true;
  });
}
