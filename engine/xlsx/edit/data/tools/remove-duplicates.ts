// Leaves the first of the rows that hold the same in the chosen columns.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { deleteCellRows, insertCells } from '#xlsx/edit/lines/shift-lines.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { fifteenDigits } from '#xlsx/formula/values/rounding.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

export interface DuplicatesRemoved {
  readonly removed: number;
  readonly remaining: number;
}

/** The selected rows come without headers. What stands below the list stays there: other lists may be wider. */
export function removeDuplicates(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  columns: readonly number[],
): DuplicatesRemoved {
  const sheet = editor.sheet(ref);
  const rows = usedRows(sheet, selected);
  assertUnprotected(sheet);
  if (columns.length === 0) throw new UserFacingError(tr('Select one or more columns.'));
  if (sheet.merges.some(merge => rangesMeet(merge, rows))) {
    throw new UserFacingError(tr('Rows with merged cells can’t be compared. Unmerge them first.'));
  }
  const seen = new Set<string>();
  const gone: number[] = [];
  for (let row = rows.top; row <= rows.bottom; row++) {
    const values = columns.map(column => {
      const value = sheet.cells.valueAt(row, column);
      // Numbers are compared by fifteen digits, so that noise in the last binary places doesn't
      // make equal results differ.
      const seenAs = typeof value === 'number' ? fifteenDigits(value) : value;
      // The type in front keeps the number 1 and the text "1" apart. Upper and lower case count as
      // the same, and blank cells equal each other.
      return `${typeof value} ${String(seenAs ?? '').toLocaleLowerCase()}`;
    });
    // The separator keeps neighboring values from running into each other, which could make
    // different rows look equal.
    const key = values.join('\u0001');
    if (seen.has(key)) gone.push(row);
    seen.add(key);
  }
  const remaining = rows.bottom - rows.top + 1 - gone.length;
  if (gone.length > 0) {
    editor.transact(tr('Remove Duplicates'), () => {
      // Only cells within the selected columns move. Of rows 2 to 11 with 3 gone, 7 remain, so
      // blank cells go in at rows 9 to 11 and push what stands below back to where it was. Both
      // steps need the same `rows`, as it was before the deletion.
      deleteCellRows(editor, ref, gone, rows);
      insertCells(editor, ref, { ...rows, top: rows.top + remaining }, 'down');
    });
  }
  return { removed: gone.length, remaining };
}
