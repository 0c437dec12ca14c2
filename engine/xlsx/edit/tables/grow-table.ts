// A table takes in what is written right below or beside it, and gets another row where somebody goes on behind its last
// cell. New rows look and calculate like the one above them.
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { clearChecks } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { insertCells } from '#xlsx/edit/lines/shift-lines.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import {
  commonRange,
  isSingleCell,
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeHolds,
  rangesMeet,
} from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef, Table } from '#xlsx/model/sheet.ts';
import { validationRules } from '#xlsx/validation/stored-rules.ts';
import { calculateColumn, columnsToCalculate } from './column-formula.ts';
import { fillColumn, fillRow } from './fill-lines.ts';
import { placeRules } from './place-rules.ts';
import { tableNow, writeTableRange } from './write-table.ts';

interface Growth {
  readonly table: Table;
  readonly range: Range;
}

/**
 * The table that takes in cells which were just written, and how far it reaches then. They may begin in its last rows,
 * and be wider than it.
 */
export function growthFor(sheet: Sheet, written: Range): Growth | undefined {
  if (sheet.protection) return undefined;
  for (const table of sheet.tables) {
    const { range, headerRows, totalsRows } = table;
    const isBelow =
      written.top >= range.top + headerRows &&
      written.top <= range.bottom + 1 &&
      written.bottom > range.bottom &&
      written.left >= range.left &&
      written.left <= range.right;
    const isBeside =
      written.left === range.right + 1 && written.top >= range.top && written.bottom <= range.bottom;
    if (!(isBelow && totalsRows === 0) && !isBeside) continue;
    const grown = isBelow ? { ...range, bottom: written.bottom } : { ...range, right: written.right };
    const added = isBelow ? { ...grown, top: range.bottom + 1 } : { ...grown, left: range.right + 1 };
    if (isFree(sheet, table, added, written) && belongs(sheet, table, commonRange(added, written)))
      return { table, range: grown };
  }
  return undefined;
}

/**
 * Makes the cell one for texts where an entry is about to go on with a table's column of texts, so that codes such as 00123
 * stay what they are. `top` is the first row of all that is written at once. Call it within a step.
 */
export function goOnWithTexts(
  editor: WorkbookEditor,
  ref: SheetRef,
  { row, column }: Position,
  text: string,
  top = row,
): void {
  if (text.startsWith('=') || !isBelowTexts(editor.sheet(ref), { row, column }, top)) return;
  formatCell(editor, ref, row, column, { numberFormat: '@' });
}

function isBelowTexts(sheet: Sheet, { row, column }: Position, top: number): boolean {
  const table = sheet.tables.find(
    ({ range, totalsRows }) =>
      totalsRows === 0 && row > range.bottom && top <= range.bottom + 1 && rangeHolds(range, top - 1, column),
  );
  const cell = sheet.cells.at(row, column);
  if (!table || sheet.protection || (cell && (!isBlank(cell) || cell.style.numberFormat !== 'General')))
    return false;
  return sheet.cells.at(table.range.bottom, column)?.style.numberFormat === '@';
}

/** Whether nothing lies where the table grows but what was just written. */
function isFree({ cells, merges, tables }: Sheet, table: Table, added: Range, written?: Range): boolean {
  if (merges.some(merge => rangesMeet(merge, added))) return false;
  if (tables.some(other => other !== table && rangesMeet(other.range, added))) return false;
  let isEmpty = true;
  cells.forEachIn(added, cell => {
    if (!isBlank(cell) && !(written && rangeHolds(written, cell.row, cell.column))) isEmpty = false;
  });
  return isEmpty;
}

/**
 * Whether the written cells go on with the table. Formulas right below it do where they calculate what the row above them
 * does: others, such as totals, would soon add up themselves.
 */
function belongs({ cells }: Sheet, { range: { bottom } }: Table, written: Range | undefined): boolean {
  let [isWritten, isOther] = [false, false];
  if (!written) return false;
  cells.forEachIn(written, cell => {
    if (isBlank(cell)) return;
    isWritten = true;
    // A table has no room for an array.
    if (cell.array && !isSingleCell(cell.array.range)) isOther = true;
    if (cell.formula === undefined || cell.row <= bottom) return;
    const above = cells.at(bottom, cell.column)?.formula;
    if (above === undefined || formulaTranslator(above)(cell.row - bottom, 0) !== cell.formula)
      isOther = true;
  });
  return isWritten && !isOther;
}

/** Call it within a step. */
export function growTable(editor: WorkbookEditor, ref: SheetRef, { table, range }: Growth): void {
  const before = table.range;
  writeTableRange(editor, ref, table, range);
  for (let row = before.bottom + 1; row <= range.bottom; row++) fillRow(editor, ref, table, row);
  for (let column = before.right + 1; column <= range.right; column++) {
    fillColumn(editor, ref, range, column);
    for (const each of columnsToCalculate(editor, ref, { ...range, left: column, right: column }))
      calculateColumn(editor, ref, each);
  }
  if (range.bottom > before.bottom) extendPlaces(editor, ref, table, range);
}

/** Adds a row at the end, above the totals; gives its number. Call it within a step. */
export function addTableRow(editor: WorkbookEditor, ref: SheetRef, part: string): number {
  const table = tableNow(editor, ref, part);
  const { range, totalsRows } = table;
  const row = range.bottom - totalsRows + 1;
  const line = { top: row, bottom: row, left: range.left, right: range.right };
  const sheet = editor.sheet(ref);
  const hasRoom = totalsRows === 0 && isFree(sheet, table, line);
  if (hasRoom) copyLooks(editor, ref, line);
  else insertCells(editor, ref, line, 'down');
  const moved = tableNow(editor, ref, part);
  if (moved.range.bottom === range.bottom) {
    growTable(editor, ref, { table: moved, range: { ...range, bottom: range.bottom + 1 } });
  } else {
    fillRow(editor, ref, moved, row);
    extendPlaces(editor, ref, { ...moved, range }, { ...range, bottom: range.bottom + 1 });
  }
  return row;
}

/** Whatever the empty cells of a new row looked like, as many templates have them below a table: it goes on with the table. */
function copyLooks(editor: WorkbookEditor, ref: SheetRef, { top: row, left, right }: Range): void {
  const sheet = editor.sheet(ref);
  for (let column = left; column <= right; column++) {
    const { styleIndex, style } = sheet.cells.at(row - 1, column) ?? blankCell(sheet, row - 1, column);
    editor.putCell(ref, { ...blankCell(sheet, row, column), styleIndex, style });
  }
}

/** What reached from the first to the last row of a column reaches to the new last one. */
function extendPlaces(
  editor: WorkbookEditor,
  ref: SheetRef,
  { range: before, headerRows, totalsRows }: Table,
  { bottom }: Range,
): void {
  const { name, id } = editor.sheet(ref);
  const [first, last] = [before.top + headerRows, before.bottom - totalsRows];
  const added = bottom - before.bottom;
  const isColumns = (top: number | undefined, end: number | undefined, left = 0, right = lastColumn + 1) =>
    top === first && end === last && left >= before.left && right <= before.right;
  const extended = (formula: string, home: Sheet | undefined): string => {
    try {
      return mapReferences(formula, reference => {
        const { sheet, start, end } = reference;
        const [own] = sheet === undefined ? [home?.name] : prefixSheets(sheet);
        const isHere = own?.toLowerCase() === name.toLowerCase();
        if (!isHere || !end || !isColumns(start.row, end.row, start.column, end.column)) return reference;
        return { ...reference, end: { ...end, row: Math.min(last + added, lastRow) } };
      });
    } catch (error) {
      if (error instanceof FormulaSyntaxError) return formula;
      throw error;
    }
  };
  rewriteFormulas(editor, extended);
  rewriteStoredFormulas(editor, name, extended);
  const isExtended = ({ top, bottom, left, right }: Range) =>
    bottom === last && top >= first && isColumns(first, last, left, right);
  // Cells that were copied here brought checks of their own, and a cell has only one.
  const checked = validationRules(editor.book, editor.sheet(id)).flatMap(rule =>
    rule.ranges.filter(isExtended),
  );
  const taken = checked.map(range => ({ ...range, top: last + 1, bottom: last + added }));
  if (taken.length > 0) clearChecks(editor, id, taken);
  placeRules(editor, id, range => (isExtended(range) ? { ...range, bottom: last + added } : range));
}
