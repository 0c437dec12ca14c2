// References to cells that were cut and pasted lead to their new place: in formulas and names, charts, lists of checks,
// and what PivotTables and sparklines show.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isFixed } from '#xlsx/formula/language/reference.ts';
import { moveCellsInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { followInputs, type Move } from './follow-inputs.ts';
import { cellsLeaveSheet } from './leave-sheet.ts';

/** Call it within the step that pastes. */
export function followMoved(editor: WorkbookEditor, move: Move): void {
  const { source, home, range, target } = move;
  const cells = { source: source.name, home: home.name, range, target };
  if (home.id !== source.id) cellsLeaveSheet(editor, move);
  rewriteFormulas(editor, (formula, sheet) => moveCellsInFormula(formula, sheet?.name, cells));
  // Relative references of rules and checks mean another cell for each of theirs.
  rewriteStoredFormulas(editor, source.name, (formula, sheet) =>
    moveCellsInFormula(formula, sheet?.name, cells, isFixed),
  );
  followInputs(editor, move);
  notePlaces(editor, {
    kind: 'move',
    from: { ...range, sheet: source.name },
    to: { ...target, sheet: home.name },
  });
}
