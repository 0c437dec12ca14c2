// Writes a table at another range: columns that come are named by their headers, and those that are left out go.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { removeTableColumns } from '#xlsx/formula/rewrite/table-columns.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { aboveTotals, type Sheet, type SheetRef, type Table } from '#xlsx/model/sheet.ts';
import { freeColumnName, headerText } from './column-names.ts';

/** The table as it is now; fails when it is gone. */
export function tableNow(step: WorkbookStep, ref: SheetRef, part: string): Table {
  const found = step.sheet(ref).tables.find(each => each.part === part);
  if (!found) throw new Error(`The sheet has no table ${part}`);
  return found;
}

/** Takes note of changes that the table's part has already. */
export function changeTable(
  step: WorkbookStep,
  ref: SheetRef,
  part: string,
  changes: Partial<Omit<Table, 'part'>>,
): void {
  // Tables of other parts are passed on as they are. The part itself can't be among the changes,
  // since tables are found by it.
  const tables = step.sheet(ref).tables.map(each => (each.part === part ? { ...each, ...changes } : each));
  step.changeSheet(ref, { tables });
}

/** Call it within a step. Formulas that name a column which is left out show #REF!. */
export function writeTableRange(step: WorkbookStep, ref: SheetRef, table: Table, range: Range): void {
  // Worked out before anything is written, so that the markup and the model get the same names.
  const columns = columnsWithin(step, step.sheet(ref), table, range);
  // Positive when the left edge goes right, negative when columns come on the left. From B2:D9 to
  // C2:E9 it is 1.
  const moved = range.left - table.range.left;
  editPart(step, table.part, root => {
    setAttribute(root, 'ref', rangeText(range));
    const filter = first(root, 'autoFilter');
    // The filter covers headers and data only, so the total row is taken off the new range.
    if (filter) setAttribute(filter, 'ref', rangeText(aboveTotals({ ...table, range })));
    if (filter) moveFilterColumns(filter, moved, columns.length);
    const list = first(root, 'tableColumns');
    if (list) writeColumns(root, list, columns, moved);
    return true;
  });
  changeTable(step, ref, table.part, { range, columns });
  // Compared with the names from before the change, which the table passed in still has.
  const lost = table.columns.filter(name => !columns.includes(name));
  if (lost.length > 0) loseColumns(step, table.name, lost);
}

/**
 * Goes through the new range column by column. From B:D to C:E, the names of C and D stay and E is
 * named by its header, or from an empty text when the table has no header row.
 */
function columnsWithin(
  step: WorkbookStep,
  sheet: Sheet,
  { range: before, columns, headerRows }: Table,
  range: Range,
) {
  const kept = columns.filter((_, at) => before.left + at >= range.left && before.left + at <= range.right);
  // In lower case, since names that differ only in case count as the same.
  const taken = new Set(kept.map(name => name.toLowerCase()));
  return Array.from({ length: range.right - range.left + 1 }, (_, at) => {
    const column = range.left + at;
    const old = columns[column - before.left];
    if (old !== undefined) return old;
    return freeColumnName(headerRows > 0 ? headerText(step, sheet.cells.at(range.top, column)) : '', taken);
  });
}

/**
 * A colId counts from the filter's left edge, and a missing one is read as 0. With moved = 1,
 * colId 2 becomes 1, while 0 would become -1 and its condition is dropped. What is lost must be
 * settled before the ids are rewritten, as placeOf reads them.
 */
function moveFilterColumns(filter: LosslessNode, moved: number, count: number): void {
  const placeOf = (column: LosslessNode) => Number(attribute(column, 'colId') ?? 0) - moved;
  const columns = elements(filter, 'filterColumn');
  const lost = new Set(columns.filter(each => placeOf(each) < 0 || placeOf(each) >= count));
  keepChildren(filter, each => !lost.has(each));
  if (moved !== 0) for (const each of columns) setAttribute(each, 'colId', placeOf(each));
}

function writeColumns(
  root: LosslessNode,
  list: LosslessNode,
  columns: readonly string[],
  moved: number,
): void {
  const stored = elements(list);
  // New columns get ids above the highest one in use: after 1, 2 and 4 comes 5.
  let id = Math.max(0, ...stored.map(each => Number(attribute(each, 'id') ?? 0)));
  // Kept columns go on with their own nodes and all that these hold. When moved is -1, the first
  // index is -1, finds nothing and leads to a new node.
  const written = columns.map(
    (name, at) =>
      stored[at + moved] ?? create(sameNamespace(root, 'tableColumn'), { id: ++id, name: escapedText(name) }),
  );
  list.children = written;
  setAttribute(list, 'count', columns.length);
}

function loseColumns(step: WorkbookStep, table: string, lost: readonly string[]): void {
  // Formulas may write the table's name in another case. For other tables the list is empty, so
  // that their columns stay.
  const follow = (formula: string) =>
    removeTableColumns(formula, name => (name.toLowerCase() === table.toLowerCase() ? lost : []));
  rewriteFormulas(step, follow);
  rewriteStoredFormulas(step, table, follow);
}
