// Brings what files say now into the ranges that were imported from them.
import { type Paced, portion } from '#core/bytes/paced.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, clearContents } from '#xlsx/edit/cells/enter.ts';
import { filterMoved } from '#xlsx/edit/data/filters/filter-commands.ts';
import { fieldValue } from '#xlsx/edit/data/tools/entered-fields.ts';
import { subtotalIn } from '#xlsx/edit/data/tools/subtotal-rows.ts';
import { enterFields } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { deleteCellRows, deleteCells, insertCells, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { lastColumn, lastRow, type Range, rangesMeet } from '#xlsx/model/address.ts';
import { type Cell, type CellValue, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cutText } from '#xlsx/text-files/cut-text.ts';
import { decodeTextIn } from '#xlsx/text-files/encoding.ts';
import { codeColumns } from '#xlsx/text-files/records.ts';
import { arrangedLines, type Placed } from './arranged-lines.ts';
import { calculatedColumns, fillColumns, readsRow } from './beside-formulas.ts';
import { type ImportedColumns, showsText, storeColumns } from './imported-columns.ts';
import { type ImportedText, importedTexts } from './imported-texts.ts';
import { withFieldsInPlace } from './named-fields.ts';
import { storeOwnRows } from './own-lines.ts';
import { resizeNamed } from './range-name.ts';
import { widenForText } from './widen-for-text.ts';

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
  const { sheet, source, range, name, columns, part } = imported;
  assertNoSubtotals(editor.sheet(sheet).cells, range);
  const { cuts, signs, firstLine, codePage } = source;
  const isKept = (_: unknown, at: number) => source.formats[at] !== 'skip';
  const text = cutText(decodeTextIn(bytes, codePage), cuts).slice(firstLine - 1);
  const lines = inKnownOrder(text, editor.sheet(sheet).cells, imported).map(fields => fields.filter(isKept));
  const width = lines.reduce((most, { length }) => Math.max(most, length), 1);
  // Codes whose first zeros came only with the new lines.
  const codes = codeColumns(lines);
  const chosen = source.formats.filter(isKept);
  const formats = Array.from({ length: width }, (_, at) => {
    const format = chosen[at] ?? 'general';
    return format === 'general' && codes.has(at) ? 'text' : format;
  });
  const shown = columnsFor(columns, width);
  const read = (place: number, field: string) =>
    fieldValue(editor, field, (formats[place] as 'general' | undefined) ?? 'general', signs);
  const order = orderOf(editor, imported, lines, read);
  const next = {
    ...range,
    bottom: range.top + Math.max(order.length, 1) - 1,
    right: range.left + shown.fields.length - 1,
  };
  if (next.bottom > lastRow || next.right > lastColumn) {
    throw new UserFacingError(tr('“{name}” has more rows or columns than fit there.', { name: source.path }));
  }
  const calculated = calculatedBeside(editor.sheet(sheet).cells, imported);
  const movesLast = order.length > range.bottom - range.top + 1 && order.at(-1) === 'own';
  const addedColumns = makeRoom(editor, imported, next, { movesLast, calculated });
  if (!showsText(shown)) storeColumns(editor, part, shown);
  const runs = runsOf(shown);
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
  const ownRows = order.flatMap((line, at) => (line === 'own' ? [next.top + at] : []));
  const calculatedNow = calculated.map(column => (column > range.right ? column + addedColumns : column));
  fillColumns(editor, sheet, linesBelowHeaders(next, ownRows), calculatedNow);
  widenForText(editor, sheet, next);
  storeOwnRows(editor, part, next, ownRows);
  resizeNamed(editor, name, next);
  const emptied = order.flatMap((line, at) => (line === undefined ? [next.top + at] : []));
  if (imported.growth === 'insertDelete') closeGaps(editor, sheet, next, shown, emptied);
  editor.whenCalculated(() => filterAgain(editor, sheet, next));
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

/** The lines as the range knows them, whatever came between their fields. */
function inKnownOrder(
  lines: readonly (readonly string[])[],
  cells: CellGrid,
  { range, columns, source }: ImportedText,
): readonly (readonly string[])[] {
  // Fields that nobody wants count in the text alone.
  const places: number[] = [];
  for (let at = 0; places.length < columns.known; at++) if (source.formats[at] !== 'skip') places.push(at);
  const known = Math.max(places.at(-1)! + 1, source.formats.lastIndexOf('skip') + 1);
  const headers = headersIn(cells, range).flatMap((name, at) => {
    const field = columns.fields[at];
    return name === '' || field === undefined ? [] : [[places[field], name] as const];
  });
  return withFieldsInPlace(lines, new Map(headers), known);
}

/** Nothing where the first line looks like all others. */
function headersIn(cells: CellGrid, { top, left, right, bottom }: Range): readonly string[] {
  const valuesIn = (row: number) =>
    Array.from({ length: right - left + 1 }, (_, at) => cells.valueAt(row, left + at) ?? '');
  const isText = (value: CellValue) => typeof value === 'string';
  const isEmpty = (row: number) => valuesIn(row).every(value => value === '');
  const names = valuesIn(top);
  // A line that is gone leaves its row to what was written beside it.
  let next = top + 1;
  while (next < bottom && isEmpty(next)) next++;
  return names.every(isText) && !valuesIn(next).every(isText) ? names.map(name => name.trim()) : [];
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
  { sheet, range, columns, growth, ownRows }: ImportedText,
  lines: readonly (readonly string[])[],
  read: (place: number, field: string) => CellValue,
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
  const fresh = lines.map(fields => shown.map(({ place }) => read(place, fields[place] ?? '')));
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

/** Empty columns that may lie between a list and what is calculated from its lines. */
const widestGap = 3;

/** The range with the filled columns that join it, and those further right that calculate something from its lines. */
function withColumnsBeside(cells: CellGrid, range: Range): Range {
  const isFilled = (column: number) =>
    column >= 1 && column <= lastColumn && holdsSomething(cells, { ...range, left: column, right: column });
  let { left, right } = range;
  while (isFilled(left - 1)) left--;
  const isCalculated = (column: number) =>
    range.bottom > range.top &&
    [range.top + 1, range.bottom].every(row => readsRow(cells, row, column, { left, right }));
  for (let column = right + 1; column <= right + 1 + widestGap; column++) {
    const isJoined = column === right + 1 && isFilled(column);
    if (isJoined || isCalculated(column)) right = column;
    else if (isFilled(column)) break;
  }
  return { ...range, left, right };
}

/** Cells between and beside the imported columns are the person's own. */
function ownCells(cells: CellGrid, around: Range, { left }: Range, { fields }: ImportedColumns): Cell[] {
  const own: Cell[] = [];
  cells.forEachIn(around, cell => {
    if (!isBlank(cell) && !cell.spilled && fields[cell.column - left] === undefined) own.push(cell);
  });
  return own;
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

interface RoomMade {
  /** The last line comes after the new ones. */
  readonly movesLast: boolean;
  /** Columns beside that calculate something for every line. */
  readonly calculated: readonly number[];
}

/**
 * Nothing that stands below or beside the range is written over, unless its settings ask for that. Answers how many columns
 * came behind the range.
 */
function makeRoom(editor: WorkbookEditor, imported: ImportedText, next: Range, made: RoomMade): number {
  const { sheet, range, growth } = imported;
  const { right, bottom } = range;
  const { cells } = editor.sheet(sheet);
  const added = next.bottom - bottom;
  const moving = movingWith(cells, imported, next, made);
  if (added > 0 && growth === 'insertDelete') {
    if (made.movesLast)
      insertCells(editor, sheet, { ...moving, top: bottom, bottom: bottom + added - 1 }, 'down');
    else insertRows(editor, imported, moving, added);
  }
  if (added > 0 && growth === 'insertClear') insertLines(editor, sheet, 'row', placeOfNewRows(range), added);
  if (added < 0) {
    const top = next.bottom + 1;
    if (growth === 'insertDelete') deleteCells(editor, sheet, { ...moving, top }, 'up');
    else clearContents(editor, sheet, { ...range, top });
  }
  const rows = { top: next.top, bottom: next.bottom };
  if (next.right < right) clearContents(editor, sheet, { ...rows, left: next.right + 1, right });
  if (next.right > right && growth !== 'overwriteClear') {
    const beside = { ...rows, left: right + 1, right: next.right };
    if (holdsSomething(editor.sheet(sheet).cells, beside)) {
      insertLines(editor, sheet, 'column', right + 1, next.right - right);
      return next.right - right;
    }
  }
  return 0;
}

/**
 * Lines that follow below, and totals, move with all their columns; sums by what somebody wrote beside the lines take in as
 * many rows there. Another list beside this one stays, and so do single formulas beside lines that are gone.
 */
function movingWith(
  cells: CellGrid,
  { range, columns }: ImportedText,
  next: Range,
  { movesLast, calculated }: RoomMade,
): Range {
  const around = withColumnsBeside(cells, range);
  const below = { top: range.bottom + 1, bottom: range.bottom + 1 };
  if (movesLast || calculated.length > 0 || holdsSomething(cells, { ...range, ...below })) return around;
  const gone = { ...around, top: next.bottom + 1 };
  const isOther = next.bottom < range.bottom && ownCells(cells, gone, range, columns).length > 0;
  return isOther || holdsSomething(cells, { ...around, ...below }) ? range : around;
}

/** New lines come before the last one: so formulas over the whole range follow. */
const placeOfNewRows = ({ top, bottom }: Range): number => (bottom > top ? bottom : bottom + 1);

/** What somebody wrote beside the last line stays there, and formulas there go on reading their own row. */
function insertRows(
  editor: WorkbookEditor,
  { sheet, range, columns }: ImportedText,
  moving: Range,
  count: number,
): void {
  const { cells } = editor.sheet(sheet);
  const top = placeOfNewRows(range);
  const lastLine = { ...withColumnsBeside(cells, range), top, bottom: range.bottom };
  const own = top === range.bottom ? ownCells(cells, lastLine, range, columns) : [];
  insertCells(editor, sheet, { ...moving, top, bottom: top + count - 1 }, 'down');
  for (const cell of own) {
    if (cell.column >= moving.left && cell.column <= moving.right) {
      editor.removeCell(sheet, top + count, cell.column);
    }
    editor.putCell(sheet, cell.formula === undefined ? cell : { ...cell, uncached: true });
  }
}

/** Whether any cell of the range would be missed. */
export function holdsSomething(cells: CellGrid, range: Range): boolean {
  let found = false;
  cells.forEachIn(range, cell => {
    found ||= !isBlank(cell);
  });
  return found;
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
