// References to cells that were cut and pasted lead to their new place: in formulas and names, charts, lists of checks,
// and what PivotTables and sparklines show.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type FormulaReference, isFixed } from '#xlsx/formula/language/reference.ts';
import { moveCellsInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { isWithin, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { firstCell, rangesIn } from '#xlsx/read/ranges.ts';
import { cellsLeaveSheet } from './bring-formulas.ts';
import { followInputs, type Move } from './follow-inputs.ts';

/** Call it within the step that pastes. */
export function followMoved(editor: WorkbookEditor, move: Move): void {
  const { source, home, range, target } = move;
  const cells = { source: source.name, home: home.name, range, target };
  if (home.id !== source.id) cellsLeaveSheet(editor, move);
  rewriteFormulas(editor, (formula, sheet) => moveCellsInFormula(formula, sheet?.name, cells));
  rewriteStoredFormulas(editor, source.name, (formula, sheet, places) => {
    const ofRule = rangesIn(places ?? '');
    // What came along follows already.
    const stays =
      ofRule.length > 0 && !(sheet?.id === home.id && ofRule.every(each => isWithin(each, target)));
    const isFollowing = (reference: FormulaReference) =>
      places === undefined || isFixed(reference) || (stays && isWithin(readBy(ofRule, reference), range));
    return moveCellsInFormula(formula, sheet?.name, cells, isFollowing);
  });
  followInputs(editor, move);
  notePlaces(editor, {
    kind: 'move',
    from: { ...range, sheet: source.name },
    to: { ...target, sheet: home.name },
  });
}

/** All that a reference means for the cells of a rule: what is relative in it names another cell for each of them. */
function readBy(cells: readonly Range[], { start, end = start }: FormulaReference): Range {
  const first = firstCell(cells);
  const down = Math.max(...cells.map(({ bottom }) => bottom)) - first.row;
  const across = Math.max(...cells.map(({ right }) => right)) - first.column;
  return {
    top: start.row ?? 1,
    left: start.column ?? 1,
    bottom: end.row === undefined ? lastRow : end.row + (end.absRow ? 0 : down),
    right: end.column === undefined ? lastColumn : end.column + (end.absColumn ? 0 : across),
  };
}
