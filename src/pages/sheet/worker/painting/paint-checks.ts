// The small green triangles of cells that look like mistakes.
import type { PaintContext } from '#painting/text/context-font.ts';
import { failedCheck } from '#xlsx/calculation/audit/cell-checks.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Range } from '#xlsx/model/address.ts';

const green = '#1E7B34';

/** The context's origin is the sheet's first corner. Whether a cell is marked depends on others, so nothing is kept. */
export function paintChecks(context: PaintContext, look: GridLook, seen: Range, mirrored: boolean): void {
  const { book, sheet, scale, hairline, geometry, text } = look;
  const { rows, columns } = geometry;
  const place = { book, sheet, locale: text.locale ?? 'en-US' };
  const size = 6 * scale;
  const side = mirrored ? -1 : 1;
  context.fillStyle = green;
  sheet.cells.forEachIn(seen, cell => {
    if (rows.size(cell.row) === 0 || columns.size(cell.column) === 0 || !failedCheck(place, cell)) return;
    const x = side * (columns.start(cell.column) + hairline / 2);
    const y = rows.start(cell.row);
    context.beginPath();
    context.moveTo(x, y);
    context.lineTo(x + side * size, y);
    context.lineTo(x, y + size);
    context.fill();
  });
}
