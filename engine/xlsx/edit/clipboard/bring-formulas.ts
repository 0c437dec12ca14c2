// Formulas that are cut and pasted stand in terms of their old place, where some of what they read stays.
import type { LosslessNode } from '#core/lossless/node.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { bringRuleFormula, leaveSheetInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { renameNameInFormula } from '#xlsx/formula/rewrite/rename-name.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { type CopiedCells, sourceSheet } from './copied-cells.ts';
import type { Move } from './follow-inputs.ts';
import { type Placement, placedRanges } from './placement.ts';

/** Call it within the step that pastes, once the cells are in their place. */
export function cellsLeaveSheet(editor: WorkbookEditor, { source, home, range, target }: Move): void {
  const move = { source: source.name, home: home.name, range, target };
  const ownNames = editor.book.names.filter(({ sheet }) => sheet === source.id);
  const changed: Cell[] = [];
  editor.sheet(home.id).cells.forEachIn(target, cell => {
    if (cell.formula === undefined) return;
    const read = leaveSheetInFormula(cell.formula, move);
    const formula = ownNames.reduce((text, { name }) => nameOfSheet(text, name, source.name), read);
    if (formula !== cell.formula) changed.push({ ...cell, formula });
  });
  for (const cell of changed) editor.putCell(home.id, cell);
}

/** The formula with the sheet before a name that belongs to it alone. */
const nameOfSheet = (formula: string, name: string, sheet: string): string =>
  renameNameInFormula(formula, '', name, `${sheetPrefixText(sheet)}!${name}`, written => written === '');

/** A rule or check that comes along with its cells. */
export function bringRule(
  element: LosslessNode,
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  if (!copied.cut) return;
  const [target] = placedRanges(placement);
  const move = {
    source: sourceSheet(copied).name,
    home: editor.sheet(ref).name,
    range: copied.range,
    target,
  };
  changeFormulas(element, formula => bringRuleFormula(formula, move));
}
