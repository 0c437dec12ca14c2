// Leaves the first of the rows that hold the same in the chosen columns.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertMovable, rearranged } from '#xlsx/edit/data/sorting/rearranged.ts';
import { deleteCells } from '#xlsx/edit/lines/shift-lines.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';

export interface DuplicatesRemoved {
  readonly removed: number;
  readonly remaining: number;
}

/** `rows` come without headers. Cells below the list move up, within its columns. */
export function removeDuplicates(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: Range,
  columns: readonly number[],
): DuplicatesRemoved {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  if (columns.length === 0) throw new UserFacingError(tr('Select one or more columns.'));
  if (sheet.merges.some(merge => rangesMeet(merge, rows))) {
    throw new UserFacingError(tr('Rows with merged cells can’t be compared. Unmerge them first.'));
  }
  const seen = new Set<string>();
  const kept: number[] = [];
  const gone: number[] = [];
  for (let row = rows.top; row <= rows.bottom; row++) {
    const values = columns.map(column => {
      const value = sheet.cells.valueAt(row, column);
      return `${typeof value} ${String(value ?? '').toLocaleLowerCase()}`;
    });
    const key = values.join('\u0001');
    (seen.has(key) ? gone : kept).push(row);
    seen.add(key);
  }
  const result = { removed: gone.length, remaining: kept.length };
  if (gone.length === 0) return result;
  assertMovable(editor, sheet, rows);
  editor.transact(tr('Remove Duplicates'), () => {
    // The doubles go to the end first, so that the cells below move only once.
    const sources = new Map([...kept, ...gone].map((from, at) => [rows.top + at, from]));
    const steps = rearranged(sheet.cells, rows, sources);
    let step = steps.next();
    while (!step.done) step = steps.next();
    editor.changeSheet(ref, { cells: step.value });
    deleteCells(editor, ref, { ...rows, top: rows.top + kept.length }, 'up');
  });
  return result;
}
