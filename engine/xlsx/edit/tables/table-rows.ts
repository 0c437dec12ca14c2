// The header row and the total row of a table come and go.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { attr, attrIfAny, child, children, textContent } from '#core/xml/node.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import { toggleTableFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { insertCells } from '#xlsx/edit/lines/shift-lines.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { lastRow, rangeText } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { aboveTotals, bodyOf, type Sheet, type SheetRef, type Table } from '#xlsx/model/sheet.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { likeNeighbor } from './fill-lines.ts';
import { areFree } from './free-cells.ts';
import { type TotalFunction, totalFormula, totalFunctions } from './total-functions.ts';
import { changeTable, tableNow } from './write-table.ts';

/** Without headers, columns keep their names for formulas. Call it within a step. */
export function showHeaderRow(editor: WorkbookEditor, ref: SheetRef, part: string, shown: boolean): void {
  const table = tableNow(editor, ref, part);
  if (shown === table.headerRows > 0) return;
  if (!shown) {
    // The filter goes while the table still has the header row that its buttons sit in.
    if (tableFilter(editor.book, table)) toggleTableFilter(editor, ref, table);
    const { top } = table.range;
    // The table lets go of the row before its cells are cleared: A2:C9 becomes A3:C9, and then
    // A2:C2 is emptied as plain cells.
    writeRows(editor, ref, part, { headerRows: 0, range: { ...table.range, top: top + 1 } });
    clearContents(editor, ref, { ...table.range, bottom: top });
    return;
  }
  const { top, left, right } = table.range;
  const above = { top: top - 1, bottom: top - 1, left, right };
  // The free row above is used if there is one. In the sheet's first row, or below filled cells,
  // room is made at the table's own top instead.
  if (top === 1 || !areFree(editor.sheet(ref), above)) {
    insertCells(editor, ref, { top, bottom: top, left, right }, 'down');
  }
  // Read again because an insertion moves the table. A table from row 5 gets its header in row 4
  // if that was free, otherwise it now begins in row 6 and the header goes into row 5.
  const { range, columns } = tableNow(editor, ref, part);
  const header = range.top - 1;
  columns.forEach((value, at) => {
    // Fetched anew for each column, as the cell put in the turn before changes the sheet.
    const sheet = editor.sheet(ref);
    const cell = sheet.cells.at(header, left + at) ?? blankCell(sheet, header, left + at);
    editor.putCell(ref, { ...emptied(cell), value, valueType: 's' });
  });
  // Only now does the table reach up to the header, when the names are already in its cells.
  writeRows(editor, ref, part, { headerRows: 1, range: { ...range, top: header } });
  // Hiding the header took the filter away, so showing it brings one back. The toggle gets the
  // table as it is now, with its header row.
  toggleTableFilter(editor, ref, tableNow(editor, ref, part));
}

/** The row shows what it held before, else "Total" and the last column's sum or count. Call it within a step. */
export function showTotalRow(editor: WorkbookEditor, ref: SheetRef, part: string, shown: boolean): void {
  const table = tableNow(editor, ref, part);
  if (shown === table.totalsRows > 0) return;
  const { bottom, left, right } = table.range;
  if (!shown) {
    // As with the header, the row leaves the table first and is cleared afterwards.
    writeRows(editor, ref, part, { totalsRows: 0, range: { ...table.range, bottom: bottom - 1 } });
    clearContents(editor, ref, { ...table.range, top: bottom });
    return;
  }
  const row = bottom + 1;
  const line = { top: row, bottom: row, left, right };
  // Tested before anything is changed. Cells below are pushed down only if the row under the table
  // isn't free.
  if (bottom === lastRow) throw new UserFacingError(tr('There is no row left for totals.'));
  if (!areFree(editor.sheet(ref), line)) insertCells(editor, ref, line, 'down');
  // Taken before the row is filled, so that it tells what was shown last time and not what is
  // written below.
  const before = storedTotals(editor, table);
  writeRows(editor, ref, part, { totalsRows: 1, range: { ...table.range, bottom: row } });
  // One stored entry is enough to bring back the old row as it was; columns without one then stay
  // empty instead of getting the usual total.
  const hasStored = before.some(each => Object.keys(each).length > 0);
  const last = table.columns.length - 1;
  // This is still the table from before it grew. Its range ends with the last row of the body,
  // which is what putTotal expects.
  table.columns.forEach((_, at) => {
    // With three columns the usual row is "Total", nothing, and a sum or count. A single column
    // has no room for the label and gets only the function.
    const labeled = at === 0 && last > 0 ? { label: tr('Total') } : {};
    const usual = at === last ? { kind: usualTotal(editor.sheet(ref), table, at) } : labeled;
    const { kind, label, formula }: StoredTotal = hasStored ? (before[at] ?? {}) : usual;
    // A function wins over a written formula, and that over a label.
    if (kind !== undefined) setTotal(editor, ref, part, at, kind);
    else if (formula !== undefined) putTotal(editor, ref, table, at, { formula, uncached: true });
    else if (label !== undefined) putTotal(editor, ref, table, at, { value: label, valueType: 's' });
  });
}

/** Gives a column of the total row a function, or nothing. Call it within a step. */
export function setTotal(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  at: number,
  kind: TotalFunction | 'none',
): void {
  const table = tableNow(editor, ref, part);
  if (table.totalsRows === 0) throw new UserFacingError(tr('The table has no total row.'));
  const column = table.columns[at];
  if (column === undefined) return;
  const formula = kind === 'none' ? undefined : totalFormula(table.name, column, kind);
  // putTotal writes below the range it is given, so the total row is cut off first: a table that
  // ends in row 10 is passed as ending in row 9, and row 10 is written.
  const body = { ...table, range: { ...table.range, bottom: table.range.bottom - 1 } };
  // "none" passes no content, which leaves the cell empty.
  putTotal(editor, ref, body, at, formula === undefined ? {} : { formula, uncached: true });
  // Has to follow putTotal, which lets the cell look like the one above it and may so bring in the
  // format that is to be replaced.
  if (kind === 'count' || kind === 'countNums') showPlainNumber(editor, ref, table, at);
}

/** How many dates or amounts there are is neither a date nor an amount; a format that somebody chose stays. */
function showPlainNumber(editor: WorkbookEditor, ref: SheetRef, { range }: Table, at: number): void {
  const { cells } = editor.sheet(ref);
  const [row, column] = [range.bottom, range.left + at];
  const { numberFormat } = cells.at(row, column)?.style ?? { numberFormat: 'General' };
  // Only a format equal to that of the cell above counts as taken over; any other was chosen and
  // stays. Without the reset, a count of 12 below dates would show as a day in January 1900.
  if (numberFormat === 'General' || cells.at(row - 1, column)?.style.numberFormat !== numberFormat) return;
  formatCell(editor, ref, row, column, { numberFormat: 'General' });
}

/**
 * The range must end in the row above the totals, whether or not the table has a total row
 * already.
 */
function putTotal(
  editor: WorkbookEditor,
  ref: SheetRef,
  { range: { bottom, left } }: Table,
  at: number,
  content: object,
): void {
  const sheet = editor.sheet(ref);
  const [row, column] = [bottom + 1, left + at];
  const cell = sheet.cells.at(row, column) ?? blankCell(sheet, row, column);
  // The neighbor is the last cell of the body. The look is settled first, then the old content is
  // emptied and the new one laid over it.
  const look = likeNeighbor(editor, sheet, cell, sheet.cells.at(bottom, column));
  editor.putCell(ref, { ...emptied(look), ...content });
}

/** A column of numbers is summed up, any other counted. */
function usualTotal({ cells }: Sheet, table: Table, at: number): TotalFunction {
  const column = table.range.left + at;
  let kind: TotalFunction | undefined;
  const rows = { ...bodyOf(table), left: column, right: column };
  cells.forEachIn(rows, cell => {
    // Blank cells don't decide, and one cell that isn't a number settles it: 3, blank, 5 gives a
    // sum, while 3, "x", 5 gives a count. Dates aren't summed up either.
    if (isBlank(cell) || kind === 'count') return;
    const isNumber = typeof cell.value === 'number' && !isDateFormat(cell.style.numberFormat);
    kind = isNumber ? 'sum' : 'count';
  });
  // A column without any content is counted.
  return kind ?? 'count';
}

interface StoredTotal {
  readonly kind?: TotalFunction;
  readonly label?: string;
  /** One that somebody wrote. */
  readonly formula?: string;
}

/** What the row held when it was shown last. */
function storedTotals({ book }: WorkbookEditor, { part }: Table): readonly StoredTotal[] {
  // One entry for each stored column in their order, even an empty one, because showTotalRow looks
  // them up by position.
  return children(child(book.package.xml(part), 'tableColumns'), 'tableColumn').map(column => {
    // A function that isn't in the list is left out, so that a formula or label of the column can
    // count instead.
    const kind = totalFunctions.find(each => each === attr(column, 'totalsRowFunction'));
    const label = attrIfAny(column, 'totalsRowLabel');
    const formula = textContent(child(column, 'totalsRowFormula')).trim();
    return {
      ...(kind && { kind }),
      ...(label !== undefined && { label: decodeXstring(label) }),
      ...(formula !== '' && { formula }),
    };
  });
}

/**
 * The range is required because a header or total row that comes or goes always changes it. A
 * count that is left out stays as it is.
 */
type Rows = Partial<Pick<Table, 'headerRows' | 'totalsRows'>> & Pick<Table, 'range'>;

function writeRows(editor: WorkbookEditor, ref: SheetRef, part: string, rows: Rows): void {
  const { range, headerRows, totalsRows } = { ...tableNow(editor, ref, part), ...rows };
  editPart(editor, part, root => {
    setAttribute(root, 'ref', rangeText(range));
    // A missing headerRowCount means one header row, so only its absence has to be written, as 0.
    // For totals it is the other way round: missing means none.
    setAttribute(root, 'headerRowCount', headerRows > 0 ? undefined : 0);
    setAttribute(root, 'totalsRowCount', totalsRows || undefined);
    if (rows.totalsRows !== undefined) removeAttribute(root, 'totalsRowShown');
    const filter = first(root, 'autoFilter');
    // The filter reaches over headers and body but not the totals: with a total row in A1:C10 its
    // range is A1:C9.
    if (filter) setAttribute(filter, 'ref', rangeText(aboveTotals({ range, totalsRows })));
    return elements(root).length > 0;
  });
  // The model gets the same values as the markup, so that the next tableNow agrees with the part.
  changeTable(editor, ref, part, { range, headerRows, totalsRows });
}
