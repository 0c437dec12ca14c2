// Formulas that read other workbooks, each known by its place: in a cell, under a name, or in a chart, rule or control.
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Cell } from '#xlsx/model/cell.ts';

const isLinked = (formula: string) => formula.includes('[');
const cellPlace = (sheet: number, { row, column }: Cell) => `${sheet} ${row} ${column}`;

/** All of them by their places. Nothing is changed. */
export function linkedFormulas(step: WorkbookStep): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  visitLinked(step, (formula, place) => {
    found.set(place, formula);
    return formula;
  });
  return found;
}

/** Sends each of them through a function. Call it within a step. */
export function visitLinked(step: WorkbookStep, change: (formula: string, place: string) => string): void {
  for (const { id, cells } of step.book.sheets) {
    const changed: Cell[] = [];
    cells.forEachFormula(cell => {
      if (!isLinked(cell.formula ?? '')) return;
      const formula = change(cell.formula!, cellPlace(id, cell));
      if (formula !== cell.formula) changed.push({ ...cell, formula, uncached: true });
    });
    for (const cell of changed) step.putCell(id, cell);
  }
  const { names, followed = [] } = step.book;
  const changedText = (formula: string, place: string) =>
    isLinked(formula) ? change(formula, place) : formula;
  const renamed = names.map(each => {
    const formula = changedText(each.formula, `name ${each.sheet ?? ''} ${each.name}`);
    return formula === each.formula ? each : { ...each, formula };
  });
  if (renamed.some((each, at) => each !== names[at])) step.changeBook({ names: renamed });
  const moved = followed.map((formula, at) => changedText(formula, `followed ${at}`));
  if (moved.some((formula, at) => formula !== followed[at])) step.changeBook({ followed: moved });
  visitStored(step, change);
}

/** A formula of a part is the same one as long as the part has as many of them. */
function visitStored(step: WorkbookStep, change: (formula: string, place: string) => string): void {
  const counts = new Map<string, number>();
  rewriteStoredFormulas(step, '[', (formula, _home, _cells, part) => {
    if (isLinked(formula)) counts.set(part, (counts.get(part) ?? 0) + 1);
    return formula;
  });
  if (counts.size === 0) return;
  const seen = new Map<string, number>();
  rewriteStoredFormulas(step, '[', (formula, _home, _cells, part) => {
    if (!isLinked(formula)) return formula;
    const at = seen.get(part) ?? 0;
    seen.set(part, at + 1);
    return change(formula, `${part} ${at} of ${counts.get(part)}`);
  });
}
