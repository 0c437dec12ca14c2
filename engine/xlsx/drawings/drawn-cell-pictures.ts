// Pictures in cells: each is as large as its cell lets it, and keeps its proportion.
import { detectImageExtension, readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import type { Box } from '#types/scene.ts';
import { lastColumn, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cellPictures, pictureIn } from '#xlsx/read/cells/cell-pictures.ts';
import { pictureDataUri } from './picture-data.ts';
import type { ObjectsOptions, ShownObject } from './shown-object.ts';

/** Between the picture and the lines around its cell, in points. */
const gap = 0.75;

export function drawnCellPictures(
  book: Workbook,
  sheet: Sheet,
  { geometry: { columns, rows }, pointsPerUnit }: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly ShownObject[] {
  // Without pictures in the workbook, the walk over the cells is spared.
  if (cellPictures(book).size === 0) return [];
  const drawn: ShownObject[] = [];
  const used = { top: 1, left: 1, bottom: sheet.cells.usedBounds().rows, right: lastColumn };
  sheet.cells.forEachIn(used, cell => {
    const part = pictureIn(book, cell);
    const dataUri = part && pictureDataUri(book.package, part);
    if (!dataUri) return;
    const { row, column } = cell;
    // In a merged range the picture gets the room up to the range's right and bottom edges,
    // otherwise that of its one cell.
    const range = sheet.merges.find(merge => rangeHolds(merge, row, column));
    const [x, y] = [columns.start(column), rows.start(row)];
    // With 0.75 points per unit, a column from 100 to 164 gives x 75.75 and width 48 - 1.5 = 46.5.
    const cellBox = {
      x: x * pointsPerUnit + gap,
      y: y * pointsPerUnit + gap,
      width: (columns.start((range?.right ?? column) + 1) - x) * pointsPerUnit - 2 * gap,
      height: (rows.start((range?.bottom ?? row) + 1) - y) * pointsPerUnit - 2 * gap,
    };
    // A column or row without extent gives -1.5 here, and a picture can't be scaled into that.
    if (cellBox.width <= 0 || cellBox.height <= 0) return;
    const box = fitted(cellBox, book.package.partPeek(part));
    drawn.push({ box, primitives: [{ kind: 'image', ...box, dataUri }] });
  });
  return drawn;
}

/** Nothing for a kind that doesn't tell. */
export function pixelSize(bytes: Uint8Array): Pick<Box, 'width' | 'height'> | undefined {
  const kind = detectImageExtension(bytes);
  const size = kind && readRawImageDimensions(bytes, kind);
  // A side of 0 counts as unknown, since the scale is found by dividing by both.
  return size && size.width > 0 && size.height > 0 ? size : undefined;
}

/** In the middle of the cell. */
function fitted(cell: Box, bytes: Uint8Array): Box {
  const size = pixelSize(bytes);
  // Without a known size there is no proportion to keep, so the picture fills the cell.
  if (!size) return cell;
  // The tighter side decides, and small pictures grow as well. A picture of 200 by 100 in a cell
  // of 60 by 20 gets min(0.3, 0.2) = 0.2, so 40 by 20, and moves 10 to the right.
  const scale = Math.min(cell.width / size.width, cell.height / size.height);
  const [width, height] = [size.width * scale, size.height * scale];
  return { x: cell.x + (cell.width - width) / 2, y: cell.y + (cell.height - height) / 2, width, height };
}
