// Tables that are copied or cut as a whole are tables again where they are pasted. One that moves keeps its name, so that
// formulas go on naming it.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, keepChildren } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { type Placement, wholeLandings } from '#xlsx/edit/clipboard/placement.ts';
import { clearFilters } from '#xlsx/edit/data/filters/filter-commands.ts';
import { removeTable } from '#xlsx/edit/lines/shift-tables.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { reportsOn } from '#xlsx/edit/reports/guard-reports.ts';
import { freeTableId, storeTable } from '#xlsx/edit/tables/store-table.ts';
import { copiedTableName, refusedTableName } from '#xlsx/edit/tables/table-names.ts';
import { changeTable, tableNow } from '#xlsx/edit/tables/write-table.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { renameTable } from '#xlsx/formula/rewrite/rename-table.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { isWithin, movedBy, parseRange, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef, Table } from '#xlsx/model/sheet.ts';

/** Call it once the cells are there. Where another table or a report stands, they stay plain cells. */
export function pasteTables(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const { range, cut, gathered } = copied;
  const source = sourceSheet(copied);
  const whole = source.tables.filter(table => isWithin(table.range, range));
  // Gathered cells were drawn together from separate or filtered rows and columns, so a table's
  // own shape no longer fits them.
  if (whole.length === 0 || gathered || editor.sheet(ref).protection) return;
  // Tables that are about to leave don't block the target: a cut from A1:C3 to B2:D4 overlaps only
  // itself. For a copy the set stays empty, so the original does block.
  const going = new Set(cut ? whole.map(({ part }) => part) : []);
  for (const table of whole)
    for (const target of wholeLandings(table.range, placement)) {
      // The sheet is read anew for each landing, so a table that an earlier round put there counts
      // as well.
      if (!isFree(editor, editor.sheet(ref), target, going)) continue;
      if (cut) moveTable(editor, source, ref, table, target);
      else copyTable(editor, ref, copied, table, target);
    }
}

/**
 * Sharing a single cell with a table that stays, or with a report, is enough to refuse the target.
 */
const isFree = ({ book }: WorkbookEditor, sheet: Sheet, target: Range, going: ReadonlySet<string>): boolean =>
  !sheet.tables.some(({ part, range }) => !going.has(part) && rangesMeet(range, target)) &&
  !reportsOn(book, sheet).some(({ range }) => rangesMeet(range, target));

/**
 * On the same sheet the part stays and only its ranges change, in the markup and in the model
 * alike. For another sheet a new part is made from a clone, and the old one goes last, because its
 * markup and relationships are read until then.
 */
function moveTable(editor: WorkbookEditor, from: Sheet, ref: SheetRef, table: Table, target: Range): void {
  const filter = tableFilter(editor.book, table);
  // Has to come before the markup is cloned and the table is read again below, or the conditions
  // would travel along.
  if (filter?.active) clearFilters(editor, from.id, filter);
  if (editor.sheet(ref).id === from.id) {
    editPart(editor, table.part, root => moveRanges(root, table.range, target));
    changeTable(editor, ref, table.part, { range: target });
    return;
  }
  // Clearing the filter may have changed the table, so the one passed in can be out of date.
  const moved = tableNow(editor, from.id, table.part);
  const root = cloneTree(storedRoot(editor.book.package, table.part));
  moveRanges(root, table.range, target);
  const part = addTable(editor, ref, { ...moved, range: target }, root);
  // What a file or a service fills goes on being filled.
  changeParts(editor, parts => {
    for (const { type, target: own, external } of parts.relationships(table.part))
      if (!external) parts.relate(part, type, own);
  });
  removeTable(editor, editor.sheet(from.id), table);
  const { tables } = editor.sheet(from.id);
  // Told apart by part and not by name, since the moved table bears the same name.
  editor.changeSheet(from.id, { tables: tables.filter(each => each.part !== table.part) });
}

/** The new table has a name of its own, which its formulas take on. */
function copyTable(
  editor: WorkbookEditor,
  ref: SheetRef,
  { book, carried }: CopiedCells,
  table: Table,
  target: Range,
): void {
  // Only cells from another workbook carry tables with them. Such a table keeps its name if this
  // workbook accepts it. Otherwise a name is derived, as Stock2 from Stock.
  const arriving = carried?.tables.find(each => each.table.name === table.name);
  const isFreeName = arriving && !refusedTableName(editor.book, table.name);
  const name = isFreeName ? table.name : copiedTableName(editor.book, table.name);
  // Cloned, because everything below changes the tree in place and the source must stay as it is.
  const root = cloneTree(arriving?.root ?? storedRoot(book.package, table.part));
  moveRanges(root, table.range, target);
  const [rows, columns] = [target.top - table.range.top, target.left - table.range.left];
  // Formulas kept in the table's markup are shifted first and renamed afterwards. From A1:C3 to
  // A6:C8 the shift is 5 rows and 0 columns.
  changeFormulas(root, formula => renameTable(formulaTranslator(formula)(rows, columns), table.name, name));
  forgetStates(root);
  setAttribute(root, 'id', freeTableId(editor));
  for (const attributeName of ['name', 'displayName']) setAttribute(root, attributeName, escapedText(name));
  // Not filtered, to agree with the markup, from which forgetStates has just taken the filter's
  // conditions.
  addTable(editor, ref, { ...table, name, range: target, filtered: false }, root);
  // The cells were pasted before the table and still name the old one. They are collected first
  // and written afterwards, so that the sheet doesn't change while it is being walked.
  const renamed: Cell[] = [];
  editor.sheet(ref).cells.forEachIn(target, cell => {
    const formula = cell.formula === undefined ? undefined : renameTable(cell.formula, table.name, name);
    if (formula !== undefined && formula !== cell.formula) renamed.push({ ...cell, formula });
  });
  for (const cell of renamed) editor.putCell(ref, cell);
}

/**
 * Stores the markup as a new part and lists the table on the sheet. The part that the given table
 * names is replaced by the new one, which is returned.
 */
function addTable(editor: WorkbookEditor, ref: SheetRef, table: Table, root: LosslessNode): string {
  const part = storeTable(editor, ref, root);
  editor.changeSheet(ref, { tables: [...editor.sheet(ref).tables, { ...table, part }] });
  return part;
}

/** Those of the table itself, of its filter and of how it was sorted. */
function moveRanges(element: LosslessNode, from: Range, to: Range): true {
  // The same shift applies at every depth, so a filter range that is smaller than the table keeps
  // its size and its place within it. From A1:C3 to B2:D4, each ref moves by one row and one
  // column.
  const [rows, columns] = [to.top - from.top, to.left - from.left];
  const ref = attribute(element, 'ref');
  if (ref !== undefined) setAttribute(element, 'ref', rangeText(movedBy(parseRange(ref), rows, columns)));
  for (const child of elements(element)) moveRanges(child, from, to);
  return true;
}

/**
 * The copy shows all rows, no mark by which other programs tell tables apart stands twice, and what a query or an XML file
 * filled is its own from now on.
 */
function forgetStates(element: LosslessNode): void {
  for (const [name] of attributeEntries(element)) {
    // The prefix before :uid varies, so only the ending is compared.
    if (name.endsWith(':uid') || /^(?:tableType|connectionId|queryTableFieldId|uniqueName)$/.test(name))
      removeAttribute(element, name);
  }
  // Removes the conditions but leaves the filter element itself, so the copy can still be
  // filtered. Only the children that remain are visited next.
  keepChildren(element, child => !/^(?:filterColumn|sortState|xmlColumnPr)$/.test(localName(child)));
  elements(element).forEach(forgetStates);
}
