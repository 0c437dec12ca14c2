// Divides a cell of a table into several, beside and below each other. The table gets the rows and columns that this needs;
// the other cells reach over them, so that they stay as they are.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type CellArea, type CellPosition, holdsCell } from './cell-area.ts';
import { areasOf, cellsOf, markArea } from './table-cells.ts';
import { fitFrame } from './table-size.ts';
import { restructureTable, type TableLine } from './table-structure.ts';

/** Into how many cells, counted beside and below each other. */
export interface CellDivision extends CellPosition {
  readonly columns: number;
  readonly rows: number;
}

/** A merged cell is divided along the rows and columns that it reaches over already. Its text stays in the first cell. */
export function divideCell(table: LosslessNode, frame: LosslessNode, division: CellDivision): void {
  const cells = cellsOf(table);
  const areas = areasOf(cells);
  const area = areas.find(each => holdsCell(each, division));
  if (!area) throw new Error(`The table has no cell r${division.row}c${division.column}`);
  const last = { row: area.row + area.rows - 1, column: area.column + area.columns - 1 };
  const added = {
    rows: Math.max(0, division.rows - area.rows),
    columns: Math.max(0, division.columns - area.columns),
  };
  restructureTable(table, frame, {
    rows: withNew(cells.length, last.row, added.rows),
    columns: withNew(cells[0]!.length, last.column, added.columns),
  });
  share(elements(table, 'tr'), 'h', last.row, added.rows);
  share(elements(first(table, 'tblGrid') ?? table, 'gridCol'), 'w', last.column, added.columns);
  const now = cellsOf(table);
  for (const each of areas) {
    const { start: row, count: rows } = grown(each.row, each.rows, last.row, added.rows);
    const { start: column, count: columns } = grown(each.column, each.columns, last.column, added.columns);
    const place = { row, column, rows, columns };
    for (const part of each === area ? partsOf(place, division) : [place]) markArea(now, part);
  }
  fitFrame(table, frame);
}

/** All lines, with new ones behind one of them. */
const withNew = (count: number, behind: number, added: number): readonly TableLine[] =>
  Array.from({ length: count }, (_, source) => [
    { source },
    ...Array.from({ length: source === behind ? added : 0 }, () => ({ source: null })),
  ]).flat();

/** The new lines take their room from the one before them. */
function share(lines: readonly LosslessNode[], name: 'w' | 'h', at: number, added: number): void {
  const size = Number(attribute(lines[at], name));
  if (added === 0 || !Number.isFinite(size)) return;
  for (const line of lines.slice(at, at + added + 1))
    setAttribute(line, name, String(Math.round(size / (added + 1))));
}

/** Where a stretch of lines lies with new ones behind one of them, which belong to those that hold it. */
function grown(start: number, count: number, behind: number, added: number) {
  if (start > behind) return { start: start + added, count };
  return { start, count: start + count > behind ? count + added : count };
}

function partsOf({ row, column, rows, columns }: CellArea, into: CellDivision): readonly CellArea[] {
  return spans(rows, into.rows).flatMap(down =>
    spans(columns, into.columns).map(across => ({
      row: row + down.from,
      rows: down.count,
      column: column + across.from,
      columns: across.count,
    })),
  );
}

/** So many lines in stretches as alike as can be. */
const spans = (lines: number, parts: number) =>
  Array.from({ length: parts }, (_, part) => {
    const from = Math.floor((part * lines) / parts);
    return { from, count: Math.floor(((part + 1) * lines) / parts) - from };
  });
