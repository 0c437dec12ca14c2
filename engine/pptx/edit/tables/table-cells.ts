// A stored table as rows of cells, and the areas that merged cells form.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import type { CellArea, CellPosition } from './cell-area.ts';

/** The table that a frame shows. Fails when it shows something else. */
export function tableIn(frame: LosslessNode, id: string): LosslessNode {
  const table =
    localName(frame) === 'graphicFrame'
      ? first(first(first(frame, 'graphic'), 'graphicData'), 'tbl')
      : undefined;
  if (table === undefined) throw new Error(`Shape ${id} is not a table`);
  return table;
}

/** Changes a table in place; its frame comes along for those who move or resize it. */
export function editTable(
  scope: EditScope,
  part: string,
  frameId: string,
  edit: (table: LosslessNode, frame: LosslessNode) => void,
): void {
  editShape(scope, part, frameId, frame => edit(tableIn(frame, frameId), frame));
}

/** The cells of a table, row by row. */
export function cellsOf(table: LosslessNode): LosslessNode[][] {
  return elements(table, 'tr').map(row => elements(row, 'tc'));
}

/** The cell at a place. Fails when the table has none there. */
export function cellAt(table: LosslessNode, frameId: string, { row, column }: CellPosition): LosslessNode {
  const cells = cellsOf(table)[row];
  if (cells === undefined) throw new Error(`Table frame ${frameId} row ${row} was not found`);
  const cell = cells[column];
  if (cell === undefined) throw new Error(`Table frame ${frameId} cell r${row}c${column} was not found`);
  return cell;
}

const isOn = (cell: LosslessNode | undefined, name: string) =>
  ['1', 'true'].includes(attribute(cell, name) ?? '');

/** The place of the cell whose content shows at a place: itself, or the one that is merged over it. */
function mergeOriginPosition(cells: readonly (readonly LosslessNode[])[], at: CellPosition): CellPosition {
  let { row, column } = at;
  for (;;) {
    const cell = cells[row]?.[column];
    if (isOn(cell, 'hMerge') && column > 0) column--;
    else if (isOn(cell, 'vMerge') && row > 0) row--;
    else return { row, column };
  }
}

/** Marks the cells of an area as one; an area of a single cell is marked as no area. */
export function markArea(cells: readonly (readonly LosslessNode[])[], area: CellArea): void {
  for (let row = 0; row < area.rows; row++) {
    for (let column = 0; column < area.columns; column++) {
      const cell = cells[area.row + row]?.[area.column + column];
      if (cell === undefined) continue;
      const marks = {
        rowSpan: row === 0 && area.rows > 1 ? area.rows : 0,
        gridSpan: column === 0 && area.columns > 1 ? area.columns : 0,
        hMerge: column > 0 ? 1 : 0,
        vMerge: row > 0 ? 1 : 0,
      };
      for (const [name, value] of Object.entries(marks)) {
        if (value === 0) removeAttribute(cell, name);
        else setAttribute(cell, name, String(value));
      }
    }
  }
}

/** The merged areas of a table, by the place of their first cell; single cells are areas too. */
export function areasOf(cells: readonly (readonly LosslessNode[])[]): CellArea[] {
  const areas = new Map<string, CellArea>();
  cells.forEach((rowCells, row) => {
    rowCells.forEach((_, column) => {
      const origin = mergeOriginPosition(cells, { row, column });
      const key = `${origin.row}/${origin.column}`;
      const known = areas.get(key) ?? { ...origin, rows: 1, columns: 1 };
      areas.set(key, {
        ...origin,
        rows: Math.max(known.rows, row - origin.row + 1),
        columns: Math.max(known.columns, column - origin.column + 1),
      });
    });
  });
  return [...areas.values()];
}
