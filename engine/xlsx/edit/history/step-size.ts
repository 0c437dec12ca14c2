// What a step holds on to, counted against the budget of the history.
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The cells and bytes of parts that differ between two versions of a workbook. */
export function stepSize(before: Workbook, after: Workbook): { cells: number; bytes: number } {
  let cells = 0;
  for (const sheet of after.sheets) {
    const old = before.sheets.find(each => each.id === sheet.id);
    if (old === sheet) continue;
    if (!old) cells += sheet.cells.size;
    else if (old.cells !== sheet.cells) cells += sheet.cells.changesSince(old.cells);
  }
  let bytes = 0;
  if (before.package !== after.package) {
    const now = after.package.partVersions();
    for (const [name, version] of Object.entries(before.package.partVersions())) {
      if (now[name] !== version) bytes += version.length;
    }
  }
  return { cells, bytes };
}
