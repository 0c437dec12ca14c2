// What is done with lists: sorting and filtering.

import { selectedAround } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import {
  advancedFilterListOf,
  clearAdvancedFilter,
  filteringAgain,
} from '#xlsx/edit/data/filters/advanced-filter.ts';
import {
  clearFilters,
  filteringColumn,
  reapplyingFilter,
  toggleAutoFilter,
  toggleTableFilter,
} from '#xlsx/edit/data/filters/filter-commands.ts';
import {
  type FilterChoices,
  filterChoices,
  columnLooks as looksOf,
} from '#xlsx/edit/data/filters/filter-values.ts';
import { addDifferential, filterColorElement } from '#xlsx/edit/data/formats/differential-formats.ts';
import { listAround, listWithin, withoutTotals } from '#xlsx/edit/data/list-range.ts';
import { detectHeader } from '#xlsx/edit/data/sorting/detect-header.ts';
import type { SortedLook, SortLevel, SortOptions } from '#xlsx/edit/data/sorting/sort-keys.ts';
import { sortingRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { type LastSort, lastSort } from '#xlsx/edit/data/sorting/sort-state.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import type { ColumnFilter } from '#xlsx/filters/column-filter.ts';
import { todaySerial } from '#xlsx/filters/filter-dates.ts';
import { type FilterPlace, filterAt, hasButton, sheetFilter } from '#xlsx/filters/filter-place.ts';
import { isSingleCell, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import { aboveTotals, bodyOf } from '#xlsx/model/sheet.ts';

/** By the active cell's column. A single cell stands for the list around it, without its headers. */
export function sort(session: SheetSession, descending: boolean): Done {
  const { column } = session.selection.active;
  return sortBy(session, listRange(session).rows, [{ line: column, descending }]);
}

export function sortBy(
  session: SheetSession,
  range: Range,
  levels: readonly SortLevel[],
  options?: SortOptions,
): Done {
  const { editor, sheet, selection } = session;
  return longChange(
    session,
    { doing: tr('Sorting…'), step: tr('Sort') },
    () => sortingRows(editor, sheet, range, levels, options),
    () => {
      if (!isSingleCell(selection.ranges[0])) session.select(selectedAround(range, selection.active), true);
    },
  );
}

/** Whether the selection leaves out columns of the list around it, whose rows would be torn apart. */
export function sortsPartOfList({ selection, ground, sheet }: SheetSession): boolean {
  const { active, ranges } = selection;
  const [range] = ranges;
  if (isSingleCell(range) || ranges.length > 1 || range.top === range.bottom) return false;
  const region = dataRegion(ground.sheet, active);
  const isInTable = sheet.tables.some(table => rangeHolds(table.range, active.row, active.column));
  return !isInTable && (region.left < range.left || region.right > range.right);
}

/** The selected rows with all columns of their list, headers included. */
function wholeRows({ selection, ground }: SheetSession): Range {
  const { active, ranges } = selection;
  const { left, right, top, bottom } = dataRegion(ground.sheet, active);
  return { left, right, top: Math.max(ranges[0].top, top), bottom: Math.min(ranges[0].bottom, bottom) };
}

/** Sorts whole rows where only some columns are selected. */
export function sortExpanded(session: SheetSession, descending: boolean): Done {
  const { column } = session.selection.active;
  return sortBy(session, withoutHeader(session, wholeRows(session)), [{ line: column, descending }]);
}

/** What the Sort dialog begins with. */
export interface SortableList {
  /** With its headers. */
  readonly range: Range;
  readonly hasHeader: boolean;
  /** What the first row shows, from left to right. */
  readonly headers: readonly string[];
  /** Counts from the sheet's first column. */
  readonly column: number;
  /** By what it was sorted before. */
  readonly last?: LastSort;
  /** What is selected, where the list has further columns. */
  readonly selected?: Range;
}

/** `isWide` for whole rows where only some columns are selected. */
export function sortableList(session: SheetSession, isWide = false): SortableList {
  const wide = isWide && wholeRows(session);
  const { whole, rows } = wide ? { whole: wide, rows: withoutHeader(session, wide) } : listRange(session);
  const headers = textsOf(session, { ...whole, bottom: whole.top });
  const last = lastSort(session.book, session.sheet, rows);
  return {
    range: whole,
    hasHeader: rows.top > whole.top,
    headers,
    column: session.selection.active.column,
    ...(last && { last }),
    ...(wide && { selected: session.selection.ranges[0] }),
  };
}

function textsOf({ sheet, book, options }: SheetSession, { top, left, right }: Range): string[] {
  const look = lookFor(book, options);
  return Array.from({ length: right - left + 1 }, (_, at) => {
    const cell = sheet.cells.at(top, left + at);
    return cell ? formatCell(cell, look) : '';
  });
}

/** The colors and icons by which the column can be sorted. */
export const columnLooks = ({ book, sheet, options }: SheetSession, rows: Range): readonly SortedLook[] =>
  looksOf({ book, sheet, locale: options.locale }, rows);

/** The selected rows, or the list around the active cell where that or several areas are selected, with and without headers. */
export function listRange(session: SheetSession): { readonly whole: Range; readonly rows: Range } {
  const { book, sheet, selection, ground } = session;
  const { active, ranges } = selection;
  const table = sheet.tables.find(each => rangeHolds(each.range, active.row, active.column));
  if (table) {
    return { whole: aboveTotals(table), rows: bodyOf(table) };
  }
  const filter = sheetFilter(book, sheet);
  const isAround = ranges.length > 1 || isSingleCell(ranges[0]);
  if (filter && isAround && rangeHolds(filter.range, active.row, active.column)) {
    const whole = filteredLines(ground, filter.range);
    return { whole, rows: { ...whole, top: whole.top + 1 } };
  }
  const whole = isAround ? listAround(ground.sheet, active) : ranges[0];
  return { whole, rows: withoutHeader(session, whole) };
}

/** Columns that were filled beside a filtered list belong to its rows; totals that it was filtered with don't. */
function filteredLines(ground: SheetSession['ground'], range: Range): Range {
  const { left, right } = dataRegion(ground.sheet, { row: range.top, column: range.left });
  const wide = { ...range, left: Math.min(left, range.left), right: Math.max(right, range.right) };
  return withoutTotals(ground.sheet, wide, range.top);
}

const withoutHeader = ({ sheet }: SheetSession, region: Range): Range =>
  detectHeader(sheet, region) ? { ...region, top: region.top + 1 } : region;

/** Filter buttons for the table or list at the active cell, or none any more. */
export function toggleFilter(session: SheetSession): void {
  const { editor, sheet, book, selection } = session;
  const { active, ranges } = selection;
  const table = sheet.tables.find(each => rangeHolds(each.range, active.row, active.column));
  if (table) {
    toggleTableFilter(editor, sheet, table);
    return;
  }
  if (sheetFilter(book, sheet)) {
    toggleAutoFilter(editor, sheet, undefined);
    session.reveal(active);
    return;
  }
  const range = listWithin(sheet, ranges[0], active);
  const isEmpty = textsOf(session, range).every(text => text === '');
  if (isEmpty)
    throw new UserFacingError(tr('There is no list here. Select one of its cells, then try again.'));
  toggleAutoFilter(editor, sheet, range);
}

/** What the menu of a filter button shows. */
export interface FilterMenu extends FilterChoices {
  readonly place: Position;
  readonly title: string;
  readonly filter?: ColumnFilter;
  /** The header cell in the window, in device pixels. */
  readonly box: Box;
}

/** The menu of the column in which the cell lies; nothing where no filter is. */
export function filterMenu(session: SheetSession, place?: Position): FilterMenu | undefined {
  const { row, column } = place ?? session.selection.active;
  const { book, sheet, options } = session;
  const found = filterAt(book, sheet, row, column);
  if (!found || !hasButton(found, found.range.top, column)) return undefined;
  const { locale, formulaLanguage } = options;
  const ground = { book, sheet, locale, formulaLanguage, today: todaySerial(book.date1904) };
  const offset = column - found.range.left;
  const { top } = found.range;
  const filter = found.columns.get(offset);
  return {
    ...filterChoices(ground, found, offset),
    place: { row: top, column },
    title: textsOf(session, { top, bottom: top, left: column, right: column })[0],
    ...(filter && { filter: withConditions(filter, value => shownCriterion(session, found, column, value)) }),
    box: session.window().boxOf({ top, bottom: top, left: column, right: column }),
  };
}

/** Whether a filter button lies in the cell. */
export function hasFilterButton({ book, sheet }: SheetSession, row: number, column: number): boolean {
  const found = filterAt(book, sheet, row, column);
  return found !== undefined && hasButton(found, row, column);
}

/** The active cell, if it has a filter button. */
export function filterButtonHere(session: SheetSession): Position | undefined {
  const { active } = session.selection;
  return hasFilterButton(session, active.row, active.column) ? active : undefined;
}

/** Without a filter, the column shows all its rows again. */
export function filterColumn(session: SheetSession, place: Position, filter: ColumnFilter | undefined): Done {
  const found = filterHere(session, place);
  const before = session.selection.active;
  const offset = place.column - found.range.left;
  const stored = filter && withConditions(filter, value => typedCriterion(session, value));
  return longChange(
    session,
    { doing: tr('Filtering…'), step: tr('Filter') },
    () => filteringColumn(session.editor, session.sheet, found, offset, stored),
    () => showMatches(session, found.range, before),
  );
}

/** Whoever was in the list stays there: where all rows from there on are hidden, at the first that shows. */
function showMatches(session: SheetSession, { top, bottom }: Range, before: Position): void {
  const { active } = session.selection;
  const first = session.ground.geometry.rows.nextVisible(top + 1);
  const hasLeft = before.row <= bottom && active.row > bottom && first <= bottom;
  if (hasLeft) session.selectCell(first, active.column);
  else session.reveal(active);
}

const withConditions = (filter: ColumnFilter, change: (value: string) => string): ColumnFilter =>
  filter.kind === 'custom'
    ? { ...filter, conditions: filter.conditions.map(each => ({ ...each, value: change(each.value) })) }
    : filter;

/** Typed numbers and dates are stored as the numbers that they stand for, and nothing as a blank. */
function typedCriterion({ book, options }: SheetSession, text: string): string {
  if (text.trim() === '') return ' ';
  // Texts such as the postal code 01234 are found as well.
  if (/^\d+$/.test(text)) return text;
  const read = parseCellInput(text, book.date1904, options.locale);
  return read.kind === 'value' && typeof read.value === 'number' ? String(read.value) : text;
}

/** A stored number as somebody would type it into the column. */
function shownCriterion(
  { editor, sheet }: SheetSession,
  { range }: FilterPlace,
  column: number,
  value: string,
): string {
  if (value.trim() === '') return '';
  const number = Number(value);
  if (!Number.isFinite(number)) return value;
  for (let row = range.top + 1; row <= Math.min(range.bottom, range.top + 100); row++) {
    const { formula, ...cell } = cellOrBlank(editor, sheet, row, column);
    if (typeof cell.value === 'number') return inputText(editor, { ...cell, value: number });
  }
  return value;
}

/** No color stands for cells without a fill. */
export function filterByColor(
  session: SheetSession,
  place: Position,
  ofCell: boolean,
  color: string | undefined,
): Done {
  const { editor, sheet } = session;
  const found = filterHere(session, place);
  return longChange(session, { doing: tr('Filtering…'), step: tr('Filter') }, function* () {
    const format = addDifferential(editor, root => filterColorElement(root, color));
    const filter = { kind: 'color', ofCell, format } as const;
    yield* filteringColumn(editor, sheet, found, place.column - found.range.left, filter);
  });
}

export function sortFilter(
  session: SheetSession,
  place: Position,
  descending: boolean,
  look?: SortLevel['look'],
): Done {
  const { range, table } = filterHere(session, place);
  const whole = table ? range : filteredLines(session.ground, range);
  return sortBy(session, { ...whole, top: whole.top + 1 }, [{ line: place.column, descending, look }]);
}

export function clearFilter(session: SheetSession): void {
  const { editor, sheet, book, selection } = session;
  if (advancedFilterListOf(book, sheet)) clearAdvancedFilter(editor, sheet);
  else clearFilters(editor, sheet, filterHere(session, selection.active));
  session.reveal(selection.active);
}

export function filterAgain(session: SheetSession): Done {
  const { editor, sheet, book, selection } = session;
  const names = { doing: tr('Filtering…'), step: tr('Reapply') };
  return longChange(session, names, () =>
    advancedFilterListOf(book, sheet)
      ? filteringAgain(editor, sheet)
      : reapplyingFilter(editor, sheet, filterHere(session, selection.active)),
  );
}

/** The filter at the cell, or else the sheet's own. */
function filterHere({ book, sheet }: SheetSession, { row, column }: Position): FilterPlace {
  const found = filterAt(book, sheet, row, column) ?? sheetFilter(book, sheet);
  if (!found) throw new UserFacingError(tr('There is no filter here. Turn it on first.'));
  return found;
}
