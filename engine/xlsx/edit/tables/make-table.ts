// Makes a table of cells.
import { create } from '#core/lossless/edit.ts';
import { escapeText } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { unmergeCells } from '#xlsx/edit/cells/merge.ts';
import { toggleAutoFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { queryTablesOn, removeQueryTable } from '#xlsx/edit/data/imports/query-tables.ts';
import { insertCells } from '#xlsx/edit/lines/shift-lines.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import { reportsOn } from '#xlsx/edit/reports/guard-reports.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { isSingleCell, lastRow, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef, Table } from '#xlsx/model/sheet.ts';
import { freeColumnName, headerText } from './column-names.ts';
import { areFree } from './free-cells.ts';
import { freeTableId, storeTable } from './store-table.ts';
import { freeTableName, refusedTableName } from './table-names.ts';

/**
 * The markup of a new table is in this namespace throughout, as its root declares it without a
 * prefix.
 */
const namespace = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

const usualTableStyle = 'TableStyleMedium2';

export interface NewTable {
  /** The first row names the columns; else a row of names is put above it. */
  readonly hasHeaders: boolean;
  /**
   * A name that is given has to pass `refusedTableName`, or making the table fails with its
   * message. Without one, a free name is chosen.
   */
  readonly name?: string;
  /** Nothing for the usual one, "" for none. */
  readonly style?: string;
}

/** Gives the table's cells with their headers. Call it within a step. */
export function makeTable(editor: WorkbookEditor, ref: SheetRef, wanted: Range, made: NewTable): Range {
  // Protection and ground are checked before anything is changed.
  assertUnprotected(editor.sheet(ref));
  refuseGround(editor, editor.sheet(ref), wanted);
  // Cells that a file fills can't be those of a table: the next refresh would write over what became of them.
  for (const filled of queryTablesOn(editor.book, editor.sheet(ref))) {
    if (rangesMeet(filled.range, wanted)) removeQueryTable(editor, filled);
  }
  const name = made.name ?? freeTableName(editor.book);
  const refusal = refusedTableName(editor.book, name);
  if (refusal) throw new UserFacingError(refusal);
  // Every column needs a header cell of its own, so merged cells are taken apart before the
  // headers are written.
  unmergeCells(editor, ref, [wanted]);
  const filter = sheetFilter(editor.book, editor.sheet(ref));
  // The sheet's own filter goes where it meets the table, whose markup brings an `autoFilter`
  // itself.
  if (filter && rangesMeet(filter.range, wanted)) toggleAutoFilter(editor, ref, undefined);
  // From here on `range` counts, not `wanted`: it may be a row longer.
  const range = withRoom(editor, ref, wanted, made.hasHeaders);
  // Comes before the markup, which needs the final names and looks for column formulas in the
  // cells as they are by now.
  const columns = writeHeaders(editor, ref, range);
  const look = {
    style: made.style ?? usualTableStyle,
    rowStripes: true,
    columnStripes: false,
    firstColumn: false,
    lastColumn: false,
  };
  // An empty style is kept by `??` but counts as false here, so the table then has no `look` at
  // all.
  const table = {
    name,
    range,
    headerRows: 1,
    totalsRows: 0,
    filtered: false,
    columns,
    ...(look.style && { look }),
  };
  const markup = tableMarkup(editor.sheet(ref), table, freeTableId(editor), look.style);
  const part = storeTable(editor, ref, markup);
  // The part's name is known only after storing, so the model gets the table last. Its tables are
  // read anew, as the steps above have changed the sheet.
  editor.changeSheet(ref, { tables: [...editor.sheet(ref).tables, { ...table, part }] });
  return range;
}

/** Throws a `UserFacingError` for cells that can't be those of a table; `own` has some of them already. */
export function refuseGround({ book }: WorkbookEditor, sheet: Sheet, wanted: Range, own?: Table): void {
  if (sheet.tables.some(table => table !== own && rangesMeet(table.range, wanted))) {
    throw new UserFacingError(tr('A table can’t overlap another table. Choose other cells.'));
  }
  if (reportsOn(book, sheet).some(({ range }) => rangesMeet(range, wanted))) {
    throw new UserFacingError(tr('A table can’t overlap a PivotTable. Choose other cells.'));
  }
  let hasArrays = false;
  sheet.cells.forEachFilling(({ array }) => {
    // An array formula that fills a single cell may stay. Only one that spreads over several cells
    // and meets the wanted ones is refused.
    hasArrays ||= array !== undefined && !isSingleCell(array.range) && rangesMeet(array.range, wanted);
  });
  // Data tables fill their range from one place as well, and are refused wherever they meet the
  // cells.
  sheet.cells.forEachDataTable(({ dataTable }) => {
    hasArrays ||= rangesMeet(dataTable!.range, wanted);
  });
  if (hasArrays) {
    throw new UserFacingError(
      tr('Tables can’t hold formulas that fill several cells. Move these formulas out of the cells first.'),
    );
  }
}

/** A table has a row of names and at least one more. */
function withRoom(editor: WorkbookEditor, ref: SheetRef, wanted: Range, hasHeaders: boolean): Range {
  const { top, bottom, left, right } = wanted;
  if (!hasHeaders) {
    // Only the cells in these columns move down, not whole rows. B2:C5 without headers becomes
    // B2:C6, with the names in row 2 and the old first row in row 3. The bottom never goes beyond
    // the sheet's last row.
    insertCells(editor, ref, { top, bottom: top, left, right }, 'down');
    return { ...wanted, bottom: Math.min(bottom + 1, lastRow) };
  }
  // What follows is for a lone row of headers. B2:C2 becomes B2:C3: row 3 is taken as it is if
  // nothing is there, else its cells are moved down first.
  if (bottom > top) return wanted;
  const next = { top: top + 1, bottom: top + 1, left, right };
  if (!areFree(editor.sheet(ref), next)) insertCells(editor, ref, next, 'down');
  return { ...wanted, bottom: next.bottom };
}

/** Headers are texts, and no two are alike. */
function writeHeaders(editor: WorkbookEditor, ref: SheetRef, { top, left, right }: Range): readonly string[] {
  const taken = new Set<string>();
  return Array.from({ length: right - left + 1 }, (_, at) => {
    // The sheet is read anew for each column, since putting the header before it has changed the
    // sheet.
    const sheet = editor.sheet(ref);
    const cell = sheet.cells.at(top, left + at) ?? blankCell(sheet, top, left + at);
    const name = freeColumnName(headerText(editor, cell), taken);
    // The comparison is strict, so the number 2020 differs from the name "2020" and is replaced by
    // a text. A formula is replaced even where its result equals the name.
    if (cell.value !== name || cell.formula !== undefined) {
      editor.putCell(ref, { ...emptied(cell), value: name, valueType: 's' });
    }
    return name;
  });
}

/**
 * Builds the table's part from the finished cells. Columns get the ids 1, 2, 3 and so on from left
 * to right, and a column that calculates alike all the way down also gets its formula.
 */
function tableMarkup(sheet: Sheet, { name, range, columns }: Omit<Table, 'part'>, id: number, style: string) {
  const listed = columns.map((column, at) => {
    const { formula, array } = calculatingCell(sheet, range, range.left + at) ?? {};
    const children =
      formula === undefined
        ? []
        : [create('calculatedColumnFormula', { array: array && 1 }, [escapeText(formula)])];
    return create('tableColumn', { id: at + 1, name: escapedText(column) }, children);
  });
  return create(
    'table',
    { xmlns: namespace, id, name, displayName: name, ref: rangeText(range), totalsRowShown: 0 },
    [
      create('autoFilter', { ref: rangeText(range) }),
      create('tableColumns', { count: columns.length }, listed),
      create('tableStyleInfo', {
        name: style || undefined,
        showFirstColumn: 0,
        showLastColumn: 0,
        showRowStripes: 1,
        showColumnStripes: 0,
      }),
    ],
  );
}

/** The first cell of the column where all have its formula; new rows will get it, too. */
function calculatingCell({ cells }: Sheet, { top, bottom }: Range, column: number): Cell | undefined {
  const first = cells.at(top + 1, column);
  if (first?.formula === undefined) return undefined;
  // Each cell is held against the first formula moved down to its row. With the headers in row 1
  // and B2*C2 in row 2, row 4 has to hold B4*C4.
  const moved = formulaTranslator(first.formula);
  // Counting finds the gaps, which the walk over the cells doesn't report. A table in rows 1 to 5
  // needs four cells; if one is missing, the count is 3 and the column has no common formula.
  let count = 0;
  let isAlike = true;
  cells.forEachIn({ top: top + 1, bottom, left: column, right: column }, ({ formula, row }) => {
    count++;
    isAlike &&= formula === moved(row - top - 1, 0);
  });
  return isAlike && count === bottom - top ? first : undefined;
}
