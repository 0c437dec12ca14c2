// The edits of lists: sorting, filtering, replacing, rows that are there twice, and formats with conditions.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  must,
  nullOr,
  numberRange,
  oneOf,
  optional,
  optionalBoolean,
  requireBoolean,
  requireObject,
  requireString,
  strictly,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { listAround, listWithin } from '#xlsx/edit/data/list-range.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { DateGroup } from '#xlsx/filters/column-filter.ts';
import { type FilterPlace, filterAt } from '#xlsx/filters/filter-place.ts';
import { columnName, columnNumber, commonRange, isSingleCell, type Range } from '#xlsx/model/address.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { filteringColumn, hasMatch, toggleAutoFilter, toggleTableFilter } from './filters/filter-commands.ts';
import { resizeFilter } from './filters/follow-list.ts';
import { findCells } from './find/find-cells.ts';
import { replacing } from './find/replace-cells.ts';
import { TextPattern } from './find/text-pattern.ts';
import { isToldDate } from './named-items.ts';
import type { NewRule } from './rules/new-rule.ts';
import { byKind, color as cellColor, iconSets, newRule } from './rules/rule-checks.ts';
import { addRule, clearRules } from './rules/rule-commands.ts';
import type { SortLevel } from './sorting/sort-keys.ts';
import { sortingRows } from './sorting/sort-rows.ts';
import { insertCheckboxes } from './tools/checkboxes.ts';
import { removeDuplicates } from './tools/remove-duplicates.ts';

/**
 * Lets through both columns and rows, since sorting by columns names rows: up to seven digits, or
 * letters that `columnNumber` can read.
 */
const line = must(
  value => /^\d{1,7}$/.test(String(value)) || columnNumber(String(value)) > 0,
  'must be a column such as B',
);

/** A column by its letters, or a row by its number. */
const lineNumber = (text: string): number => Number(text) || columnNumber(text);

/** What decides in which order lines stand; the first one counts most. */
export interface SortedBy extends Omit<SortLevel, 'line' | 'descending'> {
  /**
   * Still the text that was given, such as “B” or “3”; `sort_rows` turns it into a number before
   * it sorts.
   */
  readonly line: string;
  readonly descending?: boolean;
}

/** All times of a day that is written as 2026-03-31, or the one second that is named. */
function dayGroup(text: string): DateGroup {
  // “2026-03-31” gives three numbers, so `hour` is missing and the group is the day; “2026-03-31
  // 08:30:00” gives six and the group is that second. The caller has tested the form with
  // `isToldDate`, so no part is NaN.
  const [year = 0, month = 0, day = 0, hour, minute = 0, second = 0] = text.split(/[- :]/).map(Number);
  return hour === undefined
    ? { grouping: 'day', year, month, day }
    : { grouping: 'second', year, month, day, hour, minute, second };
}

/** The filter on the cells; a list without one gets buttons first. */
function filterOn(editor: WorkbookEditor, { sheet, ranges, active }: EditPlace): FilterPlace {
  // Asks the editor for the sheet at each call, because `sheet` of the place still shows the state
  // before a filter was resized or added. That is why the filter is looked up again before it is
  // returned.
  const found = () => filterAt(editor.book, editor.sheet(sheet), active.row, active.column);
  const there = found();
  // Only a filter on plain cells grows with its list; the filter of a table keeps the range it
  // has.
  if (there && !there.table) resizeFilter(editor, sheet, grownToList(sheet, there.range, ranges[0]!));
  if (there) return found()!;
  // Within a table the buttons belong to the table; elsewhere they go on the list that the
  // selected cells stand for.
  const table = tableAt(sheet, active.row, active.column);
  if (table) toggleTableFilter(editor, sheet, table);
  else toggleAutoFilter(editor, sheet, listWithin(sheet, ranges[0]!, active));
  return found()!;
}

/** With the named rows and columns that other programs have written below and beside its list. */
function grownToList(sheet: Sheet, range: Range, named: Range): Range {
  // The list is sought from the top left cell of the filter. A single named cell takes all of it,
  // a larger range only the part they share. With a filter on A1:C10, a list A1:D15 and the named
  // range A1:D12, the result is A1:D12. The result never becomes smaller than the filter was, even
  // if the two share nothing.
  const list = listAround(sheet, { row: range.top, column: range.left });
  const { right, bottom } = isSingleCell(named) ? list : (commonRange(list, named) ?? range);
  return { ...range, right: Math.max(range.right, right), bottom: Math.max(range.bottom, bottom) };
}

/** Whoever sorts or compares by a line beside the list would tear its rows apart, or lose them. */
function assertWithin({ left, right, top, bottom }: Range, lines: readonly number[], areRows = false): void {
  const [first, last] = areRows ? [top, bottom] : [left, right];
  const outside = lines.find(each => each < first || each > last);
  if (outside === undefined) return;
  throw new UserFacingError(
    areRows
      ? tr('Row {row} isn’t in the list.', { row: String(outside) })
      : tr('Column {column} isn’t in the list.', { column: columnName(outside) }),
  );
}

/**
 * The index of an icon counts from 0, so 4 means the fifth.
 */
const look = strictly(
  byKind({
    fill: { color: optional(cellColor) },
    font: { color: cellColor },
    icon: { set: oneOf(...iconSets), index: optional(numberRange(0, 4)) },
  }),
);

/**
 * Numbers of the columns in the sheet, both edges included: B to D gives 2, 3 and 4.
 */
const columnsOf = ({ left, right }: Range) => Array.from({ length: right - left + 1 }, (_, at) => left + at);

export const listKinds = {
  sort_rows: kind<{
    readonly by: readonly SortedBy[];
    readonly hasHeader?: boolean;
    readonly caseSensitive?: boolean;
    /** The columns change their places, and the levels name rows. */
    readonly columns?: boolean;
  }>({
    fields: {
      by: all(
        listOf(
          record({
            line,
            descending: optionalBoolean,
            list: optional(listOf(requireString)),
            look: optional(all(requireObject, look)),
          }),
        ),
        must(value => Array.isArray(value) && value.length > 0, 'must name a column'),
      ),
      hasHeader: optionalBoolean,
      caseSensitive: optionalBoolean,
      columns: optionalBoolean,
    },
    step: () => tr('Sort'),
    doing: () => tr('Sorting…'),
    run(editor, { sheet, ranges }, { by, hasHeader = false, caseSensitive, columns }) {
      const [range] = ranges as [Range];
      // Only `line` and `descending` are made ready here; `list` and `look` go on to the sorting
      // unchanged.
      const levels = by.map(({ line, descending = false, ...level }) => ({
        ...level,
        line: lineNumber(line),
        descending,
      }));
      // Has to come before the sorting, which moves cells. With `columns` the levels are held
      // against the top and bottom of the range instead of its sides.
      assertWithin(
        range,
        levels.map(level => level.line),
        columns,
      );
      // With a header, A1:C10 is sorted as A2:C10.
      const rows = hasHeader ? { ...range, top: range.top + 1 } : range;
      return sortingRows(editor, sheet, rows, levels, { caseSensitive, columns });
    },
    help: 'Sorts the rows of “at” by columns: [{"line": "B", "descending": true}]; “hasHeader” leaves the first row where it is.',
  }),
  filter_rows: kind<{ readonly column: string; readonly texts: readonly string[] | null }>({
    fields: { column: line, texts: nullOr(listOf(requireString)) },
    step: () => tr('Filter'),
    doing: () => tr('Filtering…'),
    run(editor, place, { column, texts }) {
      // Comes first because the column is checked and counted against the range of the filter,
      // which may differ from the cells in “at” and may only now have grown or come into being.
      const filter = filterOn(editor, place);
      assertWithin(filter.range, [lineNumber(column)]);
      // Counted from the left edge of the filter, starting at 0: column D in a filter on C1:F20 is
      // 1.
      const offset = lineNumber(column) - filter.range.left;
      // A date stays among the texts as well, so a cell can match by what it shows or by the date
      // it holds.
      const dates = texts?.filter(isToldDate).map(dayGroup) ?? [];
      // null stays null here, and an empty text among the others asks for the blank cells.
      const next = texts && ({ kind: 'values', texts, blanks: texts.includes(''), dates } as const);
      // Checked before the filter is set, so a mistyped text gives an error instead of a list with
      // all rows hidden. An empty array isn't checked, as it names no text that could be missing.
      if (next && texts.length > 0 && !hasMatch(editor, place.sheet, filter, offset, next)) {
        throw new UserFacingError(tr('No cell of the list shows “{text}”.', { text: texts.join(', ') }));
      }
      // Without a condition, the filter of this column is taken off.
      return filteringColumn(editor, place.sheet, filter, offset, next ?? undefined);
    },
    help: 'Shows only the rows of the list “at”, headers included, whose cell in “column” shows one of the texts, or has a date such as 2026-03-31; null shows all.',
  }),
  replace_texts: kind<{
    readonly find: string;
    readonly text: string;
    readonly matchCase?: boolean;
    readonly wholeCell?: boolean;
  }>({
    fields: {
      find: must(value => typeof value === 'string' && value !== '', 'must be a text that isn’t empty'),
      text: requireString,
      matchCase: optionalBoolean,
      wholeCell: optionalBoolean,
    },
    step: () => tr('Replace All'),
    doing: () => tr('Replacing…'),
    run(editor, { sheet, shown }, { find, text, matchCase = false, wholeCell = false }) {
      const options = { matchCase, wholeCell, wholeWords: false };
      // Keeps the pattern together with the cells it found, because the replacement must look for
      // the text in the same way as the search that chose them. No limit is set on the cells, so
      // that none is left out.
      const search = (pattern: TextPattern) => ({
        pattern,
        cells: findCells(editor, [sheet], { pattern, within: shown, most: Number.POSITIVE_INFINITY }),
      });
      // The looser search runs only if this one finds nothing; a single exact hit is enough to
      // leave the other spellings alone.
      const exact = search(new TextPattern(find, options));
      // Where it only stands with other quotation marks, dashes or blanks, those are meant.
      const { pattern, cells } =
        exact.cells.length > 0 ? exact : search(new TextPattern(find, { ...options, asTyped: true }));
      return replacing(editor, pattern, text, cells);
    },
    help: 'Replaces a text in the cells of “at”, also within formulas; * and ? stand for any text and any sign.',
    anywhere: always,
  }),
  remove_duplicates: kind<{ readonly columns?: readonly string[] }>({
    fields: { columns: optional(listOf(line)) },
    step: () => tr('Remove Duplicates'),
    run(editor, { sheet, ranges }, { columns }) {
      const [range] = ranges as [Range];
      // Only missing `columns` mean all of them; the named ones are turned into numbers of the
      // sheet, as `assertWithin` expects.
      const lines = columns?.map(lineNumber) ?? columnsOf(range);
      assertWithin(range, lines);
      removeDuplicates(editor, sheet, range, lines);
    },
    help: 'Leaves the first of the rows of “at”, without headers, that hold the same in some columns or in all.',
  }),
  add_rule: kind<{ readonly rule: NewRule }>({
    fields: { rule: all(requireObject, strictly(newRule)) },
    step: () => tr('New Rule'),
    run: (editor, { sheet, ranges, active }, { rule }) => addRule(editor, sheet, ranges, rule, active),
    help: 'Formats cells by a condition: {"test": {"kind": "cell", "operator": "greaterThan", "values": ["100"]}, "format": {"fill": "#FFC7CE", "bold": true}}. Other tests: {"kind": "content", "test": "duplicateValues"} (uniqueValues, containsBlanks, containsErrors), {"kind": "text", "test": "containsText", "text": "late"}, {"kind": "period", "period": "lastMonth"}, {"kind": "top", "rank": 10}, {"kind": "average", "above": true}, {"kind": "formula", "formula": "=$C2>$D2"}. Colors, bars and icons that grow with the values: {"kind": "scale", "stops": [{"type": "min", "text": "", "color": "#F8696B"}, {"type": "max", "text": "", "color": "#63BE7B"}]}, {"kind": "bar", "color": "#638EC6", "showsValue": true, "stops": [{"type": "auto", "text": ""}, {"type": "auto", "text": ""}]}, {"kind": "icons", "set": "3Arrows", "reversed": false, "showsValue": true, "stops": [{"type": "percent", "text": "0"}, {"type": "percent", "text": "33"}, {"type": "percent", "text": "67"}]}.',
  }),
  clear_rules: kind<{ readonly everywhere?: boolean }>({
    fields: { everywhere: optional(requireBoolean) },
    step: () => tr('Clear Rules'),
    // Leaving out the ranges stands for the whole sheet.
    run: (editor, { sheet, ranges }, { everywhere = false }) =>
      clearRules(editor, sheet, everywhere ? undefined : ranges),
    repeats: true,
    help: 'Takes the conditional formats off the cells, or off the whole sheet.',
    // Follows the same field and default as `run`: without `everywhere` the ranges are used, so
    // the answer is false.
    anywhere: ({ everywhere = false }) => everywhere,
  }),
  insert_checkboxes: kind({
    fields: {},
    step: () => tr('Insert Checkbox'),
    run: (editor, { sheet, shown }) => insertCheckboxes(editor, sheet, shown),
    repeats: true,
    inGroups: true,
    help: 'Shows a box to tick in each cell; its value is TRUE or FALSE.',
  }),
};
