// Sums up cells of several places into one: by where they stand, or by their labels.
import { setChild } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { attr, booleanAttr, child, children } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { setFormula, setValue } from '#xlsx/edit/cells/enter.ts';
import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { absoluteText, type Position, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { Summary } from '#xlsx/pivots/layout/summary.ts';
import { type SummaryKind, summaryKinds } from '#xlsx/pivots/model/definition.ts';
import { type ReferencedRange, referencedRange } from '#xlsx/read/referenced-range.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';

/**
 * The settings of one run, which `consolidate` carries out and `store` keeps in the sheet. The
 * order of the sources matters: it decides the order of the result's lines and whose spelling of a
 * label is shown.
 */
export interface Consolidation {
  readonly summary: SummaryKind;
  /** Columns are found by the labels above them, rows by those before them. */
  readonly topRow: boolean;
  readonly leftColumn: boolean;
  /** The result follows its sources: formulas sum up cells that refer to these. */
  readonly links: boolean;
  readonly sources: readonly ReferencedRange[];
}

/** What was last consolidated on the sheet; places that are gone are left out. */
export function storedConsolidation(book: Workbook, sheet: Sheet): Consolidation | undefined {
  const node = child(storedShell(book.package, sheet.part), 'dataConsolidate');
  if (!node) return undefined;
  return {
    summary: summaryKinds.find(kind => kind === attr(node, 'function')) ?? 'sum',
    topRow: booleanAttr(node, 'topLabels') ?? false,
    leftColumn: booleanAttr(node, 'leftLabels') ?? false,
    links: booleanAttr(node, 'link') ?? false,
    sources: children(child(node, 'dataRefs'), 'dataRef').flatMap(each => {
      // A `dataRef` without a sheet name means a range on this very sheet, which is how `store`
      // writes it. One without a `ref`, or whose range can't be resolved, gives an empty array and
      // so drops out of the list.
      const [home, ref] = [attr(each, 'sheet'), attr(each, 'ref')];
      return (ref && referencedRange(book, sheet, home ? `${sheetPrefixText(home)}!${ref}` : ref)) || [];
    }),
  };
}

/** A row or column of the result: its label, and the rows or columns of the sources that belong to it. */
interface Line {
  readonly label: CellValue;
  /**
   * `at` is the row or column number on the source's sheet, not counted from the start of the
   * range. One source gives several places where a label repeats in it.
   */
  readonly places: readonly { readonly source: ReferencedRange; readonly at: number }[];
}

/** Lines with the same label are one, whatever its case; without labels, those with the same number. */
function linesOf(
  sources: readonly ReferencedRange[],
  axis: 'row' | 'column',
  byLabel: boolean,
  skips: boolean,
) {
  // A Map keeps the order of insertion, so the lines come out in the order in which their keys
  // first turn up across the sources.
  const lines = new Map<string, { label: CellValue; places: { source: ReferencedRange; at: number }[] }>();
  for (const source of sources) {
    const { sheet, range } = source;
    const [from, to] = axis === 'row' ? [range.top, range.bottom] : [range.left, range.right];
    // The first row or column is skipped where it holds the labels of the other axis, which must
    // not be taken for data.
    for (let at = from + (skips ? 1 : 0); at <= to; at++) {
      const label = byLabel
        ? axis === 'row'
          ? sheet.cells.valueAt(at, range.left)
          : sheet.cells.valueAt(range.top, at)
        : null;
      // A row or column whose label is blank belongs to no line, so its numbers don't enter the
      // result.
      if (byLabel && (label === null || label === '')) continue;
      // Without labels, rows 5 and 6 of A5:A6 get the keys 0 and 1, and so pair up with rows 1 and
      // 2 of a range such as C1:C2. With labels, the number 2020 and the text "2020" share a key.
      const key = byLabel ? String(label).toLowerCase() : String(at - from);
      const line = lines.get(key) ?? { label, places: [] };
      lines.set(key, line);
      line.places.push({ source, at });
    }
  }
  return [...lines.values()] as readonly Line[];
}

/** Writes from the cell on, over what is there; with links, formulas and the cells that they sum up. Call it within a step. */
export function consolidate(
  editor: WorkbookEditor,
  ref: SheetRef,
  at: Position,
  settings: Consolidation,
): Range {
  const { sources, topRow, leftColumn, summary, links } = settings;
  if (sources.length === 0) throw new UserFacingError(tr('Name the cells to consolidate first.'));
  // Each flag serves both axes in turn: labels in the left column name the rows, while that same
  // column is skipped when columns are collected, and the other way round for the top row.
  const rows = linesOf(sources, 'row', leftColumn, topRow);
  const columns = linesOf(sources, 'column', topRow, leftColumn);
  if (rows.length === 0 || columns.length === 0) throw new UserFacingError(tr('No data was consolidated.'));
  const [top, left] = [at.row + (topRow ? 1 : 0), at.column + (leftColumn ? 1 : 0)];
  // `linkRows` writes one row for each place of a line, so the area must have room for all of
  // them. Two lines with three places each take 2 + 6 = 8 rows.
  const linked = links ? rows.reduce((sum, { places }) => sum + places.length, 0) : 0;
  const area = {
    top: at.row,
    left: at.column,
    bottom: top + rows.length + linked - 1,
    right: left + columns.length - 1,
  };
  // Checked before anything is written, and against the full area with its label and detail rows.
  // Sources on other sheets can't be covered, whatever their addresses are.
  const isOver = sources.some(
    ({ sheet, range }) => sheet.id === editor.sheet(ref).id && rangesMeet(range, area),
  );
  if (isOver) throw new UserFacingError(tr('The result would cover its own sources. Choose another place.'));
  const put = (row: number, column: number, value: CellValue) =>
    setValue(editor, ref, row, column, value, typeof value === 'number' ? 'n' : 's');
  if (topRow) for (const [column, { label }] of columns.entries()) put(at.row, left + column, label);
  const groups: LineSpan[] = [];
  let row = top;
  for (const line of rows) {
    const details = links ? linkRows(editor, ref, { row, column: left }, line, columns) : 0;
    // Details come first and their result right below them, so this is the row of the result;
    // without links it is `row` itself.
    const last = row + details;
    if (details > 0) groups.push({ from: row, to: last - 1 });
    if (leftColumn) put(last, at.column, line.label);
    columns.forEach((column, place) => {
      // Worked out even with links, since it decides between a formula and an empty cell: an
      // average over details without numbers would show a division error.
      const result = resultOf(line, column, summary);
      if (details > 0 && result !== undefined) {
        const cells = { top: row, bottom: last - 1, left: left + place, right: left + place };
        setFormula(editor, ref, last, left + place, `${functionNames[summary]}(${rangeText(cells)})`);
        return;
      }
      // What an earlier run has found there holds no longer.
      setValue(editor, ref, last, left + place, result ?? null, typeof result === 'string' ? 'e' : 'n');
    });
    row = last + 1;
  }
  outline(editor, ref, area, groups);
  store(editor, ref, settings);
  return area;
}

/** Details lie one level below their results, however often they were consolidated before. */
function outline(
  editor: WorkbookEditor,
  ref: SheetRef,
  { top, bottom }: Range,
  groups: readonly LineSpan[],
): void {
  // Without details the outline is left as it is, and so are levels that the rows had before.
  if (groups.length === 0) return;
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  const { rowOutline } = sheet;
  // Starts at the deepest level that rows can have and takes the lowest one found in the area.
  // After a first run the levels are 1, 1 and none, so the lowest is 0 and the details get 1
  // again, not 2. All rows are set to the lowest level first, then the details are raised above
  // it.
  let level = 7;
  for (let row = top; row <= bottom; row++) level = Math.min(level, rowOutline.get(row) ?? 0);
  const runs = groups.map(each => ({ ...each, value: Math.min(level + 1, 7) }));
  const around = { from: top, to: bottom, value: level || undefined };
  editor.changeSheet(ref, { rowOutline: rowOutline.patch([around]).patch(runs) });
}

/**
 * Sources are compared as objects, not by address, so a `Line` must hold the very objects that the
 * other axis was collected from.
 */
const placesIn = ({ places }: Line, source: ReferencedRange): readonly number[] =>
  places.flatMap(each => (each.source === source ? [each.at] : []));

/**
 * Adds up the cells where the places of both lines cross, but only within the same source. Text
 * and blanks are passed over; without a single number the answer is undefined, which `consolidate`
 * writes as an empty cell. A text result is written there as an error value.
 */
function resultOf(row: Line, column: Line, kind: SummaryKind): number | string | undefined {
  const summary = new Summary();
  for (const { source, at } of row.places) {
    for (const across of placesIn(column, source)) {
      const value = source.sheet.cells.valueAt(at, across);
      if (typeof value === 'number') summary.addNumber(value);
    }
  }
  return summary.numbers > 0 ? summary.result(kind) : undefined;
}

/**
 * Both kinds of count become COUNT, since `resultOf` takes in numbers only and the linked formula
 * has to agree with it.
 */
const functionNames: Readonly<Record<SummaryKind, string>> = {
  sum: 'SUM',
  count: 'COUNT',
  countNums: 'COUNT',
  average: 'AVERAGE',
  max: 'MAX',
  min: 'MIN',
  product: 'PRODUCT',
  stdDev: 'STDEV',
  stdDevp: 'STDEVP',
  var: 'VAR',
  varp: 'VARP',
};

/** A row for each one of the sources that belongs to the line; tells how many. */
function linkRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  { row, column }: Position,
  line: Line,
  columns: readonly Line[],
): number {
  let next = row;
  for (const { source, at } of line.places) {
    columns.forEach((own, place) => {
      const [across] = placesIn(own, source);
      // Linked, an empty cell would count as 0.
      if (across === undefined || source.sheet.cells.valueAt(at, across) === null) {
        // Written although it is empty, so that a link which an earlier run left in this cell goes
        // away.
        setValue(editor, ref, next, column + place, null, 'n');
        return;
      }
      // The reference is absolute, as in One!$B$1, so it keeps its target when the formula is
      // copied elsewhere.
      const cell = absoluteText({ top: at, bottom: at, left: across, right: across });
      setFormula(editor, ref, next, column + place, `${sheetPrefixText(source.sheet.name)}!${cell}`);
    });
    next++;
  }
  // Equals the number of places of the line, which `consolidate` counted on when it measured the
  // area.
  return next - row;
}

function store(editor: WorkbookEditor, ref: SheetRef, settings: Consolidation): void {
  const { summary, topRow, leftColumn, links, sources } = settings;
  const home = editor.sheet(ref);
  editSheetMarkup(editor, ref, root => {
    const made = elementMaker(root);
    // The sheet's own name is left out, and `storedConsolidation` takes such a range as one on the
    // sheet itself.
    const places = sources.map(({ sheet, range }) =>
      made('dataRef', { ref: rangeText(range), sheet: sheet.id === home.id ? undefined : sheet.name }),
    );
    // What equals the default is left undefined; `storedConsolidation` reads a missing function as
    // a sum and missing flags as false.
    const attributes = {
      function: summary === 'sum' ? undefined : summary,
      leftLabels: leftColumn ? 1 : undefined,
      topLabels: topRow ? 1 : undefined,
      link: links ? 1 : undefined,
    };
    const list = made('dataRefs', { count: places.length }, places);
    setChild(root, made('dataConsolidate', attributes, [list]));
    return true;
  });
}
