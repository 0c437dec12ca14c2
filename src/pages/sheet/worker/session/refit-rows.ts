// After an edit, rows whose height nobody chose take the height that their content needs.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cell-grid.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import { movedCells } from '#xlsx/model/moved-cells.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { MovedLines } from '#xlsx/save/rows/moved-lines.ts';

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

/** The earlier cells where they stand now: those that only moved with their row keep its height. */
function cellsBefore({ cells, shifts: known = [] }: Sheet, { shifts = [] }: Sheet): CellGrid {
  const since = shifts.slice(known.length);
  if (since.length === 0) return cells;
  const rows = new MovedLines(since, 'row');
  const columns = new MovedLines(since, 'column');
  return movedCells(cells, rows.moves(cells.rowsEnd - 1), column => columns.now(column));
}

/** Results that were calculated anew, and formulas that followed moved cells, leave their row as it is. */
function looksEdited(now: Cell | undefined, before: Cell | undefined): boolean {
  if (now?.style !== before?.style || now?.richText !== before?.richText) return true;
  const isResult = now?.formula !== undefined && now.formula === before?.formula;
  return !isResult && now?.value !== before?.value;
}

function fittedHeights(
  book: Workbook,
  sheet: Sheet,
  earlier: Sheet,
  measure: TextMeasurer,
): readonly LineRun<number | undefined>[] {
  const rows = new Set<number>();
  sheet.cells.forEachChange(cellsBefore(earlier, sheet), (now, before) => {
    if (rows.size > mostRows || !looksEdited(now, before)) return;
    const { row } = (now ?? before)!;
    rows.add(row);
    // A line between two rows makes either of them higher.
    const [lines, linesBefore] = [now?.style.borders, before?.style.borders];
    if (lines?.top !== linesBefore?.top) rows.add(Math.max(row - 1, 1));
    if (lines?.bottom !== linesBefore?.bottom) rows.add(row + 1);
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
