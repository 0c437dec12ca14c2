// Sends every formula of the workbook through a function: after sheets or names got other names, or lines moved.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** `sheet` is the one that the formula stands on; nothing for a name of the whole workbook. */
export type FormulaChange = (formula: string, sheet: Sheet | undefined) => string;

/**
 * Rewrites cells and defined names. Formulas that stay the same aren't touched, nor those on the sheet `done`. Call it
 * within a step.
 */
export function rewriteFormulas(step: WorkbookStep, change: FormulaChange, done?: Pick<Sheet, 'id'>): void {
  const known = new Map<string, string>();
  for (const { id } of step.book.sheets) {
    if (id === done?.id) continue;
    const sheet = step.sheet(id);
    const changed: Cell[] = [];
    known.clear();
    sheet.cells.forEachFormula(cell => {
      const { formula = '' } = cell;
      let next = known.get(formula);
      if (next === undefined) known.set(formula, (next = change(formula, sheet)));
      if (next !== formula) changed.push({ ...cell, formula: next });
    });
    for (const cell of changed) step.putCell(id, cell);
  }
  const { names, sheets } = step.book;
  const rewritten = names.map(each => {
    const home = sheets.find(sheet => sheet.id === each.sheet);
    const formula = change(each.formula, home);
    return formula === each.formula ? each : { ...each, formula };
  });
  if (rewritten.some((each, index) => each !== names[index])) step.changeBook({ names: rewritten });
  const { followed = [] } = step.book;
  const moved = followed.map(formula => change(formula, undefined));
  if (moved.some((formula, index) => formula !== followed[index])) step.changeBook({ followed: moved });
}
