// Formulas that are cut and pasted stand in terms of their old place, where some of what they read stays.
import type { LosslessNode } from '#core/lossless/node.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { bringRuleFormula, leaveSheetInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { ownRowToCells } from '#xlsx/formula/rewrite/table-to-cells.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { SheetRef, Table } from '#xlsx/model/sheet.ts';
import type { Move } from './follow-inputs.ts';
import { keepingOwnNames } from './own-names.ts';

/**
 * Cells that leave the rows of a table go on reading the row in which they were. Call it and the next one within the step
 * that pastes, once the cells are in their place.
 */
export function cellsLeaveTables(editor: WorkbookEditor, move: Move): void {
  const { source, home, range, target } = move;
  const down = target.top - range.top;
  const isIn = ({ range: { top, bottom } }: Table, row: number) => row >= top && row <= bottom;
  const stayed = editor.sheet(source.id).tables.filter(({ range: each }) => rowsMeet(each, range));
  if (stayed.length === 0) return;
  rewriteMoved(editor, move, (formula, { row }) => {
    const left = stayed.filter(
      table => isIn(table, row - down) && (home.id !== source.id || !isIn(table, row)),
    );
    return left.reduce((text, table) => ownRowToCells(text, table, row - down), formula);
  });
}

const rowsMeet = (one: Range, other: Range): boolean => one.top <= other.bottom && one.bottom >= other.top;

export function cellsLeaveSheet(editor: WorkbookEditor, move: Move): void {
  const { source, home, range, target } = move;
  const places = { source: source.name, home: home.name, range, target };
  const named = keepingOwnNames(editor.book, source, home, true);
  rewriteMoved(editor, move, formula => named(leaveSheetInFormula(formula, places)));
}

function rewriteMoved(
  editor: WorkbookEditor,
  { home, target }: Move,
  change: (formula: string, cell: Cell) => string,
): void {
  const changed: Cell[] = [];
  editor.sheet(home.id).cells.forEachIn(target, cell => {
    if (cell.formula === undefined) return;
    const formula = change(cell.formula, cell);
    if (formula !== cell.formula) changed.push({ ...cell, formula });
  });
  for (const cell of changed) editor.putCell(home.id, cell);
}

/** A rule or check that comes along with its cells. */
export function bringRule(
  element: LosslessNode,
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  if (copied.carried) return;
  const { range, cut } = copied;
  const [source, home, [target]] = [sourceSheet(copied), editor.sheet(ref), placedRanges(placement)];
  const named = keepingOwnNames(editor.book, source, home, cut);
  const move = { source: source.name, home: home.name, range, target };
  changeFormulas(element, formula => named(cut ? bringRuleFormula(formula, move) : formula));
}
