// After an edit, rows whose height nobody chose take the height that their content needs.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** More rows than this keep the heights that they have: measuring them would hold up the edit. */
const mostRows = 20_000;

/** Call it within the step whose changes it follows; `before` is the workbook at the step's beginning. */
export function refitChangedRows(editor: WorkbookEditor, before: Workbook, measure: TextMeasurer): void {
  for (const { id } of editor.book.sheets) {
    const sheet = editor.sheet(id);
    const earlier = before.sheets.find(each => each.id === id);
    if (!earlier || earlier === sheet || earlier.cells === sheet.cells) continue;
    if (earlier.columnStyles !== sheet.columnStyles && sheet.cells.size > mostRows) continue;
    const heights = fittedHeights(editor.book, sheet, earlier, measure);
    if (heights.length > 0) editor.changeSheet(id, { rowHeights: sheet.rowHeights.patch(heights) });
  }
}

function fittedHeights(
  book: Workbook,
  sheet: Sheet,
  earlier: Sheet,
  measure: TextMeasurer,
): readonly LineRun<number | undefined>[] {
  const rows = new Set<number>();
  sheet.cells.forEachChange(earlier.cells, (now, before) => {
    // A result that was calculated anew leaves its row as it is.
    const typed = now?.formula === undefined || now.formula !== before?.formula || now.style !== before.style;
    if (!typed || rows.size > mostRows) return;
    const { row } = (now ?? before)!;
    rows.add(row);
    // A line between two rows makes either of them higher.
    if (now?.style.borders !== before?.style.borders) rows.add(Math.max(row - 1, 1)).add(row + 1);
  });
  if (rows.size > mostRows) return [];
  const heights = new RowHeights(book, sheet, measure);
  return [...rows]
    .filter(row => !sheet.customHeights.has(row) && !sheetRowHidden(sheet, row))
    .filter(row => !sheet.defaultHeightIsChosen || sheet.rowHeights.has(row))
    .sort((one, other) => one - other)
    .flatMap(row => {
      const fitted = heights.fitted(row);
      const stored = sheet.rowHeights.get(row);
      const value = fitted === sheet.defaultRowHeight ? undefined : fitted;
      return stored === value ? [] : [{ from: row, to: row, value }];
    });
}
