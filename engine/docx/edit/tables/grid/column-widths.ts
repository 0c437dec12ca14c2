// How wide a table's columns are: in its grid, its cells and the table itself, which have to agree. In twips.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { columnCount, tableGrid } from './table-grid.ts';

/** A width for each logical column, never below 1; made up for those that the table's grid lacks. */
export function gridWidths(table: LosslessNode): number[] {
  const columns = elements(first(table, 'tblGrid') ?? create('none'), 'gridCol');
  const count = Math.max(1, columnCount(tableGrid(table)));
  if (columns.length > 0) {
    const widths = columns.map(column => Math.max(1, Number(attribute(column, 'w')) || 1));
    const usual = Math.round(sum(widths) / widths.length);
    return [...widths, ...Array.from({ length: Math.max(0, count - widths.length) }, () => usual)];
  }
  const total = Number(attribute(first(first(table, 'tblPr'), 'tblW'), 'w')) || 9360;
  return Array.from({ length: count }, () => Math.max(1, Math.round(total / count)));
}

/** Writes the grid and what follows from it for every cell, and for a table that has a width of its own. */
export function setGridWidths(table: LosslessNode, widths: readonly number[], prefix: string): void {
  if (widths.length === 0 || !widths.every(width => Number.isFinite(width) && width >= 1))
    throw new Error('Invalid column widths');
  const name = (local: string) => `${prefix}:${local}`;
  const properties = ensure(table, name('tblPr'));
  writeGrid(table, widths, prefix);
  const dxa = (width: number) => ({ [name('w')]: Math.round(width), [name('type')]: 'dxa' });
  for (const { cell, start, end } of tableGrid(table).flat())
    setProperty(ensure(cell, name('tcPr')), name('tcW'), dxa(sum(widths.slice(start, end))));
  if (attribute(first(properties, 'tblW'), 'type') === 'dxa')
    setProperty(properties, name('tblW'), dxa(sum(widths)));
}

/** Writes the grid alone: what the columns came to, where cells ask for no widths of their own. */
export function writeGrid(table: LosslessNode, widths: readonly number[], prefix: string): void {
  const name = (local: string) => `${prefix}:${local}`;
  let grid = first(table, 'tblGrid');
  if (!grid) {
    grid = create(name('tblGrid'));
    table.children.splice(table.children.indexOf(ensure(table, name('tblPr'))) + 1, 0, grid);
  }
  opened(grid).children = widths.map(width => create(name('gridCol'), { [name('w')]: Math.round(width) }));
}

export const sum = (numbers: readonly number[]): number => numbers.reduce((total, each) => total + each, 0);
