// The commands of filters: buttons on and off, what a column is asked, filtering again, and showing all.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { booleanAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, renamedTree } from '#core/lossless/edit.ts';
import { first, isBlank } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, withoutPrefix } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertAllowed, assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type ColumnFilter, clearFilterColumns, writeFilterColumn } from '#xlsx/filters/column-filter.ts';
import { todaySerial } from '#xlsx/filters/filter-dates.ts';
import {
  currentPlace,
  type FilterPlace,
  filteredRows,
  sheetFilter,
  tableFilter,
} from '#xlsx/filters/filter-place.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import { type SheetRef, sheetRowHidden, type Table } from '#xlsx/model/sheet.ts';
import { nameFilterRange } from './follow-list.ts';
import { type FilterGround, filterRowTest } from './row-test.ts';

/** Puts buttons into the first row of the range, or takes the sheet's buttons away and shows all rows. */
export function toggleAutoFilter(editor: WorkbookEditor, ref: SheetRef, range: Range | undefined): void {
  assertUnprotected(editor.sheet(ref));
  editor.transact(range ? tr('AutoFilter On') : tr('AutoFilter Off'), () =>
    putSheetFilter(editor, ref, range && create('autoFilter', { ref: rangeText(range) })),
  );
}

/** Gives the sheet another filter of its own, or none, and hides what that leaves out. Call it within a step. */
export function putSheetFilter(editor: WorkbookEditor, ref: SheetRef, next: LosslessNode | undefined): void {
  const before = sheetFilter(editor.book, editor.sheet(ref));
  if (before?.active) showRows(editor, ref, filteredRows(before), () => true);
  editSheetMarkup(editor, ref, root => {
    const filter = next && renamedTree(next, name => sameNamespace(root, withoutPrefix(name)));
    putChild(root, 'autoFilter', filter);
    return true;
  });
  const now = sheetFilter(editor.book, editor.sheet(ref));
  if (now?.active) finished(reapplyingFilter(editor, ref, now));
  else markSheet(editor, ref);
}

/** The same for the header row of a table. */
export function toggleTableFilter(editor: WorkbookEditor, ref: SheetRef, table: Table): void {
  assertUnprotected(editor.sheet(ref));
  if (table.headerRows === 0) {
    throw new UserFacingError(
      tr('A table without a header row can’t be filtered. Show its header row first.'),
    );
  }
  const before = tableFilter(editor.book, table);
  editor.transact(before ? tr('AutoFilter Off') : tr('AutoFilter On'), () => {
    if (before?.active) showFilteredOut(editor, ref, before);
    const bottom = table.range.bottom - table.totalsRows;
    editPart(editor, table.part, root => {
      const made = create(sameNamespace(root, 'autoFilter'), {
        ref: rangeText({ ...table.range, bottom }),
      });
      putChild(root, 'autoFilter', before ? undefined : made);
      return true;
    });
    markTable(editor, ref, table, false);
  });
}

/** Without a filter, the column no longer leaves rows out. */
export function setColumnFilter(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  offset: number,
  next: ColumnFilter | undefined,
): void {
  editor.transact(tr('Filter'), () => finished(filteringColumn(editor, ref, place, offset, next)));
}

/** The same with pauses, within a step. */
export function* filteringColumn(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  offset: number,
  next: ColumnFilter | undefined,
): Paced<void> {
  const others = [...place.columns].filter(([at]) => at !== offset);
  const columns = new Map(next ? [...others, [offset, next] as const] : others);
  const passes = yield* passingRows(editor, ref, place, columns);
  change(
    editor,
    ref,
    place,
    tr('Filter'),
    filter => writeFilterColumn(filter, offset, next, local => sameNamespace(filter, local)),
    passes,
  );
}

/** Whether a row has what the column is asked, whatever other columns leave out. */
export function hasMatch(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  offset: number,
  asked: ColumnFilter,
): boolean {
  const rows = filteredRows(place);
  const passes = filterRowTest(groundOf(editor, ref), rows, new Map([[offset, asked]]));
  for (let row = rows.top; row <= rows.bottom; row++) if (passes(row)) return true;
  return false;
}

function groundOf(editor: WorkbookEditor, ref: SheetRef): FilterGround {
  const { book, options } = editor;
  const { locale, formulaLanguage } = options;
  const today = todaySerial(book.date1904);
  return {
    book,
    sheet: editor.sheet(ref),
    today,
    ...(locale && { locale }),
    ...(formulaLanguage && { formulaLanguage }),
  };
}

/** Shows all rows; the buttons stay. */
export function clearFilters(editor: WorkbookEditor, ref: SheetRef, place: FilterPlace): void {
  change(editor, ref, place, tr('Clear'), clearFilterColumns, () => true);
}

/** Filters the rows as they are now. Run it within a step. */
export function* reapplyingFilter(editor: WorkbookEditor, ref: SheetRef, place: FilterPlace): Paced<void> {
  const passes = yield* passingRows(editor, ref, place, place.columns);
  change(editor, ref, place, tr('Reapply'), () => {}, passes);
}

/** The same for rows that a command filled with others, also where the person may not filter. */
export function filterMoved(editor: WorkbookEditor, ref: SheetRef, place: FilterPlace): void {
  applyFilter(editor, ref, place, finished(passingRows(editor, ref, place, place.columns)));
}

/** Looks at each row once. */
function* passingRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  columns: FilterPlace['columns'],
): Paced<(row: number) => boolean> {
  const { top, bottom } = filteredRows(place);
  const passes = filterRowTest(groundOf(editor, ref), filteredRows(place), columns);
  const shown = new Uint8Array(Math.max(bottom - top + 1, 0));
  for (let at = 0; at < shown.length; at++) {
    if (at % pauseEvery === 0) yield at / shown.length;
    shown[at] = Number(passes(top + at));
  }
  return row => shown[row - top] === 1;
}

function change(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  label: string,
  edit: (filter: LosslessNode) => void,
  passes: (row: number) => boolean,
): void {
  assertAllowed(editor.sheet(ref), 'autoFilter');
  editor.transact(label, () => {
    const { table } = place;
    const editRoot = (root: LosslessNode) => {
      const filter = first(root, 'autoFilter');
      if (filter) edit(filter);
      return filter !== undefined;
    };
    if (table) editPart(editor, table.part, editRoot);
    else editSheetMarkup(editor, ref, editRoot);
    const now = currentPlace(editor, editor.sheet(ref), place);
    if (now) applyFilter(editor, ref, now, passes);
  });
}

function applyFilter(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: FilterPlace,
  passes: (row: number) => boolean,
): void {
  showRows(editor, ref, filteredRows(place), passes);
  if (place.table) markTable(editor, ref, place.table, place.active);
  else markSheet(editor, ref);
}

/**
 * Runs what may delete columns, and shows the rows that only conditions on these had left out. Call it within a step.
 */
export function refiltering(editor: WorkbookEditor, ref: SheetRef, run: () => void): void {
  const sheet = editor.sheet(ref);
  const own = sheetFilter(editor.book, sheet);
  const places = [
    ...(own ? [own] : []),
    ...sheet.tables.flatMap(each => tableFilter(editor.book, each) ?? []),
  ];
  run();
  for (const before of places) {
    if (!before.active) continue;
    const now = currentPlace(editor, editor.sheet(ref), before);
    if (now?.active && now.columns.size === before.columns.size) continue;
    if (now) applyFilter(editor, ref, now, finished(passingRows(editor, ref, now, now.columns)));
    else {
      showRows(editor, ref, filteredRows(before), () => true);
      if (!before.table) markSheet(editor, ref);
    }
  }
}

/** Rows that the filter let through and that are hidden all the same were hidden by hand: they stay so. */
function showFilteredOut(editor: WorkbookEditor, ref: SheetRef, place: FilterPlace): void {
  const rows = filteredRows(place);
  const sheet = editor.sheet(ref);
  const passes = filterRowTest(groundOf(editor, ref), rows, place.columns);
  showRows(editor, ref, rows, row => !(sheetRowHidden(sheet, row) && passes(row)));
}

/** Shows the rows that pass and hides the others. */
export function showRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  { top, bottom }: Range,
  passes: (row: number) => boolean,
): void {
  const sheet = editor.sheet(ref);
  const runs: LineRun<true | undefined>[] = [];
  for (let row = top; row <= bottom; row++) {
    const value = passes(row) ? undefined : true;
    const last = runs.at(-1);
    if (last && last.value === value) runs[runs.length - 1] = { ...last, to: row };
    else runs.push({ from: row, to: row, value });
  }
  const flat = [...sheet.rowHeights.runsIn(top, bottom)].filter(run => run.value === 0);
  const shownAgain = flat.map(run => ({ ...run, value: undefined }));
  editor.changeSheet(ref, {
    hiddenRows: sheet.hiddenRows.patch(runs),
    ...(flat.length > 0 && { rowHeights: sheet.rowHeights.patch(shownAgain) }),
  });
}

/** Notes whether rows are left out. Call it within a step. */
export function setFilterMode(editor: WorkbookEditor, ref: SheetRef, active: boolean): void {
  editSheetMarkup(editor, ref, root => {
    const properties = first(root, 'sheetPr');
    if ((booleanAttribute(properties, 'filterMode') ?? false) === active) return false;
    setAttribute(ensureChild(root, 'sheetPr'), 'filterMode', active ? 1 : undefined);
    if (properties && isBlank(properties)) removeChildren(root, 'sheetPr');
    return true;
  });
  editor.changeSheet(ref, { filtered: active });
}

/** What else the file says of a sheet's own filter: its range under a hidden name, and whether it leaves rows out. */
function markSheet(editor: WorkbookEditor, ref: SheetRef): void {
  const sheet = editor.sheet(ref);
  const filter = sheetFilter(editor.book, sheet);
  const active = filter?.active ?? false;
  setFilterMode(editor, ref, active);
  nameFilterRange(editor, ref, filter?.range);
}

function markTable(editor: WorkbookEditor, ref: SheetRef, { part }: Table, filtered: boolean): void {
  const tables = editor.sheet(ref).tables.map(each => (each.part === part ? { ...each, filtered } : each));
  editor.changeSheet(ref, { tables });
}
