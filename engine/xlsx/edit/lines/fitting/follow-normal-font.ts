// Rows whose height nobody chose hold a line of the Normal font, also after that changed.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lineHeight, RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import type { LineMap, LineRun } from '#xlsx/model/line-map.ts';
import { changedSheet, type Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** More rows than this take the height of an empty one: measuring them would hold up the edit. */
const mostRows = 20_000;

/** Call it within the step. A sheet that nobody looked at yet stays unread. */
export function followNormalFont(editor: WorkbookEditor, before: Workbook, measure: TextMeasurer): void {
  const height = lineHeight(editor.book.normalFont, measure);
  if (height === lineHeight(before.normalFont, measure)) return;
  const { book } = editor;
  for (const sheet of book.sheets) {
    if (sheet.defaultHeightIsChosen) continue;
    let heights: LineMap<number> | undefined;
    editor.changeSheet(sheet, {
      defaultRowHeight: height,
      get rowHeights() {
        heights ??= refitted(book, changedSheet(sheet, { defaultRowHeight: height }), measure);
        return heights;
      },
    });
  }
}

function refitted(book: Workbook, sheet: Sheet, measure: TextMeasurer): LineMap<number> {
  const { rowHeights, customHeights, defaultRowHeight } = sheet;
  const isMeasured = rowHeights.size - customHeights.size <= mostRows;
  const rows = new RowHeights(book, sheet, measure);
  const changes: LineRun<number | undefined>[] = [];
  for (const { from, to } of rowHeights.runs()) {
    for (let row = from; row <= to; row++) {
      if (customHeights.has(row)) continue;
      const fitted = isMeasured ? rows.fitted(row) : defaultRowHeight;
      changes.push({ from: row, to: row, value: fitted === defaultRowHeight ? undefined : fitted });
    }
  }
  return rowHeights.patch(changes);
}
