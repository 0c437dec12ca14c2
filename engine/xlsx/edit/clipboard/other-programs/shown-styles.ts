// How copied cells look on their sheet, tables and conditional formats included: other documents know nothing of those.

import type { CopiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { LineMove } from '#xlsx/edit/clipboard/placement.ts';
import { CellSource, type SheetRules } from '#xlsx/grid/cells/cell-source.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The look of a cell by its place; nothing for an empty one that only has the format of its row or column. */
export type StyleAt = (row: number, column: number) => CellStyle | undefined;

/** Places are those of `copied`, where lines of the sheet may be left out. */
export function shownStyles(
  book: Workbook,
  sheet: Sheet,
  rules: SheetRules,
  { gathered }: Pick<CopiedCells, 'gathered'> = {},
): StyleAt {
  const [shown, plain] = [new CellSource(book, sheet, rules), new CellSource(book, sheet)];
  return (toRow, toColumn) => {
    const row = gathered ? lineBefore(gathered.rows, toRow) : toRow;
    const column = gathered ? lineBefore(gathered.columns, toColumn) : toColumn;
    const style = shown.style(row, column);
    return shown.at(row, column) || style !== plain.style(row, column) ? style : undefined;
  };
}

function lineBefore(moves: readonly LineMove[], line: number): number {
  const move = moves.find(({ to, count }) => line >= to && line < to + count);
  return move ? line - move.to + move.from : line;
}
