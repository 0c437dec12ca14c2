// Pictures go into cells, and out of them over the sheet.

import { insertNew, selectedObjects, selectObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { readImageDpi } from '#painting/pictures/picture-headers.ts';
import { pictureTileImageSize } from '#painting/pictures/picture-tiles.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { pixelSize } from '#xlsx/drawings/drawn-cell-pictures.ts';
import { objectPicture, pictureOfPart, plainPicture } from '#xlsx/drawings/object-picture.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { type CellPicture, placePicture } from '#xlsx/edit/cells/place-picture.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';

/** Each picture goes into a cell of its own, from the active one down. */
function insertInCells(session: SheetSession, pictures: readonly CellPicture[]): void {
  const { editor, sheet, selection } = session;
  const { row, column } = selection.active;
  editor.transact(tr('Insert Picture'), () => {
    for (const [at, picture] of pictures.entries()) placePicture(editor, sheet, row + at, column, picture);
  });
}

/** The selected pictures become the values of the cells under their corners; cells can't hold drawings (SVG). */
function placeInCells(session: SheetSession): void {
  const { editor, sheet } = session;
  const { columns, rows } = printedGeometry(session.geometry(sheet));
  const pictures = selectedObjects(session).flatMap(({ id, kind, box }) => {
    const picture = kind === 'picture' ? plainPicture(session.book, sheet, id) : undefined;
    return picture
      ? [{ id, picture, row: rows.at(Math.max(box.y, 0)), column: columns.at(Math.max(box.x, 0)) }]
      : [];
  });
  if (pictures.length === 0) throw new UserFacingError(tr('Select a picture first.'));
  editor.transact(tr('Place in Cell'), () => {
    for (const { picture, row, column } of pictures) placePicture(editor, sheet, row, column, picture);
    deleteObjects(
      editor,
      sheet,
      pictures.map(({ id }) => id),
    );
  });
  selectObjects(session, []);
}

/** The picture of the active cell lies over the cells again. */
function placeOverCells(session: SheetSession): void {
  const { editor, book, sheet, selection } = session;
  const { row, column } = selection.active;
  const cell = sheet.cells.at(row, column);
  const part = cell && pictureIn(book, cell);
  if (!part) throw new UserFacingError(tr('There is no picture in this cell.'));
  const { bytes, type } = pictureOfPart(book.package, part);
  const picture = { kind: 'picture', label: tr('Picture'), bytes, type } as const;
  const pixels = pictureTileImageSize(pixelSize(bytes) ?? { width: 96, height: 96 }, readImageDpi(bytes));
  const size = { width: pixels.width * pointsPerPixel, height: pixels.height * pointsPerPixel };
  editor.transact(tr('Place over Cells'), () => {
    clearContents(editor, sheet, { top: row, left: column, bottom: row, right: column });
    insertNew(session, tr('Place over Cells'), picture, size);
  });
}

/** What a picture over the cells shows, as the workbook stores it. */
const pictureOf = ({ book, sheet }: SheetSession, id: string) => objectPicture(book, sheet, id);

export const cellPictureActions = { insertInCells, placeInCells, placeOverCells, pictureOf };
