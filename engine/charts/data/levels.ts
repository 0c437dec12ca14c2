// Names of several levels: leaves beside the branches that hold them.
import type { SourceCell } from '#charts/read/source-cells.ts';

/** From the innermost: the last column of an upright area, the last row of a wide one. */
export function levelsOf(cells: readonly SourceCell[]): readonly (readonly SourceCell[])[] {
  const rows = [...new Set(cells.map(({ row = 0 }) => row))];
  const columns = [...new Set(cells.map(({ column = 0 }) => column))];
  const isUpright = rows.length >= columns.length;
  return (isUpright ? columns : rows)
    .toReversed()
    .map(line => cells.filter(({ row = 0, column = 0 }) => (isUpright ? column : row) === line));
}
