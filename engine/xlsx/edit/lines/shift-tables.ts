// Tables follow inserted and deleted lines: columns that are inserted into one get names, deleted ones go.

import { changeParts, editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { moveColumnFormulas } from '#xlsx/edit/tables/column-formula.ts';
import { newColumn } from '#xlsx/edit/tables/column-names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { bodyOf, type Sheet, type Table } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
  setChildren,
  settleList,
} from '#xlsx/raw-xml/element.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { shiftFilterColumns, shiftPlaces } from './shift-places.ts';

export interface ShiftedTables {
  readonly tables: readonly Table[];
  /** The columns that went, by the name of their table. */
  readonly gone: ReadonlyMap<string, readonly string[]>;
}

/** Writes the sheet's tables at their new places. */
export function shiftTables(editor: WorkbookEditor, sheet: Sheet, shift: Shift): ShiftedTables {
  const gone = new Map<string, readonly string[]>();
  const tables = sheet.tables.flatMap(table => {
    const range = shiftRange(table.range, shift);
    if (range === table.range) return [table];
    if (!range) {
      removeTable(editor, sheet, table);
      gone.set(table.name, table.columns);
      return [];
    }
    const columns = shift.axis === 'column' ? shiftedColumns(table, range, shift) : table.columns;
    const lost = table.columns.filter(name => !columns.includes(name));
    if (lost.length > 0) gone.set(table.name, lost);
    const next = { ...table, range, columns };
    editPart(editor, table.part, root => {
      writeTable(root, table, next, shift);
      return true;
    });
    return [next];
  });
  return { tables, gone };
}

function shiftedColumns(table: Table, range: Range, shift: Shift): readonly string[] {
  const { at, count } = shift;
  const { left } = table.range;
  if (range.right - range.left + 1 === table.columns.length) return table.columns;
  if (count < 0)
    return table.columns.filter((_, index) => shiftSpan(left + index, left + index, shift) !== undefined);
  const taken = new Set(table.columns.map(name => name.toLowerCase()));
  const added: string[] = [];
  for (let number = 1; added.length < count; number++) {
    const name = newColumn() + number;
    if (!taken.has(name.toLowerCase())) added.push(name);
  }
  return table.columns.toSpliced(at - left, 0, ...added);
}

/** How many of a table's first rows go, when not all of them do. */
function deletedFirstRows(table: Table, shift: Shift): number {
  if (shift.axis !== 'row' || shift.count > 0) return 0;
  const { top, bottom, left, right } = bodyOf(table);
  let row = top;
  while (row <= bottom && !shiftRange({ top: row, bottom: row, left, right }, shift)) row++;
  return row > bottom ? 0 : row - top;
}

/** Formulas inside the table are rewritten with all others. */
function writeTable(
  root: RawElement,
  before: Table,
  { range, columns, totalsRows }: Table,
  shift: Shift,
): void {
  const first = deletedFirstRows(before, shift);
  if (first > 0) moveColumnFormulas(root, first);
  root.attrs.set('ref', rangeText(range));
  const filter = rawChild(root, 'autoFilter');
  if (filter) {
    shiftFilterColumns(filter, rangeText(before.range), shift);
    filter.attrs.set('ref', rangeText({ ...range, bottom: range.bottom - totalsRows }));
    shiftPlaces(filter, shift);
  }
  const sort = rawChild(root, 'sortState');
  if (sort) shiftPlaces({ ...root, attrs: new Map(), children: [sort] }, shift);
  const list = rawChild(root, 'tableColumns');
  if (!list || columns === before.columns) return;
  const stored = elementChildren(list);
  const byName = new Map(stored.map(each => [decodeXstring(each.attrs.get('name') ?? ''), each]));
  let largest = Math.max(0, ...stored.map(each => Number(each.attrs.get('id') ?? 0)));
  const written = columns.map(
    name => byName.get(name) ?? rawElement(sameNamespace(root, 'tableColumn'), { id: ++largest, name }),
  );
  setChildren(list, written);
  list.attrs.set('count', String(written.length));
}

/** Takes a table away; its cells stay as they are. */
export function removeTable(editor: WorkbookEditor, sheet: Sheet, { part }: Table): void {
  const links = editor.book.package.relationships(sheet.part);
  const link = links.find(each => !each.external && each.target.toLowerCase() === part.toLowerCase());
  editSheetMarkup(editor, sheet, root => {
    const list = rawChild(root, 'tableParts');
    const entries = elementChildren(list);
    const kept = entries.filter(each => ![...each.attrs.values()].includes(link?.id ?? ''));
    if (!list || kept.length === entries.length) return false;
    setChildren(list, kept);
    settleList(root, 'tableParts');
    return true;
  });
  changeParts(editor, parts => {
    parts.remove(part);
  });
}
