// The part of a table says again what its total row holds: labels, functions, and formulas that somebody wrote.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  elementChildren,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { functionOfTotal } from './total-functions.ts';

/** Brings the tables in line whose total row was written to since `before`. */
export function followTotalCells(step: WorkbookStep, before: Workbook): void {
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    if (sheet === then || sheet.cells === then?.cells) continue;
    for (const table of sheet.tables) {
      if (table.totalsRows === 0) continue;
      const isNew = !then?.tables.some(({ part, totalsRows }) => part === table.part && totalsRows > 0);
      if (isNew || !then || isWritten(sheet, then, table)) writeTotals(step, sheet, table);
    }
  }
}

function isWritten(sheet: Sheet, then: Sheet, { range: { bottom, left, right } }: Table): boolean {
  if (sheet.shifts !== then.shifts) return false;
  for (let column = left; column <= right; column++) {
    const [now, old] = [sheet.cells.at(bottom, column), then.cells.at(bottom, column)];
    if (now?.formula !== old?.formula || (now?.formula === undefined && now?.value !== old?.value))
      return true;
  }
  return false;
}

function writeTotals(step: WorkbookStep, { cells }: Sheet, { part, name, range, columns }: Table): void {
  editPart(step, part, root => {
    elementChildren(rawChild(root, 'tableColumns')).forEach((column, at) => {
      const cell = cells.at(range.bottom, range.left + at);
      writeTotal(column, cell?.formula ?? '', cell?.value, kindOf(cell?.formula, name, columns[at] ?? ''));
    });
    return true;
  });
}

const kindOf = (formula: string | undefined, table: string, column: string) =>
  formula === undefined ? undefined : (functionOfTotal(formula, table, column) ?? 'custom');

function writeTotal(column: RawElement, formula: string, value: unknown, kind: string | undefined): void {
  const { attrs } = column;
  keepChildren(column, each => localName(each.name) !== 'totalsRowFormula');
  attrs.delete('totalsRowFunction');
  attrs.delete('totalsRowLabel');
  if (kind !== undefined) attrs.set('totalsRowFunction', kind);
  else if (typeof value === 'string') attrs.set('totalsRowLabel', escapedText(value));
  if (kind !== 'custom') return;
  const made = rawElement(sameNamespace(column, 'totalsRowFormula'), {}, [formula]);
  const after = column.children.findIndex(
    each => typeof each === 'object' && 'name' in each && localName(each.name) === 'calculatedColumnFormula',
  );
  column.children.splice(after + 1, 0, made);
}
