// The PivotTable that an edit is meant for.
import { tr } from '#types/tr.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type ReportPlace, reportAt } from '#xlsx/pivots/reports.ts';

/**
 * Finds the PivotTable that covers the active cell of the given sheet and returns its place. It
 * never returns undefined: outside of any report it throws an error meant for the person, so
 * callers can use the result unchecked.
 */
export function reportHere({ book }: WorkbookEditor, { sheet, active }: EditPlace): ReportPlace {
  const found = reportAt(book, sheet, active.row, active.column);
  if (!found) throw new PivotTableError(tr('There is no PivotTable here. Select a cell of one first.'));
  return found;
}
