// A table without rows keeps one for the first entry, which its part tells. Once something stands there, it is a row like
// all others: who reads the file would leave it out of sums.
import { removeAttribute } from '#core/lossless/attributes.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { bodyOf, type Sheet } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const marks = ['insertRow', 'insertRowShift'];

export function writeBegunTables(parts: WorkbookParts, { tables, cells }: Sheet): void {
  for (const table of tables) {
    if (!parts.has(table.part) || !parts.text(table.part).includes(' insertRow=')) continue;
    let isBegun = false;
    cells.forEachIn(bodyOf(table), cell => {
      if (!isBlank(cell)) isBegun = true;
    });
    if (isBegun) for (const mark of marks) removeAttribute(parts.root(table.part), mark);
  }
}
