// What windows remember of a sheet stays as it is when steps are taken back or made again.
import { changedSheet, type Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/**
 * The version `target` with the views that the sheets have in `current`. Panes that a step changed by its lines, and nobody
 * since it `left` them, go back with it.
 */
export function keptViews(target: Workbook, current: Workbook, left?: Workbook): Workbook {
  let changed = false;
  const sheets = target.sheets.map(sheet => {
    const now = current.sheets.find(each => each.id === sheet.id);
    if (!now || now === sheet || now.view === sheet.view) return sheet;
    changed = true;
    const then = left?.sheets.find(each => each.id === sheet.id);
    const isLeft = then !== undefined && then.view.frozen === now.view.frozen;
    return changedSheet(sheet, {
      view: isLeft ? { ...now.view, frozen: sheet.view.frozen } : now.view,
    });
  });
  return changed ? { ...target, sheets } : target;
}

/** Whether the two versions differ in more than what windows remember and calculations came across. */
export function differsBesideViews(one: Workbook, other: Workbook): boolean {
  if (one === other) return false;
  const { sheets, activeSheet: _, circular: __, followed: ___, ...rest } = one;
  const fields = Object.entries(rest).some(([key, value]) => other[key as keyof Workbook] !== value);
  return (
    fields ||
    sheets.length !== other.sheets.length ||
    sheets.some((sheet, index) => {
      const then = other.sheets[index];
      if (sheet === then) return false;
      const keys = Object.keys(sheet) as (keyof Sheet)[];
      return keys.some(key => key !== 'view' && sheet[key] !== then[key]);
    })
  );
}
