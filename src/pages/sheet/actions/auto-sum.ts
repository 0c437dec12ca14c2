// AutoSum and its kin: the numbers beside the active cell, or all of a selection at once.
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { referenceTo } from './typing.ts';

/** A formula to be looked at and entered; nothing where several cells were selected, which have their sums then. */
export function autoSum(session: SheetSession, name = 'SUM'): string | undefined {
  // Only the first area decides which way is taken, though sumSelection then works through all of
  // them.
  const { sheet, selection } = session;
  const [range] = selection.ranges;
  if (range.top !== range.bottom || range.left !== range.right) {
    sumSelection(session, name);
    return undefined;
  }
  const { row, column } = selection.active;
  // Rows and columns count from 1, so the bounds end both walks at the edge of the sheet. Blanks
  // and texts end a run too.
  const isNumber = (r: number, c: number) => r > 0 && c > 0 && typeof sheet.cells.valueAt(r, c) === 'number';
  const of = (area: Range) => `=${name}(${referenceTo(session, area)})`;
  let [top, left] = [row, column];
  // Numbers above win over numbers to the left. With B2 to B4 filled and B5 active, top goes from
  // 5 to 2 and the area is B2:B4.
  while (isNumber(top - 1, column)) top--;
  if (top < row) return of({ top, bottom: row - 1, left: column, right: column });
  while (isNumber(row, left - 1)) left--;
  if (left < column) return of({ top: row, bottom: row, left, right: column - 1 });
  return `=${name}()`;
}

/** Results go to a blank last row or column of each area, else below it, or beside a single row. */
function sumSelection(session: SheetSession, name: string): void {
  const { editor, sheet, selection } = session;
  const formulas: { readonly row: number; readonly column: number; readonly area: Range }[] = [];
  for (const range of selection.ranges) {
    const used = sheet.cells.usedBounds();
    const { top, left } = range;
    // A selected whole column would run to the end of the sheet, so it is cut to one row past the
    // used ones: with 10 used rows it ends at row 11, which is blank and takes the sum.
    const bottom = Math.max(Math.min(range.bottom, used.rows + 1), top);
    const right = Math.max(Math.min(range.right, used.columns + 1), left);
    const isEmpty = (area: Range) => {
      let empty = true;
      sheet.cells.forEachValue(area, (_row, _column, value) => {
        empty &&= value === null || value === '';
      });
      return empty;
    };
    const hasRow = bottom > top && isEmpty({ top: bottom, bottom, left, right });
    const hasColumn = right > left && isEmpty({ top, bottom, left: right, right });
    const isLine = top === bottom;
    // A full block such as B2:C4 gets its sums in row 5, a full single row B2:D2 gets one in E2.
    // Where both the last row and the last column are blank, both are filled.
    const [below, beside] = [hasRow || !(hasColumn || isLine), hasColumn || (isLine && !hasRow)];
    const last = { row: hasRow ? bottom - 1 : bottom, column: hasColumn ? right - 1 : right };
    if (below) {
      for (let column = left; column <= last.column; column++) {
        const area = { top, bottom: last.row, left: column, right: column };
        formulas.push({ row: last.row + 1, column, area });
      }
    }
    if (beside) {
      // With both kinds of sums, one more row is added at the side, so that the corner sums the
      // new totals.
      const end = below ? last.row + 1 : last.row;
      for (let row = top; row <= end; row++) {
        const area = { top: row, bottom: row, left, right: last.column };
        formulas.push({ row, column: last.column + 1, area });
      }
    }
  }
  // Entering waits until each area has been looked at, so no result can make a later area seem
  // filled.
  session.change(tr('AutoSum'), () => {
    for (const { row, column, area } of formulas) {
      setInput(editor, sheet, row, column, `=${name}(${rangeText(area)})`);
    }
  });
}
