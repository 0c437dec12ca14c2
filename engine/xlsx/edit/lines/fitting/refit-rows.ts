// After an edit, rows whose height nobody chose take the height that their content needs.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { LineMap, LineRun } from '#xlsx/model/line-map.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { followNormalFont } from './follow-normal-font.ts';

/** More rows than this keep the heights that they have: measuring them would hold up the edit. */
const mostRows = 20_000;

/**
 * Call it within the step whose changes since `before` it follows. Cells that only moved with their row keep its height.
 */
export function refitChangedRows(editor: WorkbookEditor, before: Workbook, measure: TextMeasurer): void {
  followNormalFont(editor, before, measure);
  const { since, earlier: changed, moves } = editor.changes;
  const compared = moves.length > 0 ? since : before;
  for (const { id } of editor.book.sheets) {
    const sheet = editor.sheet(id);
    const earlier = compared.sheets.find(each => each.id === id);
    if (!earlier || (earlier.cells === sheet.cells && earlier.rowStyles === sheet.rowStyles)) continue;
    if (earlier.columnStyles !== sheet.columnStyles && sheet.cells.size > mostRows) continue;
    if (sheet.cells.changedRows(earlier.cells, mostRows) > mostRows) continue;
    const rows = changedRows(sheet, earlier);
    for (const { sheet: on, top, bottom } of changed) {
      for (let row = top; on === id && row <= bottom && rows.size <= mostRows; row++) rows.add(row);
    }
    if (rows.size > mostRows) continue;
    const heights = fittedHeights(new RowHeights(editor.book, sheet, measure), sheet, rows);
    if (heights.length > 0) editor.changeSheet(id, { rowHeights: sheet.rowHeights.patch(heights) });
  }
}

/** Results that were calculated anew, and formulas that followed moved cells, leave their row as it is. */
function looksEdited(now: Cell | undefined, before: Cell | undefined): boolean {
  if (now?.style !== before?.style || now?.richText !== before?.richText) return true;
  const isResult = now?.formula !== undefined && now.formula === before?.formula;
  return !isResult && now?.value !== before?.value;
}

function changedRows(sheet: Sheet, earlier: Sheet): Set<number> {
  const rows = new Set<number>();
  sheet.cells.forEachChange(earlier.cells, (now, before) => {
    if (!looksEdited(now, before)) return true;
    const { row } = (now ?? before)!;
    rows.add(row);
    // A line between two rows makes either of them higher.
    const [lines, linesBefore] = [now?.style.borders, before?.style.borders];
    if (lines?.top !== linesBefore?.top) rows.add(Math.max(row - 1, 1));
    if (lines?.bottom !== linesBefore?.bottom) rows.add(row + 1);
    return rows.size <= mostRows;
  });
  for (const row of restyledRows(sheet.rowStyles, earlier.rowStyles)) {
    if (rows.size > mostRows) break;
    rows.add(row);
  }
  return rows;
}

/** Those that were formatted as a whole, or aren't any more. */
function* restyledRows(now: LineMap<number>, before: LineMap<number>): Generator<number> {
  if (now === before) return;
  const kept = new Set<unknown>(now.runs()).intersection(new Set<unknown>(before.runs()));
  for (const run of [...now.runs(), ...before.runs()]) {
    if (kept.has(run)) continue;
    for (let row = run.from; row <= run.to; row++) if (now.get(row) !== before.get(row)) yield row;
  }
}

function fittedHeights(
  heights: RowHeights,
  sheet: Sheet,
  rows: ReadonlySet<number>,
): readonly LineRun<number | undefined>[] {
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
