// Which cell gets the sparkline of which numbers.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellAddress, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';

/** A single cell takes all of the data; a line of cells takes a row or a column of it each. */
function pairedCells(place: Range, data: Range): readonly (readonly [cell: string, line: Range])[] {
  // Both ends of a range belong to it, hence the + 1: rows 2 to 4 are three rows.
  const [rows, columns] = [place.bottom - place.top + 1, place.right - place.left + 1];
  if (rows > 1 && columns > 1)
    throw new UserFacingError(tr('The location must be a single row or column of cells.'));
  const count = rows * columns;
  // One cell takes the data as it is, even a block of several rows and columns, so no count has to
  // match.
  if (count === 1) return [[cellAddress(place.top, place.left), data]];
  const [dataRows, dataColumns] = [data.bottom - data.top + 1, data.right - data.left + 1];
  const isDown = rows > 1;
  // Where both directions fit, a column of cells takes rows and a row of cells takes columns. With
  // three cells across, data of 3 by 3 is split by columns, but data of 3 rows and 6 columns is
  // split by rows.
  const byRows = isDown ? dataRows === count : dataColumns !== count && dataRows === count;
  if ((byRows ? dataRows : dataColumns) !== count)
    throw new UserFacingError(tr('The location and data ranges are not the same number of lines.'));
  // For the place E1:E3 and the data A1:C3, E1 gets A1:C1, E2 gets A2:C2 and E3 gets A3:C3.
  return Array.from({ length: count }, (_, at) => [
    cellAddress(place.top + (isDown ? at : 0), place.left + (isDown ? 0 : at)),
    byRows
      ? { ...data, top: data.top + at, bottom: data.top + at }
      : { ...data, left: data.left + at, right: data.left + at },
  ]);
}

/**
 * Gives plain text: whoever puts it into markup has to escape it, as sparklineElements does, since
 * a sheet's name may hold an ampersand.
 */
export const referenceTo = (sheet: Sheet, range: Range): string =>
  `${sheetPrefixText(sheet.name)}!${rangeText(range)}`;

export const sparklineElements = (place: Range, source: Sheet, data: Range): readonly LosslessNode[] =>
  pairedCells(place, data).map(([cell, line]) =>
    create('x14:sparkline', {}, [
      create('xm:f', {}, [escapeText(referenceTo(source, line))]),
      create('xm:sqref', {}, [escapeText(cell)]),
    ]),
  );
