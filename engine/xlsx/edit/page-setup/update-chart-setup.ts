// Changes of how a chart sheet is printed: it has one page, and no cells.
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';
import { chartPage } from '#xlsx/print/chart-sheet-page.ts';
import { defaultPaper } from '#xlsx/print/page-setup.ts';
import { checkSetup, type PageSetupPatch, writeMarkup } from './update-page-setup.ts';

/**
 * The part of a page setup that applies without cells. The names and types come from
 * `PageSetupPatch`, so the same check and the same writer serve both.
 */
export type ChartSetupPatch = Pick<
  PageSetupPatch,
  'paperSize' | 'landscape' | 'margins' | 'firstPageNumber' | 'headerFooter'
>;

/** One step. */
export function updateChartSetup(editor: WorkbookEditor, sheet: OtherSheet, patch: ChartSetupPatch): void {
  // Runs before the transaction, against the chart page's own stored margins.
  checkSetup(patch, chartPage(editor.book, sheet).margins);
  editor.transact(tr('Page Setup'), () =>
    editPart(editor, sheet.part, root => {
      // Reports a change every time, even when the values are the same as before;
      // `updatePageSetup` compares the markup instead.
      writeMarkup(root, patch, defaultPaper(editor.book));
      return true;
    }),
  );
}
