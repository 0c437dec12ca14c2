// The edits of tables.
import { oneOf, optionalBoolean, optionalString, requireString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { listWithin } from '#xlsx/edit/data/list-range.ts';
import { linesOf } from '#xlsx/edit/lines/line-kinds.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isSingleCell, lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import { type Table, tableAt } from '#xlsx/model/sheet.ts';
import { convertingTable } from './convert-table.ts';
import { addTableRow } from './grow-table.ts';
import { makeTable } from './make-table.ts';
import { describeTable, lookTable, showFilterButtons } from './table-facts.ts';
import {
  deleteTableColumns,
  deleteTableRows,
  insertTableColumns,
  insertTableRows,
  resizeTable,
} from './table-lines.ts';
import { nameTable } from './table-names.ts';
import { setTotal, showHeaderRow, showTotalRow } from './table-rows.ts';
import { type TotalFunction, totalFunctions } from './total-functions.ts';

/** The table that the active cell lies in. */
function tableOf({ sheet, active }: EditPlace): Table {
  // Checked before the lookup, so on a protected sheet the protection is reported even where there
  // is no table.
  assertUnprotected(sheet);
  const table = tableAt(sheet, active.row, active.column);
  if (!table) throw new UserFacingError(tr('There is no table here. Select a cell of one first.'));
  return table;
}

const axis = oneOf('row', 'column');

/** What a table is told; what isn't named stays. */
export interface TableChange {
  readonly name?: string;
  /** "" for none. */
  readonly style?: string;
  readonly headerRow?: boolean;
  readonly totalRow?: boolean;
  readonly rowStripes?: boolean;
  readonly columnStripes?: boolean;
  readonly firstColumn?: boolean;
  readonly lastColumn?: boolean;
  /**
   * True needs a header row, either there already or asked for by the same change.
   */
  readonly filterButtons?: boolean;
  readonly title?: string;
  readonly description?: string;
}

function changeTable(editor: WorkbookEditor, place: EditPlace, change: TableChange): void {
  const { sheet } = place;
  const table = tableOf(place);
  // The part identifies the table throughout. The helpers below that take it look the table up
  // again, so each sees what the earlier ones did, while the table read here grows stale.
  const { part } = table;
  const { name, headerRow, totalRow, filterButtons, title, description } = change;
  const { style, rowStripes, columnStripes, firstColumn, lastColumn } = change;
  // Comes first, as it is given the table itself and compares and replaces the name that it
  // carries. The formulas of a total row shown below are then written with the new name.
  if (name !== undefined) nameTable(editor, sheet, table, name);
  // Has to run before the filter buttons: with both asked for on a table without headers, the
  // other order would be refused. It also brings a new filter, whose buttons the same change may
  // then hide.
  if (headerRow !== undefined) showHeaderRow(editor, sheet, part, headerRow);
  if (totalRow !== undefined) showTotalRow(editor, sheet, part, totalRow);
  const look = { style, rowStripes, columnStripes, firstColumn, lastColumn };
  // lookTable lays these over the stored look, where an undefined field would switch stripes off.
  // An empty style isn't undefined, so it passes and takes the style away.
  const changed = Object.entries(look).filter(([, value]) => value !== undefined);
  if (changed.length > 0) lookTable(editor, sheet, part, Object.fromEntries(changed));
  if (filterButtons !== undefined) showFilterButtons(editor, sheet, part, filterButtons);
  if (title !== undefined || description !== undefined) describeTable(editor, part, { title, description });
}

/**
 * The first match names the whole step: a change of both name and style is "Rename Table". What is
 * left over, such as stripes or a total row, counts as style options.
 */
function stepOf({ name, style, title, description }: TableChange): string {
  if (name !== undefined) return tr('Rename Table');
  if (style !== undefined) return tr('Table Style');
  return title !== undefined || description !== undefined
    ? tr('Table alternative text')
    : tr('Table Style Options');
}

/**
 * Apart from create_table, every run here finds its table through tableOf, so the active cell
 * decides which table is edited, not the whole selection.
 */
export const tableKinds = {
  create_table: kind<{ readonly hasHeaders?: boolean; readonly name?: string; readonly style?: string }>({
    fields: { hasHeaders: optionalBoolean, name: optionalString, style: optionalString },
    step: () => tr('Create Table'),
    run(editor, { sheet, ranges, active }, { hasHeaders = true, ...made }) {
      const [range] = ranges as [Range];
      // A single cell, or a range that reaches the sheet's last row as a marked column does, only
      // hints at a list, which listWithin then looks for. A1:C10 is taken as it is.
      const isMeant = !isSingleCell(range) && range.bottom < lastRow;
      return makeTable(editor, sheet, isMeant ? range : listWithin(sheet, range, active), {
        hasHeaders,
        ...made,
      });
    },
    help: 'Makes a table of “at”, or of the list around a single cell; “hasHeaders” is false where its first row doesn’t name the columns.',
  }),
  change_table: kind<TableChange>({
    fields: {
      name: optionalString,
      style: optionalString,
      headerRow: optionalBoolean,
      totalRow: optionalBoolean,
      rowStripes: optionalBoolean,
      columnStripes: optionalBoolean,
      firstColumn: optionalBoolean,
      lastColumn: optionalBoolean,
      filterButtons: optionalBoolean,
      title: optionalString,
      description: optionalString,
    },
    step: stepOf,
    run: changeTable,
    help: 'Names the table at “at”, gives it a style such as TableStyleMedium2, a total row, stripes, or alternative text.',
  }),
  resize_table: kind<{ readonly range: string }>({
    fields: { range: requireString },
    step: () => tr('Resize Table'),
    // resizeTable judges the range against the table: A1:D9 can follow A1:C5 if there is no total
    // row, but B2:D9 is refused because it begins in another row.
    run: (editor, place, { range }) =>
      resizeTable(editor, place.sheet, tableOf(place).part, parseRange(range)),
    help: 'Lets the table at “at” reach over “range”, headers included.',
  }),
  total_table_column: kind<{ readonly function: TotalFunction | 'none' }>({
    fields: { function: oneOf('none', ...totalFunctions) },
    step: () => tr('Total Row Function'),
    run(editor, place, fields) {
      const { part, range } = tableOf(place);
      // The function goes by position in the table: with the active cell in column 4 and a table
      // that begins in column 3, it is 1, the second column. The active cell lies in the table, so
      // the position is within its columns.
      setTotal(editor, place.sheet, part, place.active.column - range.left, fields.function);
    },
    help: 'What the total row shows below the column of “at”.',
  }),
  convert_table: kind({
    fields: {},
    step: () => tr('Convert to Range'),
    run: (editor, place) => convertingTable(editor, place.sheet, tableOf(place)),
    help: 'Makes the table at “at” plain cells, which keep their look.',
  }),
  insert_table_lines: kind<{ readonly axis: 'row' | 'column' }>({
    fields: { axis },
    step: ({ axis: by }) => (by === 'row' ? tr('Insert Table Rows') : tr('Insert Table Columns')),
    run(editor, place, { axis: by }) {
      // Read once for all groups. This holds because the total row, being the table's last, is
      // handled before any insertion could move it.
      const { part, range, totalsRows } = tableOf(place);
      const insert = by === 'row' ? insertTableRows : insertTableColumns;
      // Groups are taken last first, so an insertion doesn't move those still to come: with rows 3
      // and 7 marked, row 7 goes first and row 3 is still row 3.
      for (const { from, to } of linesOf(place.ranges, by).toReversed()) {
        // The total row isn't part of the body, where insertTableRows puts its rows and refuses
        // others. Here rows are added at the end instead, one for each marked line.
        if (by === 'row' && totalsRows > 0 && from === range.bottom)
          for (let row = from; row <= to; row++) addTableRow(editor, place.sheet, part);
        else insert(editor, place.sheet, part, from, to - from + 1);
      }
    },
    repeats: true,
    help: 'Puts as many new rows or columns into the table before those of “at”, also before its total row; cells beside it stay.',
  }),
  delete_table_lines: kind<{ readonly axis: 'row' | 'column' }>({
    fields: { axis },
    step: ({ axis: by }) => (by === 'row' ? tr('Delete Table Rows') : tr('Delete Table Columns')),
    run(editor, place, { axis: by }) {
      const { part } = tableOf(place);
      // All rows go in a single call, since deleteTableRows has to know whether the body loses
      // every row; it then keeps an empty one. Group by group it couldn't tell.
      if (by === 'row') deleteTableRows(editor, place.sheet, part, rowsOf(place.shown));
      else
        for (const { from, to } of linesOf(place.ranges, by).toReversed())
          deleteTableColumns(editor, place.sheet, part, from, to - from + 1);
      return place.ranges[0];
    },
    repeats: true,
    help: 'Deletes the table’s rows or columns of “at”; cells beside it stay.',
  }),
};

/**
 * Ranges may overlap, but each row may be listed only once, as deleteTableRows compares the length
 * of the list with that of the body. Rows 4 to 5 and 5 to 6 give 4, 5, 6.
 */
const rowsOf = (ranges: readonly Range[]): readonly number[] => {
  const rows = new Set<number>();
  for (const { top, bottom } of ranges) for (let row = top; row <= bottom; row++) rows.add(row);
  // Sorted as numbers; the default order is that of texts and would put 10 before 9.
  return [...rows].sort((one, other) => one - other);
};
