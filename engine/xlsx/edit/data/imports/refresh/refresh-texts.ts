// Brings what files say now into the ranges that were imported from them.
import { type Paced, portion } from '#core/bytes/paced.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { filterMoved } from '#xlsx/edit/data/filters/filter-commands.ts';
import { type ImportedColumns, showsText, storeColumns } from '#xlsx/edit/data/imports/imported-columns.ts';
import { type ImportedText, importedTexts } from '#xlsx/edit/data/imports/imported-texts.ts';
import { storeOwnRows } from '#xlsx/edit/data/imports/own-lines.ts';
import { resizeNamed } from '#xlsx/edit/data/imports/range-name.ts';
import { widenForText } from '#xlsx/edit/data/imports/widen-for-text.ts';
import { fieldValue } from '#xlsx/edit/data/tools/entered-fields.ts';
import { subtotalIn } from '#xlsx/edit/data/tools/subtotal-rows.ts';
import { enterFields } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { deleteCellRows } from '#xlsx/edit/lines/shift-lines.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { lastColumn, lastRow, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { arrangedLines, type Placed } from './arranged-lines.ts';
import { calculatedColumns, fillColumns } from './beside-formulas.ts';
import { holdsSomething, ownCells, withColumnsBeside } from './columns-beside.ts';
import { type FreshLines, freshLines } from './fresh-lines.ts';
import { makeRoom } from './make-room.ts';

export interface FreshText {
  /** As `ImportedText` has it. */
  readonly part: string;
  readonly bytes: Uint8Array;
  /** The file, where the person chose another one. */
  readonly path?: string;
}

/** Lines that are entered between two pauses. */
export const linesAtOnce = 64;

/**
 * Run it within a step. Formats stay with their cells, and formulas that reach over a whole range grow and shrink with
 * it.
 */
export function* refreshingTexts(editor: WorkbookEditor, files: readonly FreshText[]): Paced<void> {
  for (const [at, { part, bytes, path }] of files.entries()) {
    // Looked up only now: the ranges before this one may have moved it.
    const imported = importedTexts(editor.book, editor.options.locale).find(each => each.part === part);
    if (!imported) continue;
    if (path !== undefined) rememberPath(editor, imported, path);
    yield* portion(filling(editor, imported, bytes), at / files.length, (at + 1) / files.length);
  }
}

function rememberPath(editor: WorkbookEditor, { connection }: ImportedText, path: string): void {
  const part = editor.book.package.related(editor.book.part, 'connections')!;
  editPart(editor, part, root => {
    const own = elements(root, 'connection').find(each => Number(attribute(each, 'id')) === connection);
    const text = first(own, 'textPr');
    if (text) setAttribute(text, 'sourceFile', escapedText(path));
    return text !== undefined;
  });
}

function* filling(editor: WorkbookEditor, imported: ImportedText, bytes: Uint8Array): Paced<void> {
  const { sheet, range, name, part } = imported;
  const { cells } = editor.sheet(sheet);
  assertNoSubtotals(cells, range);
  const fresh = freshLines(cells, imported, bytes);
  const columns = columnsFor(imported.columns, fresh.formats.length);
  const order = orderOf(editor, imported, fresh);
  const next = rangeFor(imported, order.length, columns.fields.length);
  const calculated = calculatedBeside(cells, imported);
  const movesLast = order.length > range.bottom - range.top + 1 && order.at(-1) === 'own';
  const addedColumns = makeRoom(editor, imported, next, { movesLast, calculated });
  if (!showsText(columns)) storeColumns(editor, part, columns);
  yield* enteringLines(editor, imported, next, { ...fresh, columns, order });
  const rowsOf = (wanted: Placed) => order.flatMap((line, at) => (line === wanted ? [next.top + at] : []));
  const ownRows = rowsOf('own');
  const calculatedNow = calculated.map(column => (column > range.right ? column + addedColumns : column));
  fillColumns(editor, sheet, linesBelowHeaders(next, ownRows), calculatedNow);
  widenForText(editor, sheet, next);
  storeOwnRows(editor, part, next, ownRows);
  resizeNamed(editor, name, next);
  if (imported.growth === 'insertDelete') closeGaps(editor, sheet, next, columns, rowsOf(undefined));
  editor.whenCalculated(() => filterAgain(editor, sheet, next));
}

function rangeFor({ range, source }: ImportedText, rows: number, columns: number): Range {
  const bottom = range.top + Math.max(rows, 1) - 1;
  const right = range.left + columns - 1;
  if (bottom > lastRow || right > lastColumn)
    throw new UserFacingError(tr('“{name}” has more rows or columns than fit there.', { name: source.path }));
  return { ...range, bottom, right };
}

interface ArrangedText extends FreshLines {
  readonly columns: ImportedColumns;
  /** What each row of the range gets. */
  readonly order: readonly Placed[];
}

/** Lines of the person's own stay as they are. */
function* enteringLines(
  editor: WorkbookEditor,
  { sheet, range, source: { signs } }: ImportedText,
  next: Range,
  { lines, formats, columns, order }: ArrangedText,
): Paced<void> {
  const runs = runsOf(columns);
  for (let row = next.top; row <= next.bottom; row++) {
    const at = row - next.top;
    if (at % linesAtOnce === 0) yield at / (next.bottom - next.top + 1);
    const line = order[at];
    if (line === 'own') continue;
    if (row >= range.bottom) takeFormats(editor, sheet, range, row);
    for (const { column, places } of runs) {
      const fields = places.map(place => lines[line ?? -1]?.[place] ?? '');
      const asked = { formats: places.map(place => formats[place] ?? 'general'), signs };
      enterFields(editor, sheet, row, next.left + column, fields, asked);
    }
  }
}

/** Other lines may stand in the rows that a filter left out. */
function filterAgain(editor: WorkbookEditor, sheet: number, range: Range): void {
  const filter = sheetFilter(editor.book, editor.sheet(sheet));
  if (!filter?.active || !rangesMeet(filter.range, range)) return;
  const { hiddenRows } = editor.sheet(sheet);
  filterMoved(editor, sheet, filter);
  // Subtotals leave hidden rows out.
  if (editor.sheet(sheet).hiddenRows !== hiddenRows) editor.calculateSheet(sheet);
}

/** Of the rows without a line, which come before one that stays, only those with a note beside them are kept. */
function closeGaps(
  editor: WorkbookEditor,
  sheet: number,
  range: Range,
  columns: ImportedColumns,
  emptied: readonly number[],
): void {
  const { cells } = editor.sheet(sheet);
  const around = withColumnsBeside(cells, range);
  const gaps = emptied.filter(row =>
    ownCells(cells, { ...around, top: row, bottom: row }, range, columns).every(
      ({ formula }) => formula !== undefined,
    ),
  );
  deleteCellRows(editor, sheet, gaps, around);
}

/** Lines would come in the place of their rows, and no longer count. */
function assertNoSubtotals(cells: CellGrid, range: Range): void {
  const around = withColumnsBeside(cells, range);
  for (let row = range.top; row <= range.bottom; row++) {
    if (subtotalIn(cells, row, around) !== undefined)
      throw new UserFacingError(
        tr('Subtotals stand between its lines. Remove them, refresh, and add them again.'),
      );
  }
}

/** What each row of the range gets. */
function orderOf(
  editor: WorkbookEditor,
  { sheet, range, columns, growth, ownRows, source: { signs } }: ImportedText,
  { lines, formats }: FreshLines,
): readonly Placed[] {
  const { cells } = editor.sheet(sheet);
  const beside = ownCells(cells, withColumnsBeside(cells, range), range, columns);
  const held = new Set(beside.filter(cell => cell.formula === undefined).map(({ row }) => row));
  const own = new Set(ownRows.filter(row => holdsSomething(cells, { ...range, top: row, bottom: row })));
  if (held.size === 0 && own.size === 0) return [...lines.keys()];
  const shown = columns.fields.flatMap((place, at) => (place === undefined ? [] : { place, at }));
  const rows = Array.from({ length: range.bottom - range.top + 1 }, (_, at) =>
    shown.map(each => cells.valueAt(range.top + at, range.left + each.at)),
  );
  const fresh = lines.map(fields =>
    shown.map(({ place }) => fieldValue(editor, fields[place] ?? '', formats[place] ?? 'general', signs)),
  );
  const isHeld = (at: number) => held.has(range.top + at);
  const order = [...arrangedLines(rows, fresh, { isHeld, isOwn: at => own.has(range.top + at) })];
  const last = rows.length - 1;
  const movesLast = growth === 'insertClear' || (growth === 'insertDelete' && order[last] === 'own');
  if (movesLast && last > 0 && order.length > rows.length) {
    // New rows come before the last one, which takes along what stands beside it.
    const [moved] = order.splice(last, 1);
    order.push(moved);
  }
  return order;
}

/** Columns of the person's own that calculate something for every line. */
function calculatedBeside(cells: CellGrid, { range, columns, ownRows }: ImportedText): readonly number[] {
  const { left, right } = withColumnsBeside(cells, range);
  const around = Array.from({ length: right - left + 1 }, (_, at) => left + at);
  const own = around.filter(column => columns.fields[column - range.left] === undefined);
  return calculatedColumns(cells, linesBelowHeaders(range, ownRows), own);
}

/** The rows that lines of the file fill, without the first. */
function linesBelowHeaders({ top, bottom }: Range, ownRows: readonly number[]): readonly number[] {
  const own = new Set(ownRows);
  return Array.from({ length: bottom - top }, (_, at) => top + 1 + at).filter(row => !own.has(row));
}

/** New fields of the text come behind the columns that are there. */
function columnsFor(columns: ImportedColumns, width: number): ImportedColumns {
  const { fields, known } = columns;
  const added = Array.from({ length: Math.max(width - known, 0) }, (_, at) => known + at);
  if (!showsText(columns)) return { fields: [...fields, ...added], known: known + added.length };
  return { fields: [...fields, ...added].slice(0, width), known: width };
}

/** The columns side by side that show fields, without those of the person's own. */
function runsOf({ fields }: ImportedColumns) {
  const runs: { readonly column: number; readonly places: number[] }[] = [];
  for (const [column, place] of fields.entries()) {
    if (place === undefined) continue;
    const last = runs.at(-1);
    if (last && last.column + last.places.length === column) last.places.push(place);
    else runs.push({ column, places: [place] });
  }
  return runs;
}

/** Cells of a new line look like those of the second one: the first often holds headers. */
function takeFormats(
  editor: WorkbookEditor,
  sheet: number,
  { top, left, right, bottom }: Range,
  row: number,
) {
  if (bottom === top) return;
  for (let column = left; column <= right; column++) {
    if (editor.sheet(sheet).cells.at(row, column)) continue;
    const { style, styleIndex } = cellOrBlank(editor, sheet, top + 1, column);
    if (styleIndex > 0)
      editor.putCell(sheet, { ...cellOrBlank(editor, sheet, row, column), style, styleIndex });
  }
}
