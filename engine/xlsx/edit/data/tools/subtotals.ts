// Rows that sum up each group of a sorted list, and taking them away again.
import type { Paced } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { cellOrBlank, restyled, setInput } from '#xlsx/edit/cells/enter.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { columnName, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';

/** The numbers by which SUBTOTAL knows its functions. */
const subtotalFunctions: Readonly<Record<SummaryKind, number>> = {
  sum: 9,
  count: 3,
  average: 1,
  max: 4,
  min: 5,
  product: 6,
  countNums: 2,
  stdDev: 7,
  stdDevp: 8,
  var: 10,
  varp: 11,
};

export interface SubtotalOptions {
  /** A group ends where the value of this column changes. */
  readonly by: number;
  readonly kind: SummaryKind;
  readonly columns: readonly number[];
  readonly replaces: boolean;
  /** Each group begins a page. */
  readonly breaksPages: boolean;
  /** Results stand below their group, else above it. */
  readonly below: boolean;
}

const totalNames: Readonly<Record<SummaryKind, (name: string) => string>> = {
  sum: name => tr('{name} Total', { name }),
  count: name => tr('{name} Count', { name }),
  average: name => tr('{name} Average', { name }),
  max: name => tr('{name} Max', { name }),
  min: name => tr('{name} Min', { name }),
  product: name => tr('{name} Product', { name }),
  countNums: name => tr('{name} Count', { name }),
  stdDev: name => tr('{name} StdDev', { name }),
  stdDevp: name => tr('{name} StdDevp', { name }),
  var: name => tr('{name} Var', { name }),
  varp: name => tr('{name} Varp', { name }),
};

/** What is selected begins with its headers. Gives it with the new rows; run it within a step. */
export function* addingSubtotals(
  editor: WorkbookEditor,
  ref: SheetRef,
  selected: Range,
  options: SubtotalOptions,
): Paced<Range> {
  const list = usedRows(editor.sheet(ref), selected);
  const { by, kind, columns, replaces, breaksPages, below } = options;
  assertUnprotected(editor.sheet(ref));
  if (editor.sheet(ref).tables.some(({ range }) => rangesMeet(range, list))) {
    throw new UserFacingError(tr('Tables can’t have subtotals. Convert the table to a range first.'));
  }
  const whole = replaces ? removeSubtotals(editor, ref, list) : list;
  const groups = groupsOf(editor, editor.sheet(ref), whole, by);
  if (groups.length === 0) return whole;
  const put = (row: number, name: string, from: number, to: number) => {
    const label = cellOrBlank(editor, ref, row, by);
    const bold = { font: { bold: true } };
    editor.putCell(ref, restyled(editor, { ...label, value: totalNames[kind](name), valueType: 's' }, bold));
    for (const column of columns) {
      const letters = columnName(column);
      const formula = `=SUBTOTAL(${subtotalFunctions[kind]},${letters}${from}:${letters}${to})`;
      if (column !== by) setInput(editor, ref, row, column, formula);
    }
  };
  // From the last one up, so that the rows of those before stay where they are.
  for (const [at, { name, from, to }] of groups.toReversed().entries()) {
    yield at / groups.length;
    insertLines(editor, ref, 'row', below ? to + 1 : from, 1);
    if (below) put(to + 1, name, from, to);
    else put(from, name, from + 1, to + 1);
  }
  const rows = whole.bottom - whole.top + groups.length;
  const [first, last] = [whole.top + 1, whole.top + rows];
  const total = below ? last + 1 : first;
  insertLines(editor, ref, 'row', total, 1);
  put(total, tr('Grand'), below ? first : first + 1, below ? last : last + 1);
  const placed = groups.map(({ from, to }, at) => ({ from: from + at, to: to + at }));
  outline(editor, ref, placed, { first: below ? first : first + 1, rows, below });
  if (breaksPages)
    breakPages(
      editor,
      ref,
      placed.slice(0, -1).map(({ to }) => (below ? to + 1 : to + 2)),
    );
  return { ...whole, bottom: last + 1 };
}

interface Group {
  readonly name: string;
  readonly from: number;
  readonly to: number;
}

function groupsOf(
  { book, options }: WorkbookEditor,
  { cells }: Sheet,
  list: Range,
  by: number,
): readonly Group[] {
  const look = { date1904: book.date1904, locale: options.locale };
  const groups: Group[] = [];
  for (let row = list.top + 1; row <= list.bottom; row++) {
    const cell = cells.at(row, by);
    if (isSubtotalRow(cells, row, list)) continue;
    const name = cell ? formatCell(cell, look) : '';
    const last = groups.at(-1);
    if (last && last.name.toLowerCase() === name.toLowerCase())
      groups[groups.length - 1] = { ...last, to: row };
    else groups.push({ name, from: row, to: row });
  }
  return groups;
}

/** Details lie one level below their result, and results one below the last one. */
function outline(
  editor: WorkbookEditor,
  ref: SheetRef,
  groups: readonly { readonly from: number; readonly to: number }[],
  { first, rows, below }: { readonly first: number; readonly rows: number; readonly below: boolean },
): void {
  const sheet = editor.sheet(ref);
  const shift = below ? 0 : 2;
  editor.changeSheet(ref, {
    rowOutline: sheet.rowOutline
      .patch([{ from: first, to: first + rows - 1, value: 1 }])
      .patch(groups.map(({ from, to }) => ({ from: from + shift, to: to + shift, value: 2 }))),
    outlineSettings: { ...sheet.outlineSettings, summaryBelow: below },
  });
}

function breakPages(editor: WorkbookEditor, ref: SheetRef, after: readonly number[]): void {
  const { rowBreaks } = readPageSetup(editor.book, editor.sheet(ref));
  updatePageSetup(editor, ref, {
    rowBreaks: [...new Set([...rowBreaks, ...after])].sort((one, other) => one - other),
  });
}

/** Whether a result of SUBTOTAL stands in the row. */
function isSubtotalRow(cells: Sheet['cells'], row: number, { left, right }: Range): boolean {
  let found = false;
  cells.forEachIn({ top: row, bottom: row, left, right }, ({ formula }) => {
    found ||= formula !== undefined && /^SUBTOTAL\(/i.test(formula);
  });
  return found;
}

/** Takes the rows with subtotals away, with their page breaks and groups. Gives the list without them. */
export function removeSubtotals(editor: WorkbookEditor, ref: SheetRef, list: Range): Range {
  return editor.transact(tr('Remove Subtotals'), () => {
    const sheet = editor.sheet(ref);
    const rows: number[] = [];
    for (let row = list.top + 1; row <= list.bottom; row++) {
      if (isSubtotalRow(sheet.cells, row, list)) rows.push(row);
    }
    if (rows.length === 0) return list;
    dropBreaks(editor, ref, list, rows);
    const spans = rows.map(row => ({ from: row, to: row }));
    deleteLines(editor, ref, 'row', spans);
    const next = { ...list, bottom: list.bottom - rows.length };
    const after = editor.sheet(ref);
    const span = { from: list.top, to: next.bottom + 1, value: undefined };
    if (after.rowOutline.size > 0) {
      editor.changeSheet(ref, {
        rowOutline: after.rowOutline.patch([span]),
        hiddenRows: after.hiddenRows.patch([span]),
        collapsedRows: after.collapsedRows.patch([span]),
      });
    }
    return next;
  });
}

/** The break that was set for a result stands behind it, or before its group. */
function dropBreaks(editor: WorkbookEditor, ref: SheetRef, list: Range, rows: readonly number[]): void {
  const sheet = editor.sheet(ref);
  const { rowBreaks } = readPageSetup(editor.book, sheet);
  const { summaryBelow } = sheet.outlineSettings;
  const own = new Set(rows.map(row => (summaryBelow ? row : row - 1)).filter(row => row > list.top));
  const kept = rowBreaks.filter(row => !own.has(row));
  if (kept.length < rowBreaks.length) updatePageSetup(editor, ref, { rowBreaks: kept });
}
