// A table whose columns run from right to left, as it is drawn: everything from left to right.
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

interface Sides<T> {
  readonly left?: T;
  readonly right?: T;
}

function swapped<T, B extends Sides<T>>(sides: B): B {
  const { left, right, ...others } = sides;
  return {
    ...others,
    ...(right !== undefined && { left: right }),
    ...(left !== undefined && { right: left }),
  } as B;
}

export function mirroredTable(table: WordTable): WordTable {
  return {
    ...table,
    columns: table.columns.toReversed(),
    borders: swapped(table.borders),
    rows: table.rows.map(mirroredRow),
  };
}

function mirroredRow({ gridBefore, gridAfter, ...row }: WordTableRow): WordTableRow {
  return {
    ...row,
    cells: row.cells.toReversed().map(mirroredCell),
    ...(gridAfter && { gridBefore: gridAfter }),
    ...(gridBefore && { gridAfter: gridBefore }),
  };
}

/** The cell's content arrays stay the same, so that what was laid out for them is found again. */
const mirroredCell = (cell: WordTableCell): WordTableCell => ({
  ...cell,
  borders: swapped(cell.borders),
  ...(cell.rowExceptions?.borders && {
    rowExceptions: { ...cell.rowExceptions, borders: swapped(cell.rowExceptions.borders) },
  }),
});
