// Filtering a list by conditions that stand in cells: in its place, or as a copy elsewhere.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { remembered } from '#core/lists/remembered.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { cellOrBlank, clearContents } from '#xlsx/edit/cells/enter.ts';
import { assertAllowed, assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import type { Operator } from '#xlsx/filters/column-filter.ts';
import { type CellTest, conditionTest } from '#xlsx/filters/conditions.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { absoluteText, lastRow, type Range, rangesMeet } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type ReferencedRange, referencedRange } from '#xlsx/read/referenced-range.ts';
import { setFilterMode, showRows, toggleAutoFilter } from './filter-commands.ts';

const names = {
  list: '_xlnm._FilterDatabase',
  criteria: '_xlnm.Criteria',
  extract: '_xlnm.Extract',
} as const;

export interface AdvancedFilter {
  /** Headers included. */
  readonly list: Range;
  /** Headers over conditions: those of one row hold together, and one row has to hold. Without it all rows match. */
  readonly criteria?: ReferencedRange;
  /** Only the first of rows that show the same. */
  readonly unique: boolean;
}

/** The list that such a filter filters in its place; nothing where the sheet has filter buttons. */
export function advancedFilterListOf(book: Workbook, sheet: Sheet): Range | undefined {
  return sheet.filtered && !sheetFilter(book, sheet) ? namedRange(book, sheet, names.list)?.range : undefined;
}

/** The conditions that the sheet's last advanced filter used. */
export const advancedCriteriaOf = (book: Workbook, sheet: Sheet): ReferencedRange | undefined =>
  namedRange(book, sheet, names.criteria);

function namedRange(book: Workbook, sheet: Sheet, wanted: string): ReferencedRange | undefined {
  const name = book.names.find(each => each.name === wanted && each.sheet === sheet.id);
  return name && referencedRange(book, sheet, name.formula);
}

/** Which sheets show only the first of equal rows: their file doesn't tell, so that filtering again asks here. */
const uniqueLists = remembered((_: WorkbookEditor) => new Set<number>());

/** Hides the rows of the list that don't match. Run it within a step. */
export function* filteringInPlace(
  editor: WorkbookEditor,
  ref: SheetRef,
  filter: AdvancedFilter,
): Paced<void> {
  const { id } = editor.sheet(ref);
  assertAllowed(editor.sheet(ref), 'autoFilter');
  if (sheetFilter(editor.book, editor.sheet(ref))) toggleAutoFilter(editor, ref, undefined);
  const rows = new Set(yield* matchingRows(editor, editor.sheet(ref), filter));
  const { list, criteria, unique } = filter;
  showRows(editor, ref, { ...list, top: list.top + 1 }, row => rows.has(row));
  setName(editor, ref, names.list, { sheet: editor.sheet(ref), range: list });
  setName(editor, ref, names.criteria, criteria);
  setFilterMode(editor, ref, true);
  if (unique) uniqueLists(editor).add(id);
  else uniqueLists(editor).delete(id);
}

/**
 * Copies the matching rows with their headers. Where the target's first row holds headers, only their columns come, in
 * that order. Run it within a step; it gives the area that was written.
 */
export function* copyingMatches(
  editor: WorkbookEditor,
  ref: SheetRef,
  filter: AdvancedFilter,
  target: ReferencedRange,
): Paced<Range> {
  const home = editor.sheet(ref);
  const to = target.sheet;
  assertUnprotected(to);
  const { list } = filter;
  const headers = headersOf(editor, home, list);
  const wanted = wantedColumns(editor, target, headers);
  const rows = yield* matchingRows(editor, home, filter);
  const { top, left } = target.range;
  const width = wanted?.length ?? headers.length;
  const area = { top, left, bottom: top + rows.length, right: left + width - 1 };
  if (area.bottom > lastRow) throw new UserFacingError(tr('The copied cells don’t fit here.'));
  if (to.id === home.id && rangesMeet(area, list)) {
    throw new UserFacingError(tr('The list can’t be copied onto itself. Choose a place beside it.'));
  }
  clearContents(editor, to, withEarlierResults(to, { ...area, top: wanted ? top + 1 : top }));
  const columns = wanted ?? headers.map((_, at) => at);
  for (const [down, row] of [list.top, ...rows].entries()) {
    if (down % pauseEvery === 0) yield down / (rows.length + 1);
    if (down === 0 && wanted) continue;
    for (const [across, at] of columns.entries()) {
      const from = cellOrBlank(editor, home, row, list.left + at);
      editor.putCell(to, copyCell(from, top + down, left + across));
    }
  }
  setName(editor, ref, names.criteria, filter.criteria);
  setName(editor, ref, names.extract, { sheet: to, range: { ...area, bottom: top } });
  return area;
}

/** What a longer list left behind further down. */
function withEarlierResults({ cells }: Sheet, area: Range): Range {
  const isFilled = (row: number) => {
    let filled = false;
    cells.forEachValue({ ...area, top: row, bottom: row }, (_row, _column, value) => {
      filled ||= value !== null;
    });
    return filled;
  };
  let { bottom } = area;
  while (bottom < lastRow && isFilled(bottom + 1)) bottom++;
  return { ...area, bottom };
}

/** Value and look; the formula stays behind. */
function copyCell(from: Cell, row: number, column: number): Cell {
  const { formula, array, dataTable, spilled, uncached, ...plain } = cellAt(from, row, column);
  return plain;
}

/** Nothing when the first row of the target is empty: then all columns are meant. */
function wantedColumns(
  editor: WorkbookEditor,
  { sheet, range }: ReferencedRange,
  headers: readonly string[],
): readonly number[] | undefined {
  const asked = headersOf(editor, sheet, { ...range, bottom: range.top });
  while (asked.at(-1) === '') asked.pop();
  if (asked.length === 0) return undefined;
  return asked.map(header => {
    const at = headers.indexOf(header);
    if (at < 0) {
      throw new UserFacingError(
        tr('The list has no column “{name}”. Copy to an empty cell, or to headers of the list.', {
          name: header,
        }),
      );
    }
    return at;
  });
}

/** Runs the filter again over the same list with the same conditions. */
export function* filteringAgain(editor: WorkbookEditor, ref: SheetRef): Paced<void> {
  const sheet = editor.sheet(ref);
  const list = advancedFilterListOf(editor.book, sheet);
  if (!list) return;
  const criteria = advancedCriteriaOf(editor.book, sheet);
  const unique = uniqueLists(editor).has(sheet.id);
  yield* filteringInPlace(editor, ref, { list, unique, ...(criteria && { criteria }) });
}

export function clearAdvancedFilter(editor: WorkbookEditor, ref: SheetRef): void {
  const list = advancedFilterListOf(editor.book, editor.sheet(ref));
  if (!list) return;
  assertAllowed(editor.sheet(ref), 'autoFilter');
  editor.transact(tr('Clear'), () => {
    showRows(editor, ref, { ...list, top: list.top + 1 }, () => true);
    setFilterMode(editor, ref, false);
  });
}

function* matchingRows(
  editor: WorkbookEditor,
  sheet: Sheet,
  { list, criteria, unique }: AdvancedFilter,
): Paced<readonly number[]> {
  const matches = criteria ? rowMatch(editor, sheet, list, criteria) : () => true;
  const bottom = Math.min(list.bottom, sheet.cells.rowsEnd - 1);
  const seen = new Set<string>();
  const found: number[] = [];
  for (let row = list.top + 1; row <= bottom; row++) {
    if ((row - list.top) % pauseEvery === 0) yield (row - list.top) / (bottom - list.top);
    if (!matches(row)) continue;
    if (unique) {
      const key = shownTexts(editor, sheet, { ...list, top: row, bottom: row }).join('\u0001');
      if (seen.has(key)) continue;
      seen.add(key);
    }
    found.push(row);
  }
  return found;
}

interface ColumnTest {
  readonly column: number;
  readonly test: CellTest;
}

/** Whether a row of the list meets the conditions. */
function rowMatch(
  editor: WorkbookEditor,
  sheet: Sheet,
  list: Range,
  criteria: ReferencedRange,
): (row: number) => boolean {
  const { top, bottom } = criteria.range;
  if (top === bottom) return () => true;
  const headers = headersOf(editor, sheet, list);
  const asked = headersOf(editor, criteria.sheet, { ...criteria.range, bottom: top });
  const alternatives: (readonly ColumnTest[])[] = [];
  for (let row = top + 1; row <= bottom; row++) {
    const tests = asked.map((header, at) => {
      const cell = criteria.sheet.cells.at(row, criteria.range.left + at);
      if (isBlank(cell) || cell!.value === '') return undefined;
      const column = headers.indexOf(header);
      const test = column < 0 ? () => false : criterionTest(editor, cell!);
      return { column: list.left + Math.max(column, 0), test };
    });
    alternatives.push(tests.filter(test => test !== undefined));
  }
  if (alternatives.some(({ length }) => length === 0)) return () => true;
  const look = lookOf(editor);
  return row =>
    alternatives.some(tests =>
      tests.every(({ column, test }) => {
        const cell = sheet.cells.at(row, column);
        const number = typeof cell?.value === 'number' ? cell.value : undefined;
        return test(number, cell ? formatCell(cell, look) : '');
      }),
    );
}

const signs: readonly (readonly [string, Operator])[] = [
  ['<>', 'notEqual'],
  ['>=', 'greaterThanOrEqual'],
  ['<=', 'lessThanOrEqual'],
  ['>', 'greaterThan'],
  ['<', 'lessThan'],
  ['=', 'equal'],
];

/** A plain text asks for all that begin with it. */
function criterionTest({ book, options }: WorkbookEditor, { value }: Cell): CellTest {
  const text = String(value);
  if (typeof value === 'number') return conditionTest({ operator: 'equal', value: text });
  const [sign, operator] = signs.find(([start]) => text.startsWith(start)) ?? ['', 'equal' as const];
  const wanted = text.slice(sign.length);
  // Texts such as the postal code 01234 are found as well.
  if (/^\d+$/.test(wanted)) return conditionTest({ operator, value: wanted });
  const read = parseCellInput(wanted, book.date1904, options.locale);
  if (read.kind === 'value' && read.valueType === 'n') {
    return conditionTest({ operator, value: String(read.value) });
  }
  const isBeginning = sign === '' && !/[*?~]/.test(wanted);
  return conditionTest({ operator, value: isBeginning ? `${wanted}*` : wanted });
}

const lookOf = ({ book, options }: WorkbookEditor) => ({ date1904: book.date1904, locale: options.locale });

const headersOf = (editor: WorkbookEditor, sheet: Sheet, range: Range): string[] =>
  shownTexts(editor, sheet, { ...range, bottom: range.top });

/** In lower case, from left to right. */
function shownTexts(editor: WorkbookEditor, { cells }: Sheet, { top, left, right }: Range): string[] {
  const look = lookOf(editor);
  return Array.from({ length: right - left + 1 }, (_, at) => {
    const cell = cells.at(top, left + at);
    return cell ? formatCell(cell, look).trim().toLowerCase() : '';
  });
}

function setName(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  place: ReferencedRange | undefined,
): void {
  const { id } = editor.sheet(ref);
  const others = editor.book.names.filter(each => each.name !== name || each.sheet !== id);
  if (!place) {
    if (others.length < editor.book.names.length) editor.changeBook({ names: others });
    return;
  }
  const formula = `${sheetPrefixText(place.sheet.name)}!${absoluteText(place.range)}`;
  editor.changeBook({ names: [...others, { name, formula, sheet: id, hidden: name === names.list }] });
}
