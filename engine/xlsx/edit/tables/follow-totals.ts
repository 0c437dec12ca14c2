// The part of a table says again what its total row holds: labels, functions, and formulas that somebody wrote.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { functionOfTotal } from './total-functions.ts';

/** Brings the tables in line whose total row was written to since `before`. */
export function followTotalCells(step: WorkbookStep, before: Workbook): void {
  // Sheets are compared by identity. One whose `cells` is still the same object as before had
  // nothing written to it, so its tables are passed over.
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    if (sheet === then || sheet.cells === then?.cells) continue;
    for (const table of sheet.tables) {
      if (table.totalsRows === 0) continue;
      // A table counts as new where `before` knew no total row for it: the sheet or the table is
      // new, or its total row was just turned on. All its totals are written then, with no
      // comparing of cells.
      const isNew = !then?.tables.some(({ part, totalsRows }) => part === table.part && totalsRows > 0);
      if (isNew || !then || isWritten(sheet, then, table)) writeTotals(step, sheet, table);
    }
  }
}

/**
 * Looks for a difference in the total row, cell by cell at the same addresses. These name the same
 * cells only while the sheet's `shifts` are unchanged, hence the early way out.
 */
function isWritten(sheet: Sheet, then: Sheet, { range: { bottom, left, right } }: Table): boolean {
  if (sheet.shifts !== then.shifts) return false;
  for (let column = left; column <= right; column++) {
    const [now, old] = [sheet.cells.at(bottom, column), then.cells.at(bottom, column)];
    // The value counts only where no formula is left. A formula's result may change with the data
    // above it, and that is no writing to the total row.
    if (now?.formula !== old?.formula || (now?.formula === undefined && now?.value !== old?.value))
      return true;
  }
  return false;
}

function writeTotals(step: WorkbookStep, { cells }: Sheet, { part, name, range, columns }: Table): void {
  editPart(step, part, root => {
    // The stored columns go by their order: the third `tableColumn` belongs to the cell at
    // `range.left + 2`.
    elements(first(root, 'tableColumns')).forEach((column, at) => {
      const cell = cells.at(range.bottom, range.left + at);
      writeTotal(column, cell?.formula ?? '', cell?.value, kindOf(cell?.formula, name, columns[at] ?? ''));
    });
    return true;
  });
}

/**
 * Undefined stands for no formula at all, "custom" for one that `functionOfTotal` has no function
 * for.
 */
const kindOf = (formula: string | undefined, table: string, column: string) =>
  formula === undefined ? undefined : (functionOfTotal(formula, table, column) ?? 'custom');

/**
 * Clears whatever the column said about its total, then writes one of three: a function, a label,
 * or "custom" with its formula. An empty cell or a plain number leaves the column with none of
 * them.
 */
function writeTotal(column: LosslessNode, formula: string, value: unknown, kind: string | undefined): void {
  keepChildren(column, each => localName(each) !== 'totalsRowFormula');
  removeAttribute(column, 'totalsRowFunction');
  removeAttribute(column, 'totalsRowLabel');
  if (kind !== undefined) setAttribute(column, 'totalsRowFunction', kind);
  else if (typeof value === 'string') setAttribute(column, 'totalsRowLabel', escapedText(value));
  if (kind !== 'custom') return;
  const made = create(sameNamespace(column, 'totalsRowFormula'), {}, [escapeText(formula)]);
  // Without a `calculatedColumnFormula` the index is -1, so the new element goes in at 0, before
  // all others. Else it comes right after that one, as the schema's order of elements wants it.
  const after = column.children.findIndex(
    each => typeof each === 'object' && 'name' in each && localName(each) === 'calculatedColumnFormula',
  );
  column.children.splice(after + 1, 0, made);
}
