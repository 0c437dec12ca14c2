// Single cells by what a person calls them.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { namedCells } from '#xlsx/calculation/readers/referenced-areas.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Row by row, area by area: "B2:C2,Rate" names three. All lie on the sheet. */
export const cellsIn = (book: Workbook, sheet: Sheet, text: string): readonly Position[] =>
  text.split(/[,;]/).flatMap(part => {
    const area = namedCells(book, sheet, part);
    if (area?.sheet.id !== sheet.id) throw noCell();
    const { top, left, bottom, right } = area.range;
    const width = right - left + 1;
    return Array.from({ length: (bottom - top + 1) * width }, (_, at) => ({
      row: top + Math.floor(at / width),
      column: left + (at % width),
    }));
  });

/** One cell of the sheet, by its address or name. */
export function cellNamed(book: Workbook, sheet: Sheet, text: string): Position {
  const area = namedCells(book, sheet, text);
  if (area?.sheet.id !== sheet.id) throw noCell();
  const { top, left, bottom, right } = area.range;
  if (top !== bottom || left !== right) throw noCell();
  return { row: top, column: left };
}

const noCell = (): Error =>
  new UserFacingError(tr('Enter a cell of this sheet, such as B4, or the name of one.'));
