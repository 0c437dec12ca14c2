// A formula that stands alone in a column of a table is meant for all its rows, also for those to come.
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { commonRange, isSingleCell, type Range } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { copiedArray } from '#xlsx/model/copied-array.ts';
import type { Sheet, SheetRef, Table } from '#xlsx/model/sheet.ts';
import { bodyOf } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { calculatedColumns } from './fill-lines.ts';

type FormulaCell = Cell & { readonly formula: string };

/** A column of a table, and a cell that says what its other cells calculate, too. */
export interface ColumnToCalculate {
  readonly table: Table;
  readonly column: number;
  readonly model: FormulaCell;
}

/**
 * The columns for which formulas are meant that were just written: nothing else stands there, or only the one formula
 * that the column had in all its rows so far.
 */
export function columnsToCalculate(
  step: WorkbookStep,
  ref: SheetRef,
  written: Range,
): readonly ColumnToCalculate[] {
  const sheet = step.sheet(ref);
  if (sheet.protection) return [];
  const found: ColumnToCalculate[] = [];
  for (const table of sheet.tables) {
    const area = commonRange(bodyOf(table), written);
    if (!area) continue;
    for (let column = area.left; column <= area.right; column++) {
      if (sheet.cells.at(area.top, column)?.formula === undefined) continue;
      const model = modelFor(step, sheet, table, { ...area, left: column, right: column });
      if (model) found.push({ table, column, model });
    }
  }
  return found;
}

function modelFor(step: WorkbookStep, sheet: Sheet, table: Table, written: Range): FormulaCell | undefined {
  const { top, bottom, left } = bodyOf(table);
  const isWritten = ({ row }: Cell) => row >= written.top && row <= written.bottom;
  const cells = filledCells(sheet, table, written.left);
  const others = cells.filter(cell => !isWritten(cell));
  const model = sharedFormula(cells.filter(isWritten));
  if (!model) return undefined;
  const missing = bottom - top + 1 - cells.length;
  if (others.length === 0) return missing > 0 ? model : undefined;
  const wasCalculated = missing === 0 && calculatedColumns(step, table)[written.left - left] === true;
  return wasCalculated && sharedFormula(others) && !sharedFormula([model, ...others]) ? model : undefined;
}

/** Call it within a step. */
export function calculateColumn(
  step: WorkbookStep,
  ref: SheetRef,
  { table, column, model }: ColumnToCalculate,
): void {
  const { top, bottom } = bodyOf(table);
  const formulaAt = formulaTranslator(model.formula);
  for (let row = top; row <= bottom; row++) {
    const sheet = step.sheet(ref);
    const cell = sheet.cells.at(row, column) ?? blankCell(sheet, row, column);
    const formula = formulaAt(row - model.row, 0);
    if (cell.formula === formula) continue;
    step.putCell(ref, {
      ...emptied(cell),
      ...copiedArray(model, row, column),
      formula,
      uncached: true,
    });
  }
}

/** A column that came to have one formula in all its rows since `before` gives it to new rows, whatever wrote it. */
export function followColumnFormulas(step: WorkbookStep, before: Workbook): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    if (sheet === then || (sheet.cells === then?.cells && sheet.tables === then.tables)) continue;
    for (const table of sheet.tables) {
      const { top, bottom, left, right } = bodyOf(table);
      const isNew = !then?.tables.some(({ part }) => part === table.part);
      for (let column = left; column <= right; column++) {
        const isChanged = [top, bottom].some(
          row => sheet.cells.at(row, column)?.formula !== then?.cells.at(row, column)?.formula,
        );
        if (isNew || isChanged) rememberFormula(step, sheet, table, column);
      }
    }
  }
}

/** The table's part tells the formula of its first row. */
function rememberFormula(step: WorkbookStep, sheet: Sheet, table: Table, column: number): void {
  const { top, bottom, left } = bodyOf(table);
  if (sheet.cells.at(top, column)?.formula === undefined) return;
  const cells = filledCells(sheet, table, column);
  const firstCell = cells.length === bottom - top + 1 ? sharedFormula(cells) : undefined;
  if (!firstCell) return;
  editPart(step, table.part, root => {
    const place = elements(first(root, 'tableColumns'))[column - left];
    if (!place || textContent(first(place, 'calculatedColumnFormula')) === firstCell.formula) return false;
    const others = elements(place).filter(each => localName(each) !== 'calculatedColumnFormula');
    const attributes = { array: firstCell.array && 1 };
    const text = escapeText(firstCell.formula);
    const made = create(sameNamespace(place, 'calculatedColumnFormula'), attributes, [text]);
    place.children = [made, ...others];
    return true;
  });
}

/**
 * Another row becomes a table's first one, so many rows below the old one: the formulas that the table's part tells are
 * written for it.
 */
export function moveColumnFormulas(table: LosslessNode, rows: number): void {
  for (const column of elements(first(table, 'tableColumns'))) {
    const formula = first(column, 'calculatedColumnFormula');
    if (formula) formula.children = [escapeText(formulaTranslator(textContent(formula))(rows, 0))];
  }
}

function filledCells({ cells }: Sheet, table: Table, column: number): readonly Cell[] {
  const filled: Cell[] = [];
  cells.forEachIn({ ...bodyOf(table), left: column, right: column }, cell => {
    if (!isBlank(cell)) filled.push(cell);
  });
  return filled;
}

/** The first of cells of one column that all calculate the same, each for its own row. */
function sharedFormula(cells: readonly Cell[]): FormulaCell | undefined {
  const [firstCell] = cells;
  const { formula } = firstCell ?? {};
  if (formula === undefined) return undefined;
  const formulaAt = formulaTranslator(formula);
  const isSame = ({ array, row, formula }: Cell) =>
    (!array || isSingleCell(array.range)) && formula === formulaAt(row - firstCell.row, 0);
  return cells.every(isSame) ? { ...firstCell, formula } : undefined;
}
