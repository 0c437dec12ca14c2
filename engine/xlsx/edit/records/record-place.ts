// Where a record acts: a sheet by its name, and cells by their A1 addresses.

import type { FieldChecks } from '#core/checks/edit-record.ts';
import { must, optionalString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { firstSheet } from '#xlsx/edit/sheets/empty-sheet.ts';
import { lastColumn, lastRow, type Position, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

/** Fields that every edit may have. What is missing is taken from the window: its sheet, its selected cells. */
export interface RecordPlace {
  readonly sheet?: string;
  /** One or more areas, such as "B2", "A1:C9" or "A1:A9,C1:C9". */
  readonly at?: string;
}

export interface EditPlace {
  readonly sheet: Sheet;
  /** At least one. */
  readonly ranges: readonly Range[];
  /** Those without the rows that a filter left out: whoever selects a filtered list means what is seen of it. */
  readonly shown: readonly Range[];
  /** The cell that the others go by. */
  readonly active: Position;
}

const isAreas = (value: unknown): boolean => {
  try {
    return typeof value === 'string' && areasOf(value).length > 0;
  } catch {
    return false;
  }
};

export const placeChecks: FieldChecks = {
  sheet: optionalString,
  at: must(value => value === undefined || isAreas(value), 'must be cells such as B2 or A1:C9'),
};

export const areasOf = (text: string): readonly Range[] =>
  text.split(',').map(area => parseRange(area.trim()));

const wholeSheet: Range = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

export const noSheet = ({ sheets }: Workbook, name: string): Error =>
  new UserFacingError(
    tr('There is no sheet “{name}”, only {sheets}.', {
      name,
      sheets: sheets.map(sheet => `“${sheet.name}”`).join(', '),
    }),
  );

/** `selected` is what the window shows; without it, a record that names no cells means the whole sheet. */
export function placeOf(book: Workbook, { sheet: name, at }: RecordPlace, selected?: EditPlace): EditPlace {
  const sheet =
    name === undefined
      ? (selected?.sheet ?? book.sheets.find(({ id }) => id === book.activeSheet) ?? firstSheet(book))
      : sheetNamed(book, name);
  if (!sheet) throw noSheet(book, name!);
  if (at === undefined && selected && selected.sheet.id === sheet.id) return selected;
  const ranges = at === undefined ? [wholeSheet] : areasOf(at);
  const [{ top: row, left: column }] = ranges as [Range];
  return { sheet, ranges, shown: ranges, active: { row, column } };
}
