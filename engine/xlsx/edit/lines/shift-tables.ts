// Tables follow inserted and deleted lines: columns that are inserted into one get names, deleted ones go.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { changeParts, editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { moveColumnFormulas } from '#xlsx/edit/tables/column-formula.ts';
import { newColumn } from '#xlsx/edit/tables/column-names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { aboveTotals, bodyOf, type Sheet, type Table } from '#xlsx/model/sheet.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { shiftFilterColumns, shiftPlaces } from './shift-places.ts';

/**
 * Works out where the tables of a sheet lie after a shift and writes that to their markup.
 * `shiftTables` compares old and new ranges: an unmoved table passes through untouched, one
 * without cells is removed with its part, and another gets its new range, columns and totals
 * through `writeTable`. The result isn't stored in the sheet here; the caller does that, and uses
 * `gone` to take lost columns out of formulas. Old positions are the measure throughout, so the
 * sheet passed in must be the one before the shift.
 */
export interface ShiftedTables {
  readonly tables: readonly Table[];
  /** The columns that went, by the name of their table. */
  readonly gone: ReadonlyMap<string, readonly string[]>;
}

/** Writes the sheet's tables at their new places. */
export function shiftTables(editor: WorkbookEditor, sheet: Sheet, shift: Shift): ShiftedTables {
  const gone = new Map<string, readonly string[]>();
  const tables = sheet.tables.flatMap(table => {
    const range = shiftRange(table.range, aroundEdges(table, shift));
    // `shiftRange` returns the same object when nothing moved, so the part needn't be written.
    if (range === table.range) return [table];
    if (!range) {
      removeTable(editor, sheet, table);
      // With the table go all its columns, so formulas that name them are treated like those of
      // single deleted columns.
      gone.set(table.name, table.columns);
      return [];
    }
    const columns = shift.axis === 'column' ? shiftedColumns(table, range, shift) : table.columns;
    const lost = table.columns.filter(name => !columns.includes(name));
    if (lost.length > 0) gone.set(table.name, lost);
    // The totals survive only if their rows do. For `A1:C10` with one such row, deleting row 10
    // leaves nothing of `A10:C10`, and the count becomes 0.
    const keepsTotals = table.totalsRows > 0 && shiftRange(totalsOf(table), shift);
    const next = { ...table, range, columns, totalsRows: keepsTotals ? table.totalsRows : 0 };
    editPart(editor, table.part, root => {
      writeTable(root, table, next, shift);
      return true;
    });
    return [next];
  });
  return { tables, gone };
}

/**
 * Needs at least one totals row: with none, the top would lie one below the bottom. The caller
 * checks that first.
 */
const totalsOf = ({ range, totalsRows }: Table): Range => ({
  ...range,
  top: range.bottom - totalsRows + 1,
});

/** A row of the table that goes above its headers, or below its totals, leaves it. */
function aroundEdges({ range, headerRows, totalsRows }: Table, shift: Shift): Shift {
  const { axis, at, coming, ...plain } = shift;
  // For a table in rows 5 to 9, a shift at 5 touches the upper edge and one at 10 the lower.
  // Without `coming`, it counts as a plain shift for this table.
  const isAbove = headerRows > 0 && at === range.top;
  const isBelow = totalsRows > 0 && at === range.bottom + 1;
  return coming && axis === 'row' && (isAbove || isBelow) ? { ...plain, axis, at } : shift;
}

function shiftedColumns(table: Table, range: Range, shift: Shift): readonly string[] {
  const { at, count } = shift;
  const { left } = table.range;
  // An equal width means that the table moved as a whole. The same list is returned, by which
  // `writeTable` knows to leave the stored columns alone.
  if (range.right - range.left + 1 === table.columns.length) return table.columns;
  if (count < 0)
    return table.columns.filter((_, index) => shiftSpan(left + index, left + index, shift) !== undefined);
  // Column names are compared without regard to case, so `column1` also blocks `Column1`.
  const taken = new Set(table.columns.map(name => name.toLowerCase()));
  const added: string[] = [];
  // Numbers in use are passed over. With the stem `Column` and the names `Column1` and `Column3`,
  // two new columns become `Column2` and `Column4`.
  for (let number = 1; added.length < count; number++) {
    const name = newColumn() + number;
    if (!taken.has(name.toLowerCase())) added.push(name);
  }
  // The index counts from the table's first column: an insertion at 4 into a table that starts at
  // 2 goes to index 2.
  return table.columns.toSpliced(at - left, 0, ...added);
}

/** How many of a table's first rows go, when not all of them do. */
function deletedFirstRows(table: Table, shift: Shift): number {
  if (shift.axis !== 'row' || shift.count > 0) return 0;
  const { top, bottom, left, right } = bodyOf(table);
  let row = top;
  // Stops at the first body row that stays. With a body in rows 2 to 10, deleting 2 and 3 gives 2,
  // and deleting just row 5 gives 0.
  while (row <= bottom && !shiftRange({ top: row, bottom: row, left, right }, shift)) row++;
  return row > bottom ? 0 : row - top;
}

/** Formulas inside the table are rewritten with all others. */
function writeTable(
  root: LosslessNode,
  before: Table,
  { range, columns, totalsRows }: Table,
  shift: Shift,
): void {
  const goneRows = deletedFirstRows(before, shift);
  if (goneRows > 0) moveColumnFormulas(root, goneRows);
  setAttribute(root, 'ref', rangeText(range));
  if (totalsRows !== before.totalsRows) setAttribute(root, 'totalsRowCount', totalsRows || undefined);
  const filter = first(root, 'autoFilter');
  if (filter) {
    // Takes the old range as text, because the stored column numbers count from its left edge.
    shiftFilterColumns(filter, rangeText(before.range), shift);
    setAttribute(filter, 'ref', rangeText(aboveTotals({ range, totalsRows })));
    // Treats just what lies inside the filter; the `ref` set above isn't shifted again.
    shiftPlaces(filter, shift);
  }
  const sort = first(root, 'sortState');
  // `shiftPlaces` looks at the children of what it gets, so a parent made for the purpose lets the
  // sort state's own `ref` move too.
  if (sort) shiftPlaces(create('table', {}, [sort]), shift);
  const list = first(root, 'tableColumns');
  if (!list || columns === before.columns) return;
  const stored = elements(list);
  // The markup may hold escaped characters in names, while the model has them decoded.
  const byName = new Map(stored.map(each => [decodeXstring(attribute(each, 'name') ?? ''), each]));
  // New columns get ids above the largest in use: after 1, 2 and 5 comes 6. Columns that stay keep
  // their elements, ids included.
  let largest = Math.max(0, ...stored.map(each => Number(attribute(each, 'id') ?? 0)));
  const written = columns.map(
    name => byName.get(name) ?? create(sameNamespace(root, 'tableColumn'), { id: ++largest, name }),
  );
  list.children = written;
  setAttribute(list, 'count', written.length);
}

/** Takes a table away; its cells stay as they are. */
export function removeTable(editor: WorkbookEditor, sheet: Sheet, { part }: Table): void {
  const links = editor.book.package.relationships(sheet.part);
  // The sheet names its tables by relationship id, so the link is looked up while the part still
  // exists. Part names are compared without regard to case.
  const link = links.find(each => !each.external && each.target.toLowerCase() === part.toLowerCase());
  editSheetMarkup(editor, sheet, root => {
    const list = first(root, 'tableParts');
    const entries = elements(list);
    const kept = entries.filter(each => attribute(each, 'id') !== link?.id);
    // Without a matching entry the sheet's markup stays unwritten.
    if (!list || kept.length === entries.length) return false;
    list.children = kept;
    settleList(root, 'tableParts');
    return true;
  });
  changeParts(editor, parts => {
    parts.remove(part);
  });
}
