// What people do with PivotTables, as the worker carries it out.

import type { Paced } from '#core/bytes/paced.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { selectedCell } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { fittingColumns } from '#xlsx/edit/lines/sizes.ts';
import { lastingReports } from '#xlsx/edit/pivots/cache/refresh.ts';
import { hideFieldList } from '#xlsx/edit/pivots/field-list.ts';
import { fieldNamed, type ListedItem, listedItems } from '#xlsx/edit/pivots/fields/change-items.ts';
import { groupedField, spanOfField } from '#xlsx/edit/pivots/fields/group-field.ts';
import { shownFieldFormula } from '#xlsx/edit/pivots/fields/written-formula.ts';
import { type StoredOptions, storedOptions } from '#xlsx/edit/pivots/report/stored-options.ts';
import { CoveredCellsError } from '#xlsx/edit/pivots/report/write-report.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runningRecord, traitsOf } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { position, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { allReports, cacheOf, definitionOf, type ReportPlace, reportAt } from '#xlsx/pivots/reports.ts';
import { typedRange } from '#xlsx/read/referenced-range.ts';
import { selectedPivotItems } from './selected-items.ts';
import { stayInReport } from './stay-in-report.ts';

/** Where a report says so, its columns become as wide as what it shows in them: that belongs to the step. */
function run(session: SheetSession, record: SheetEditRecord): Done {
  // All of this is read before the change starts, since afterwards the report may lie elsewhere or
  // the sheet may differ.
  const { editor, sheet, selection } = session;
  const { ranges, active } = selection;
  const before = reportAt(session.book, sheet, active.row, active.column);
  const place = { sheet, ranges, active, shown: shownRanges(sheet, ranges) };
  const { book: then } = session;
  // Reports are recognised by their part, so whatever is not in this set after the record has run
  // was made by it.
  const known = new Set(allReports(then).map(({ part }) => part));
  const change = function* (): Paced<void> {
    yield* runningRecord(editor, record, place);
    const { book } = editor;
    // Details land in a table on a sheet of their own, which is in front once the record has run.
    // No report changed, so just that table's columns are fitted.
    if (record.op === 'detail_pivot') {
      const made = book.sheets.find(({ id }) => id === book.activeSheet)!;
      yield* fitting(session, made, made.tables[0]!.range);
      return;
    }
    // A moved report is no longer below the active cell, so it is found again by its part. For
    // other records the active cell is looked up in the book as it is now.
    const here =
      record.op === 'move_pivot'
        ? allReports(book).find(({ part }) => part === before?.part)
        : reportAt(book, editor.sheet(sheet), active.row, active.column);
    const isAll = record.op === 'refresh_pivot' && record.all === true;
    // Catches a report created away from the active cell. The one in `here` is left out, or it
    // would be fitted twice.
    const made = allReports(book).filter(({ part }) => !known.has(part) && part !== here?.part);
    const changed = isAll ? allReports(book) : [...(here ? [here] : []), ...made];
    for (const report of changed) yield* fittingReport(session, report);
  };
  // `then` is the workbook from before the step, which gives `stayInReport` the old layout to go
  // by. The last argument singles out opening and closing of items.
  return longChange(session, traitsOf(record), change, () =>
    stayInReport(session, then, record.op === 'expand_pivot'),
  );
}

/** Call it within a step, with the sheet as it is then. */
export function* fittingReport(
  session: SheetSession,
  { sheet, part }: Pick<ReportPlace, 'sheet' | 'part'>,
): Paced<void> {
  // Read from the editor's book, since within a step the definition may have just changed.
  const { range, rows, columns, values } = definitionOf(session.editor.book, part);
  const isEmpty = rows.length + columns.length + values.length === 0;
  // On a protected sheet the widths change just where formatting columns is allowed.
  const mayFit = !sheet.protection || sheet.protection.allow.formatColumns;
  if (!isEmpty && mayFit && storedOptions(session.editor.book, part).autofitColumns)
    yield* fitting(session, sheet, range);
}

function* fitting({ editor, options }: SheetSession, sheet: Sheet, { left, right }: Range): Paced<void> {
  const columns = [{ from: left, to: Math.min(right, left + mostFitted) }];
  yield* fittingColumns(editor, sheet, columns, options.measure, options.locale);
}

/**
 * A distance and not a count: a report from column 5 to 200 is fitted from 5 to 45, which is 41
 * columns. It keeps a very wide report from having every column measured.
 */
const mostFitted = 40;

/** A report may need room: whoever changed it is asked before other cells are covered. */
export async function editPivot(session: SheetSession, record: SheetEditRecord): Promise<void> {
  try {
    // The `await` is needed here: without it a rejected promise would pass the `catch` below.
    await run(session, record);
  } catch (error) {
    if (!(error instanceof CoveredCellsError)) throw error;
    // Repeats the same record with leave to cover cells, and runs when the question is agreed to.
    const go = () => run(session, { ...record, cover: true } as SheetEditRecord);
    // The promise then resolves although the edit has not been made, so a caller cannot take its
    // end for success; `movePivot` looks for itself where the report is.
    session.question = { kind: 'replace', go };
    session.options.changed();
  }
}

/**
 * `place` is a cell such as "Sheet1!B3"; nothing for a new sheet before the one in front. False where it would cover what
 * cells hold, unless `cover` says that it may.
 */
async function insertPivot(
  session: SheetSession,
  source: string,
  place?: string,
  cover = false,
): Promise<boolean> {
  // Kept from the start, because a source without a sheet name means this sheet, and a new sheet
  // goes in front of it.
  const home = session.sheet;
  const named = typedRange(session.book, home, source);
  // Written out with its sheet, since the record may run for another one: "A1:B3" typed on One
  // becomes "One!A1:B3". What is not resolved to a range is passed on as typed.
  const from = named ? `${sheetPrefixText(named.sheet.name)}!${rangeText(named.range)}` : source;
  const { editor } = session;
  const create = (sheet: string, at: string) =>
    run(session, { op: 'create_pivot', sheet, at, source: from, cover });
  if (place === undefined) {
    // Taken back together, since the sheet was made for the report alone.
    editor.transact(tr('Insert PivotTable'), () => {
      // No name is given, so the one that the sheet received is read back from it for the record.
      const made = insertSheet(editor, undefined, home.tab);
      void create(made.name, 'A3');
    });
    // Row 3 and column 1, the A3 at which the report was just put.
    session.selectCell(3, 1);
    return true;
  }
  // The last mark separates sheet and cell, as a quoted sheet name can hold one itself.
  const mark = place.lastIndexOf('!');
  // Takes off the outer quotes, then halves the doubled ones: "'It''s'!$B$3" names the sheet It's.
  // Without a mark the cell is on the present sheet, and `slice(mark + 1)` below starts at 0 and
  // yields the whole text.
  const name = mark < 0 ? home.name : place.slice(0, mark).replace(/^'|'$/g, '').replaceAll("''", "'");
  try {
    await create(name, place.slice(mark + 1).replaceAll('$', ''));
  } catch (error) {
    // Unlike `editPivot`, this sets no question: the caller learns of it by false and can call
    // again with `cover`.
    if (error instanceof CoveredCellsError) return false;
    throw error;
  }
  const target = sheetNamed(session.book, name);
  // The sheet has to be shown before the selection is made, because the merged cells are then read
  // from the sheet in view.
  if (target) session.showSheet(target.id);
  const { row, column } = position(place.slice(mark + 1));
  session.select(selectedCell({ row, column }, session.look().cells.merges));
  return true;
}

/**
 * The field's items as the report below the active cell lists them, or none where the cell lies in
 * no report.
 */
function pivotItems({ editor, book, sheet, selection }: SheetSession, field: string): readonly ListedItem[] {
  const found = reportAt(book, sheet, selection.active.row, selection.active.column);
  return found ? listedItems(editor, found.part, fieldNamed(editor, found.part, field)) : [];
}

/**
 * Formulas are in the form shown to people, according to the editor's options, not as they are
 * stored.
 */
export interface PivotCalculations {
  readonly fields: readonly { readonly name: string; readonly formula: string }[];
  /** In the order in which they are calculated. */
  readonly items: readonly { readonly field: string; readonly name: string; readonly formula: string }[];
}

/** What is calculated from the fields and items of the PivotTable below the active cell. */
function pivotCalculations({ book, sheet, selection, editor }: SheetSession): PivotCalculations {
  const found = reportAt(book, sheet, selection.active.row, selection.active.column);
  // Calculations are kept in the cache, so a report without one has nothing to list.
  if (!found?.cache) return { fields: [], items: [] };
  const { fields, calculatedItems } = cacheOf(book, found.cache);
  // A field without a formula comes from the source and is skipped. Calculated items point to
  // their field and item by index, which is turned into names here; an item that is not found gets
  // an empty name.
  return {
    fields: fields.flatMap(({ name, formula }) =>
      formula === undefined ? [] : [{ name, formula: shownFieldFormula(formula, editor.options) }],
    ),
    items: calculatedItems.map(({ field, item, formula }) => ({
      field: fields[field]!.name,
      name: String(fields[field]!.items[item]?.value ?? ''),
      formula: shownFieldFormula(formula, editor.options),
    })),
  };
}

/**
 * Undefined outside a report, which keeps the options dialog from opening.
 */
function pivotOptions({ book, sheet, selection }: SheetSession): StoredOptions | undefined {
  const found = reportAt(book, sheet, selection.active.row, selection.active.column);
  return found && storedOptions(book, found.part);
}

/** To another cell, or to a new sheet, which then is in front. */
async function movePivot(session: SheetSession, to?: string): Promise<void> {
  const { book, sheet, selection } = session;
  // The active cell must lie in a report here. Its part is noted before the edit, as the selection
  // does not lead to the report once it has moved.
  const { part } = reportAt(book, sheet, selection.active.row, selection.active.column)!;
  // Leaving `to` out of the record, instead of setting it undefined, is what asks for a new sheet.
  await editPivot(session, { op: 'move_pivot', ...(to !== undefined && { to }) });
  const moved = allReports(session.book).find(each => each.part === part);
  // Nothing more to do for a given cell. The comparison of sheets also covers an edit held back by
  // the question about covered cells: the report is still where it was, and the view stays.
  if (to !== undefined || !moved || moved.sheet.id === sheet.id) return;
  session.showSheet(moved.sheet.id);
  const { top, left } = definitionOf(session.book, part).range;
  session.selectCell(top, left);
}

/**
 * What the grouping dialog starts from; `isDate` decides which of its two forms is shown.
 */
export interface FieldSpan {
  readonly isDate: boolean;
  /** As a person types them. */
  readonly start: string;
  readonly end: string;
  /** The groups that the field has by now. */
  readonly levels: readonly string[];
  /**
   * That of the first group found, and undefined for a field that has no groups.
   */
  readonly interval: number | undefined;
}

/** What the groups of a field reach over unless somebody says else. */
function pivotSpan({ editor, book, sheet, selection, options }: SheetSession, field: string) {
  const found = reportAt(book, sheet, selection.active.row, selection.active.column);
  if (!found?.cache) return undefined;
  const { fields } = cacheOf(book, found.cache);
  // Groups are fields of the cache too, so the name may be that of a group. This leads back to the
  // field underneath, whose own values give the span.
  const at = groupedField(fields, fieldNamed(editor, found.part, field));
  const span = spanOfField(fields[at]!);
  if (!span) return undefined;
  // One date among the items is enough to treat the field as dates.
  const isDate = fields[at]!.items.some(({ kind }) => kind === 'd');
  const { locale = 'en-US' } = options;
  const look = { locale, date1904: book.date1904 };
  // Dates are written in the region's own order, so that the person can edit them as usual.
  // `date1904` has to go along, since the same number is another day in each of the two date
  // systems.
  const code = isDate ? regionalDate(locale).date : 'General';
  const text = (value: number) => formatNumberValueWithFill(value, code, look);
  // Collects the groups of every field that leads back to the same one. A date grouped by months
  // and years has a field for each, and `levels` then holds both.
  const ranges = fields.flatMap((each, place) =>
    groupedField(fields, place) === at ? (each.group?.range ?? []) : [],
  );
  const shown: FieldSpan = {
    isDate,
    start: text(span.start),
    end: text(span.end),
    levels: ranges.map(({ by }) => by),
    interval: ranges[0]?.interval,
  };
  return shown;
}

/** Which reports a refresh of all leaves as they are, a line for each reason. */
function pivotsLeftOut({ book }: SheetSession): readonly string[] {
  // A Map keeps the order in which the reasons first came up, and so the order of the lines.
  const names = new Map<string, string[]>();
  for (const { part, reason } of lastingReports(book)) {
    const { name } = definitionOf(book, part);
    // Names with the same reason gather in one list: Sales and Costs left out for one reason give
    // a single line with "Sales, Costs".
    names.set(reason, [...(names.get(reason) ?? []), name]);
  }
  return [...names].map(([reason, all]) =>
    tr('Not refreshed: {names} ({reason}).', { names: all.join(', '), reason }),
  );
}

/**
 * The dialogs call these by key through `client.run` without a session, which the functions here
 * take as their first parameter. Renaming a key therefore breaks its callers.
 */
export const pivotActions = {
  movePivot,
  pivotSpan,
  pivotsLeftOut,
  selectedPivotItems,
  pivotCalculations,
  pivotOptions,
  editPivot,
  insertPivot,
  pivotItems,
  hasPivots: ({ book }: SheetSession): boolean => allReports(book).length > 0,
  // Goes through `session.change` under a title of its own, like other edits, instead of setting
  // the flag directly.
  hidePivotFields: (session: SheetSession, hidden: boolean) =>
    session.change(tr('Field List'), () => hideFieldList(session.editor, hidden)),
};
