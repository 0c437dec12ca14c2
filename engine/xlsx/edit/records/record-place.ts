// Where a record acts: a sheet by its name, and cells by their A1 addresses.

import type { FieldChecks } from '#core/checks/edit-record.ts';
import { must, optionalString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import {
  columnName,
  lastColumn,
  lastRow,
  type Position,
  parseRange,
  type Range,
} from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { type OtherSheet, sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';

/** Fields that every edit may have. What is missing is taken from the window: its sheet, its selected cells. */
export interface RecordPlace {
  readonly sheet?: string;
  /** One or more areas, such as "B2", "A1:C9", "A1:A9,C1:C9", "B:D" or "2:5"; of another sheet as "Plan!A1:C9". */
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
  /** In the place of a worksheet, where the edit can mean the chart on it. */
  readonly chartSheet?: OtherSheet;
}

const isAreas = (value: unknown): boolean => {
  try {
    return typeof value === 'string' && partsOf(value).every(({ cells }) => areasOf(cells).length > 0);
  } catch {
    return false;
  }
};

export const placeChecks: FieldChecks = {
  sheet: optionalString,
  at: must(value => value === undefined || isAreas(value), 'must be cells such as B2 or A1:C9'),
};

interface NamedCells {
  readonly sheet?: string;
  readonly cells: string;
}

/** The areas of a list; commas and exclamation marks may stand in quoted names of sheets. */
function partsOf(text: string): readonly NamedCells[] {
  const areas = text.match(/(?:'(?:[^']|'')*'|[^,'])+/g) ?? [];
  // Of a list that doesn't end as one, such as a name without its other quote, nothing is guessed.
  return (areas.join(',') === text ? areas : [text]).map(area => {
    const found = /^\s*('(?:[^']|'')+'|[^'!]+)!(.*)$/s.exec(area);
    return found ? { sheet: unquote(found[1]!), cells: found[2]! } : { cells: area };
  });
}

const severalSheets = (names: readonly string[]): Error =>
  new UserFacingError(
    tr('The range names several sheets ({names}). Name cells of one sheet.', { names: names.join(', ') }),
  );

/** In a list, the first area names the sheet for the others, which may say it again. */
export function sheetAndCells(text: string): NamedCells {
  const parts = partsOf(text);
  const names = new Map(parts.flatMap(({ sheet }) => (sheet ? [[sheet.toLowerCase(), sheet]] : [])));
  const [sheet] = names.values();
  if (names.size > 1) throw severalSheets([...names.values()]);
  return { ...(sheet && { sheet }), cells: parts.map(({ cells }) => cells).join(',') };
}

const areasOf = (text: string): readonly Range[] => text.split(',').map(area => areaOf(area.trim()));

/** Whole columns are "B:D", whole rows "2:5". */
function areaOf(text: string): Range {
  const [from, to, ...others] = text.replaceAll('$', '').split(':');
  if (to !== undefined && others.length === 0) {
    if (/^[a-z]{1,3}$/i.test(from!) && /^[a-z]{1,3}$/i.test(to))
      return parseRange(`${from}1:${to}${lastRow}`);
    if (/^\d+$/.test(from!) && /^\d+$/.test(to)) return parseRange(`A${from}:${columnName(lastColumn)}${to}`);
  }
  return parseRange(text);
}

const wholeSheet: Range = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

export const noSheet = ({ sheets }: Workbook, name: string): Error =>
  new UserFacingError(
    tr('There is no sheet “{name}”, only {sheets}.', {
      name,
      sheets: sheets.map(sheet => `“${sheet.name}”`).join(', '),
    }),
  );

/** `selected` is what the window shows; without it, a record that names no cells means the whole sheet. */
export function placeOf(
  book: Workbook,
  record: RecordPlace,
  selected?: EditPlace,
  takesCharts = false,
): EditPlace {
  const shown = takesCharts ? record.sheet?.toLowerCase() : undefined;
  const chartSheet = book.chartSheets.find(({ name }) => name.toLowerCase() === shown);
  if (chartSheet) return { ...placeOf(book, {}), chartSheet };
  const { sheet: named, cells: at } = record.at === undefined ? {} : sheetAndCells(record.at);
  if (named && record.sheet !== undefined && named.toLowerCase() !== record.sheet.toLowerCase())
    throw severalSheets([record.sheet, named]);
  const name = named ?? record.sheet;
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
