// The small triangles of cells with notes and comments.
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';

/** Nothing for a sheet without notes. */
export function noteMarks(book: Workbook, sheet: Sheet): Decorator | undefined {
  // Notes are looked up once for the sheet, and the decorator keeps that map for every cell it
  // draws.
  const notes = sheetNotes(book, sheet);
  if (notes.size === 0) return undefined;
  return ({ scale, hairline }, row, column, { x, y, width }) => {
    const note = notes.get(noteKey(row, column));
    if (!note) return [];
    // The right angle points to the cell's upper right corner, one hairline in from the right
    // edge. The size follows the scale and not the cell, so marks look alike in all rows.
    const size = 6 * scale;
    return [
      {
        kind: 'path',
        x: x + width - size - hairline,
        y,
        width: size,
        height: size,
        commands: [['M', 0, 0], ['L', size, 0], ['L', size, size], ['Z']],
        fill: note.threaded ? '#7A3FB5' : '#C2392B',
      },
    ];
  };
}
