// Some programs leave cells where they were when they join the one before them; commands know cells that span columns.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { removeRowCells } from './change-rows.ts';
import { cellSpan, joinsBefore, rowCells, tableRows } from './table-grid.ts';

/** Writes such cells as one, in a table that may be written. Text that somebody had hidden in them stays. */
export function joinCells(table: LosslessNode, prefix: string): void {
  if (walkShared(table, 'hMerge').length === 0) return;
  for (const row of tableRows(table)) {
    const gone: LosslessNode[] = [];
    let left: LosslessNode | undefined;
    for (const cell of rowCells(row)) {
      if (left && joinsBefore(cell)) {
        joinWith(left, cell, prefix);
        gone.push(cell);
      } else left = cell;
    }
    if (gone.length > 0) removeRowCells(row, gone);
    for (const cell of rowCells(row)) {
      const properties = first(cell, 'tcPr');
      if (properties) setProperty(properties, `${prefix}:hMerge`, null);
    }
  }
}

function joinWith(left: LosslessNode, cell: LosslessNode, prefix: string): void {
  const properties = ensure(left, `${prefix}:tcPr`);
  const widths = [left, cell].map(each => first(first(each, 'tcPr'), 'tcW'));
  const span = cellSpan(left) + cellSpan(cell);
  setProperty(properties, `${prefix}:gridSpan`, { [`${prefix}:val`]: span });
  if (widths.every(width => width && attribute(width, 'type') === 'dxa')) {
    const width = widths.reduce((sum, each) => sum + Number(attribute(each, 'w')), 0);
    setProperty(properties, `${prefix}:tcW`, { [`${prefix}:w`]: width, [`${prefix}:type`]: 'dxa' });
  }
  const content = elements(cell).filter(each => !hasLocalName(each, 'tcPr'));
  if (content.some(each => walkShared(each, 'r').length > 0)) left.children.push(...content);
}
