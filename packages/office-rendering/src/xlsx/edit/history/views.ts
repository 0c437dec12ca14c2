// What windows remember of a sheet stays as it is when steps are taken back or made again.
import { changedSheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The version `target` with the views that the sheets have in `current`. */
export function keptViews(target: Workbook, current: Workbook): Workbook {
  let changed = false;
  const sheets = target.sheets.map(sheet => {
    const now = current.sheets.find(each => each.id === sheet.id);
    if (!now || now === sheet || now.view === sheet.view) return sheet;
    changed = true;
    return changedSheet(sheet, { view: now.view });
  });
  return changed ? { ...target, sheets } : target;
}
