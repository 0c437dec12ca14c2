// Tables without some of their cells. Those behind them move up in their rows, and grid columns that nothing stands in
// any more go.
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

interface PlacedCell {
  readonly cell: WordTableCell;
  readonly from: number;
  readonly isHidden: boolean;
}

export interface ShownCells {
  readonly columns: readonly number[];
  /** For each row that is left: its cells with the columns that they span now, and those empty behind them. */
  readonly rows: readonly {
    readonly row: WordTableRow;
    readonly cells: readonly { readonly cell: WordTableCell; readonly span: number }[];
    readonly gridAfter: number;
  }[];
}

/** What is left of a table; nothing when it has none of the hidden cells. */
export function withoutCells(
  { columns }: WordTable,
  rows: readonly WordTableRow[],
  hides: (cell: WordTableCell) => boolean,
): ShownCells | undefined {
  if (!rows.some(row => row.cells.some(hides))) return undefined;
  const placed = rows.map(row => placedCells(row, hides));
  const gone = goneColumns(placed.flat());
  const stays = (from: number, span: number) =>
    Array.from({ length: span }, (_, at) => from + at).filter(column => !gone.has(column)).length;
  return {
    columns: columns.filter((_, column) => !gone.has(column)),
    rows: rows.flatMap((row, index) => {
      const shown = placed[index]!.filter(each => !each.isHidden);
      if (shown.length === 0) return [];
      const cells = shown.map(({ cell, from }) => ({ cell, span: Math.max(1, stays(from, cell.span)) }));
      const free = placed[index]!.filter(each => each.isHidden).map(({ cell, from }) =>
        stays(from, cell.span),
      );
      return [{ row, cells, gridAfter: free.reduce((sum, span) => sum + span, row.gridAfter ?? 0) }];
    }),
  };
}

function placedCells(row: WordTableRow, hides: (cell: WordTableCell) => boolean): readonly PlacedCell[] {
  let column = row.gridBefore ?? 0;
  return row.cells.map(cell => {
    const from = column;
    column += cell.span;
    return { cell, from, isHidden: hides(cell) };
  });
}

/** Columns of hidden cells in which no other cell stands alone. */
function goneColumns(cells: readonly PlacedCell[]): ReadonlySet<number> {
  const gone = new Set<number>();
  for (const { cell, from, isHidden } of cells)
    if (isHidden) for (let column = from; column < from + cell.span; column++) gone.add(column);
  for (const { cell, from, isHidden } of cells) if (!isHidden && cell.span === 1) gone.delete(from);
  return gone;
}
