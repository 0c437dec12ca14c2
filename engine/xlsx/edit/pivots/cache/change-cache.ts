// Changes of what several PivotTables share.

import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { allReports } from '#xlsx/pivots/reports.ts';

/** Lays all reports on the cache out anew behind the change. Call it within a step. */
export function changeCache(editor: WorkbookEditor, cache: string, change: () => void): void {
  const reports = allReports(editor.book)
    .filter(each => each.cache === cache)
    .map(({ sheet, part }) => ({ sheet, part, before: formerReport(editor.book, sheet, part) }));
  change();
  for (const { sheet, part, before } of reports) writeReport(editor, sheet, part, before);
}
