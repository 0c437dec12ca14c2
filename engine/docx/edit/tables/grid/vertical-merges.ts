// Merges that run down a table, when rows of theirs go.
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { cellMerge, type GridCell, tableGrid } from './table-grid.ts';

/** Makes a cell the uppermost of its merge, or a cell by itself. */
export function restartMerge(cell: LosslessNode, goesOn: boolean, prefix: string): void {
  const says = goesOn ? { [`${prefix}:val`]: 'restart' } : null;
  setProperty(ensure(cell, `${prefix}:tcPr`), `${prefix}:vMerge`, says);
}

/** Whoever loses the upper part of a merge begins it anew. `grid` is the table's with the rows that go. */
export function passMergesOn(
  grid: readonly (readonly GridCell[])[],
  gone: ReadonlySet<LosslessNode>,
  prefix: string,
): void {
  const orphans = grid.flat().filter(({ owner, row }) => gone.has(owner.row) && !gone.has(row));
  for (const [heir] of Map.groupBy(orphans, ({ owner }) => owner).values())
    restartMerge(heir!.cell, heir!.owner.bottom > heir!.rowIndex, prefix);
}

/** Cells that moved away from the merge which they went on with stand by themselves. */
export function settleMerges(table: LosslessNode, prefix: string): void {
  for (const { cell, owner, rowIndex, bottom } of tableGrid(table).flat())
    if (owner.cell === cell && cellMerge(cell) === 'continue') restartMerge(cell, bottom > rowIndex, prefix);
}
