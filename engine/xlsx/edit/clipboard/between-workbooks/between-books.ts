// Cells that were cut and pasted into another workbook: formulas in both go on reading the same cells, through links.

import { finished } from '#core/bytes/paced.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { convertingTable } from '#xlsx/edit/tables/convert-table.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import {
  joinCellsInFormula,
  leaveBookInFormula,
  type MovedCells,
  moveCellsInFormula,
} from '#xlsx/formula/rewrite/move-cells.ts';
import { tableToCells } from '#xlsx/formula/rewrite/table-to-cells.ts';
import { isWithin, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const chartPart = /^xl\/charts\/[^/]+\.xml$/i;

/** Whether anything but the cells themselves reads them. */
export function areRead(book: Workbook, sheet: Sheet, range: Range): boolean {
  const move = { source: sheet.name, home: '', range, target: range };
  const tables = tablesWithin(sheet, range);
  const reads = (formula: string, home?: string) =>
    moveCellsInFormula(formula, home, move) !== formula ||
    tables.some(
      table => tableToCells(formula, table, { prefix: `${sheetPrefixText(sheet.name)}!` }) !== formula,
    );
  const byCell = book.sheets.some(each => {
    let found = false;
    each.cells.forEachFormula(({ row, column, formula = '' }) => {
      found ||= !(each.id === sheet.id && rangeHolds(range, row, column)) && reads(formula, each.name);
    });
    return found;
  });
  return byCell || book.names.some(({ formula }) => reads(formula)) || chartsRead(book, reads);
}

/** Whole tables that go along with the cells. */
const tablesWithin = ({ tables }: Sheet, range: Range): readonly Table[] =>
  tables.filter(table => isWithin(table.range, range));

/** In the workbook that the cells left: tables go with them, and what named these names cells. Call it within a step. */
export function giveTablesUp(editor: WorkbookEditor, id: number, range: Range): void {
  for (const table of tablesWithin(editor.sheet(id), range)) finished(convertingTable(editor, id, table));
}

const chartsRead = ({ package: source }: Workbook, reads: (formula: string) => boolean): boolean =>
  source
    .partNames()
    .filter(part => chartPart.test(part))
    .some(part => {
      const text = new TextDecoder().decode(source.partPeek(part));
      return [...text.matchAll(/<(?:\w+:)?f>([^<]+)</g)].some(([, formula]) => reads(formula!));
    });

/**
 * In the workbook that the cells left: what reads them finds them through the link of that number. Rules and lists of
 * checks can't read other workbooks, and stay. Call it within a step.
 */
export function followLeft(editor: WorkbookEditor, move: MovedCells, link: number): void {
  const linked = { ...move, home: `[${link}]${move.home}` };
  rewriteFormulas(editor, (formula, sheet) => moveCellsInFormula(formula, sheet?.name, linked));
  for (const part of editor.book.package.partNames()) {
    if (!chartPart.test(part)) continue;
    editPart(editor, part, root =>
      changeFormulas(root, formula => moveCellsInFormula(formula, undefined, linked)),
    );
  }
}

/**
 * In the workbook where they are now: `formulas` are theirs as they stood before. What they read and what stayed is read
 * through the link; what read them through it, reads them here. Call it within a step, once they are in their place.
 */
export function followArrived(
  editor: WorkbookEditor,
  home: number,
  formulas: readonly Cell[],
  move: MovedCells,
  link: number | undefined,
  here?: string,
): void {
  if (link !== undefined) rewriteFormulas(editor, formula => joinCellsInFormula(formula, move, link));
  const [down, across] = [move.target.top - move.range.top, move.target.left - move.range.left];
  for (const { row, column, formula = '' } of formulas) {
    const cell = editor.sheet(home).cells.at(row + down, column + across);
    if (cell?.formula === undefined) continue;
    const next = leaveBookInFormula(formula, move, link ?? 0, here);
    if (next !== cell.formula) editor.putCell(home, { ...cell, formula: next });
  }
}
