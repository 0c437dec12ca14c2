// Changes of what several PivotTables share.

import { type FormerReport, formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { allReports, type ReportPlace } from '#xlsx/pivots/reports.ts';

type KnownReport = Pick<ReportPlace, 'sheet' | 'part'> & { readonly before: FormerReport };

/** All reports on the cache as they are before what they share changes. */
export const reportsOn = ({ book }: WorkbookEditor, cache: string): readonly KnownReport[] =>
  allReports(book)
    .filter(each => each.cache === cache)
    .map(({ sheet, part }) => ({ sheet, part, before: formerReport(book, sheet, part) }));

export function layOut(editor: WorkbookEditor, reports: readonly KnownReport[]): void {
  for (const { sheet, part, before } of reports) writeReport(editor, sheet, part, before);
}

/** Lays all reports on the cache out anew behind the change. Call it within a step. */
export function changeCache(editor: WorkbookEditor, cache: string, change: () => void): void {
  const reports = reportsOn(editor, cache);
  change();
  layOut(editor, reports);
}
