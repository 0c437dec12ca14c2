// A workbook as formulas see it: its cells hold what they hold now.
import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { type DateSystem, serialFromYmd } from '#formats/dates/serials.ts';
import type { FormulaHost, SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { externalPlace, ownBook } from '#xlsx/formula/language/book-names.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR, type FormulaError, storedError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import type { EqualKey } from '#xlsx/functions/criteria/equal-cells.ts';
import { addedNumbers } from '#xlsx/functions/math/sums.ts';
import {
  absoluteText,
  isSingleCell,
  isWithin,
  type Range,
  rangeHolds,
  rangesMeet,
} from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import { type Sheet, sheetRowFiltered, sheetRowHidden, type Table, tableAt } from '#xlsx/model/sheet.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { findPivotValue, type WantedItem } from '#xlsx/pivots/data/find-value.ts';
import { linkedField } from '#xlsx/read/cells/linked-fields.ts';
import { phoneticReadings } from '#xlsx/read/cells/phonetic-readings.ts';
import { type LinkedBook, type LinkedCells, linkedBooks, linkedNameKey } from '#xlsx/read/linked-books.ts';

/**
 * Whatever is left out has a fallback where it is used: the system clock in now, Math.random in
 * random, and an unset path in placeOf. Giving now and random makes volatile results repeatable.
 */
export interface HostOptions {
  readonly locale?: string;
  /** In milliseconds since 1970; the clock without it. */
  readonly now?: () => Date;
  readonly random?: () => number;
  /** Where the workbook's file is; nothing before it is saved. */
  readonly filePath?: string;
}

/** What stored column widths have beyond the characters that they show, in characters of the usual font. */
const padding = 5 / 7;

const notKept = 'The values of another workbook weren’t kept';

/**
 * The cells object serves as the sheet's identity: linkedSheet finds an entry again by comparing
 * it. The ranges fill up later through noteLinked, and isBlank reads them to tell a blank cell
 * from an unknown one.
 */
interface LinkedSheet {
  readonly book: LinkedBook;
  readonly name: string;
  readonly cells: LinkedCells;
  readonly unread: readonly Range[];
  /** Those that formulas name, by their text. */
  readonly ranges: Map<string, Range>;
}

/** Sheets of other workbooks have ids below 0. */
const isLinked = (sheet: number) => sheet < 0;

/**
 * Own sheets go by the ids of the workbook, and sheets of other workbooks get negative ids as
 * linkedSheet meets them. Names, tables and linked books are looked up once and then kept, so a
 * changed workbook needs a new host; cell values are read from the grids at each call.
 */
export class WorkbookHost implements FormulaHost {
  readonly book: Workbook;
  readonly dateSystem: DateSystem;
  readonly wholeCharacters: boolean;
  readonly locale: string | undefined;
  readonly #options: HostOptions;
  readonly #sheets: ReadonlyMap<number, Sheet>;
  readonly #byName: ReadonlyMap<string, number>;
  readonly #grids = new Map<number, CellGrid>();
  /** Most cells are read on the sheet of the one before. */
  #last: { readonly sheet: number; readonly grid: CellGrid } | undefined;
  /**
   * Bounds are reused while the grid's count of writes equals the one noted with them.
   */
  readonly #bounds = new Map<number, { writes: number; rows: number; columns: number }>();
  #books: readonly (LinkedBook | undefined)[] | undefined;
  /** The first has the id -1. */
  readonly #linked: LinkedSheet[] = [];
  #names: ReadonlyMap<string, DefinedName> | undefined;
  #tables: ReadonlyMap<string, { sheet: number; table: Table }> | undefined;

  constructor(book: Workbook, options: HostOptions = {}) {
    this.book = book;
    this.dateSystem = book.date1904 ? 1904 : 1900;
    this.wholeCharacters = book.wholeCharacters;
    this.locale = options.locale;
    this.#options = options;
    this.#sheets = new Map(book.sheets.map(sheet => [sheet.id, sheet]));
    // Keys are in lower case, as sheetNamed lowers what it is asked for: sheet names match
    // whatever their case.
    this.#byName = new Map(book.sheets.map(sheet => [sheet.name.toLowerCase(), sheet.id]));
  }

  /** The cells of a sheet as they are read now. */
  grid(sheet: number): CellGrid {
    if (this.#last?.sheet === sheet) return this.#last.grid;
    // Linked sheets have no grid: for their ids sheet() throws here, so methods that also serve
    // those sheets must branch off before they ask for a grid.
    const grid = this.#grids.get(sheet) ?? this.sheet(sheet).cells;
    this.replaceGrid(sheet, grid);
    return grid;
  }

  /**
   * Sets the last grid too. Without that, grid() would go on returning the former one for as long
   * as the same sheet is read.
   */
  protected replaceGrid(sheet: number, grid: CellGrid): void {
    this.#grids.set(sheet, grid);
    this.#last = { sheet, grid };
  }

  sheet(id: number): Sheet {
    const sheet = this.#sheets.get(id);
    if (sheet) return sheet;
    // An UnsupportedFormula concerns the formula that asked; the plain Error below means that a
    // caller passed an id that was never given out.
    if (isLinked(id)) throw new UnsupportedFormula('Only values are known of other workbooks');
    throw new Error(`The workbook has no sheet with the id ${id}`);
  }

  value(sheet: number, row: number, column: number): Scalar {
    if (isLinked(sheet)) return this.#linkedValue(sheet, row, column);
    const grid = this.grid(sheet);
    const value = grid.valueAt(row, column);
    // Code 35 is "#", which starts the text of an error. This quick test spares other values the
    // second lookup of the whole cell, and the value type then decides: a typed text "#1" stays
    // text.
    const mayBeError = typeof value === 'string' && value.charCodeAt(0) === 35;
    return mayBeError && grid.at(row, column)?.valueType === 'e' ? storedError(value) : value;
  }

  area(area: SheetArea): Arr {
    const { top, left, bottom, right } = area;
    const width = right - left + 1;
    // Row by row, with null where no value is found. In B2:D4 the width is 3, so C3 lands at (3 -
    // 2) * 3 + 3 - 2 = 4.
    const data: Scalar[] = new Array((bottom - top + 1) * width).fill(null);
    if (isLinked(area.sheet)) {
      let isKept = false;
      const sheet = this.#linked[-area.sheet - 1]!;
      const { cells: linked, unread } = sheet;
      // One unread range that touches the area is enough to give up, since nulls there would pass
      // for blank cells.
      if (unread.some(each => rangesMeet(each, area))) throw new UnsupportedFormula(notKept);
      // Goes through the kept cells instead of the area, which may be a whole column with a
      // handful of values.
      for (const [row, cells] of linked) {
        if (row < top || row > bottom) continue;
        for (const [column, value] of cells) {
          if (column < left || column > right) continue;
          data[(row - top) * width + column - left] = value;
          isKept = true;
        }
      }
      // A single kept value shows that the area was read, so its gaps count as blank. With none,
      // it must lie within a noted range that has kept values elsewhere; otherwise nothing is
      // known about it.
      if (!isKept && !isBlank(sheet, area)) throw new UnsupportedFormula(notKept);
      return new Arr(bottom - top + 1, width, data);
    }
    this.grid(area.sheet).forEachValue(area, (row, column, value, isError) => {
      data[(row - top) * width + column - left] = isError ? storedError(String(value)) : value;
    });
    return new Arr(bottom - top + 1, width, data);
  }

  sum(area: SheetArea): number | FormulaError {
    return addedNumbers(0, this.area(area).data);
  }

  countEqual(_area: SheetArea, _key: EqualKey): number | undefined {
    return undefined;
  }

  bounds(sheet: number): { readonly rows: number; readonly columns: number } {
    if (isLinked(sheet)) return linkedBounds(this.#linked[-sheet - 1]!.cells);
    const grid = this.grid(sheet);
    const known = this.#bounds.get(sheet);
    // The write count is compared instead of the cells, so repeated calls don't search the grid
    // for its used part again.
    if (known?.writes === grid.writes) return known;
    const found = { writes: grid.writes, ...grid.usedBounds() };
    this.#bounds.set(sheet, found);
    return found;
  }

  sheets(): readonly number[] {
    return this.book.sheets.map(sheet => sheet.id);
  }

  sheetNamed(name: string): number | undefined {
    return this.#byName.get(name.toLowerCase());
  }

  sheetName(sheet: number): string {
    return this.sheet(sheet).name;
  }

  /**
   * Gives the error #REF! for a sheet that is gone from its workbook, undefined where no values
   * were kept or the prefix names no known workbook, and otherwise an id below 0.
   */
  linkedSheet(prefix: string): number | FormulaError | undefined {
    const place = externalPlace(prefix);
    const book = place && this.#linkedBook(place.book);
    const sheet = place?.sheet.toLowerCase() ?? '';
    if (book?.goneSheets.has(sheet)) return ERR.ref;
    const cells = book?.sheets.get(sheet);
    if (!cells || cells.size === 0) return undefined;
    // The same cells object means the same sheet, however the prefix was spelled, so asking again
    // returns the id given before and adds nothing.
    const at = this.#linked.findIndex(each => each.cells === cells);
    if (at >= 0) return -at - 1;
    const unread = (this.book.unreadLinks ?? []).filter(
      each => each.book === Number(place!.book) && each.sheet === sheet,
    );
    const name = book!.sheetNames.find(each => each.toLowerCase() === sheet) ?? place!.sheet;
    // push returns the new length, so the first sheet gets -1 and the second -2. The way back to
    // the index is -id - 1, which turns -1 into 0; entries must therefore never be removed or
    // reordered.
    return -this.#linked.push({ book: book!, name, cells, unread, ranges: new Map() });
  }

  noteLinked({ sheet, ...range }: SheetArea): void {
    const isSingle = isSingleCell(range);
    // A single cell would add nothing: if it has a kept value, that is found directly, and if not,
    // isBlank wouldn't count the range as read. The text as key keeps a range from being noted
    // twice.
    if (!isSingle) this.#linked[-sheet - 1]!.ranges.set(absoluteText(range), range);
  }

  linkedName(prefix: string, name: string): string | undefined {
    const { book: number, sheet } = externalPlace(prefix) ?? {};
    // This number stands for the workbook itself, whose names come from its own list instead of
    // the linked books.
    if (number === ownBook) return this.definedName(name, undefined)?.formula;
    const names = number && this.#linkedBook(number)?.names;
    // A name that belongs to the sheet goes before one of the same spelling for the whole
    // workbook.
    const formula = names && (names.get(linkedNameKey(name, sheet)) ?? names.get(linkedNameKey(name)));
    return formula
      ? mapReferences(formula, reference => ({
          ...reference,
          ...(reference.sheet !== undefined && {
            sheet: `'[${number}]${unquote(reference.sheet).replaceAll("'", "''")}'`,
          }),
        }))
      : undefined;
  }

  /**
   * Undefined means that no such table is known, #REF! that it is known but has no place any more.
   * Where the table has a place, the result also depends on linkedSheet, whose error or undefined
   * is passed on.
   */
  linkedTable(prefix: string, name: string) {
    const number = externalPlace(prefix)?.book ?? '';
    const tables = this.book.linkedTables?.get(this.#linkedBook(number)?.part ?? '') ?? [];
    const asked = tables.find(each => each.name.toLowerCase() === name.toLowerCase());
    if (!asked) return undefined;
    if (!asked.found) return ERR.ref;
    const { sheet: on, table } = asked.found;
    const sheet = this.linkedSheet(`'[${number}]${on.replaceAll("'", "''")}'`);
    return typeof sheet === 'number' ? { sheet, table } : sheet;
  }

  #linkedBook(number: string): LinkedBook | undefined {
    this.#books ??= linkedBooks(this.book);
    // Prefixes count workbooks from 1 and the list from 0. A text that is no number becomes NaN,
    // which finds nothing.
    return this.#books[Number(number) - 1];
  }

  /** A cell that no formula read when the values were kept isn't known. */
  #linkedValue(id: number, row: number, column: number): Scalar {
    const sheet = this.#linked[-id - 1]!;
    const value = sheet.cells.get(row)?.get(column);
    if (value !== undefined) return value;
    // Null is an answer that formulas calculate with, so it is given just where the cell is shown
    // to be blank; otherwise the formula fails as unsupported.
    if (isBlank(sheet, { top: row, left: column, bottom: row, right: column })) return null;
    throw new UnsupportedFormula(notKept);
  }

  definedName(name: string, sheet: number | undefined): DefinedName | undefined {
    this.#names ??= new Map(
      this.book.names.map(each => [`${each.sheet ?? ''}!${each.name.toLowerCase()}`, each]),
    );
    const wanted = name.toLowerCase();
    // A name limited to the asked sheet hides one of the same spelling that holds for the whole
    // workbook.
    return this.#names.get(`${sheet ?? ''}!${wanted}`) ?? this.#names.get(`!${wanted}`);
  }

  table(name: string): { readonly sheet: number; readonly table: Table } | undefined {
    this.#tables ??= new Map(
      this.book.sheets.flatMap(({ id, tables }) =>
        tables.map(table => [table.name.toLowerCase(), { sheet: id, table }] as const),
      ),
    );
    return this.#tables.get(name.toLowerCase());
  }

  tableAt(sheet: number, row: number, column: number): Table | undefined {
    return tableAt(this.sheet(sheet), row, column);
  }

  formula(sheet: number, row: number, column: number): string | undefined {
    return this.grid(sheet).at(row, column)?.formula;
  }

  hidesFormula(sheet: number, row: number, column: number): boolean {
    const [holder, cell] = [this.#sheets.get(sheet), this.grid(sheet).at(row, column)];
    return holder !== undefined && cell !== undefined && isFormulaHidden(holder, cell);
  }

  linkedField(sheet: number, row: number, column: number, field: string): number | string | undefined {
    const cell = this.grid(sheet).at(row, column);
    return cell && linkedField(this.book, cell, field);
  }

  spill(sheet: number, row: number, column: number): Range | undefined {
    const cell = this.grid(sheet).at(row, column);
    // An array that found no room still has its range stored but shows #SPILL! in its first cell,
    // so it takes up no cells. Arrays that aren't dynamic don't count either.
    return cell?.array?.dynamic && cell.value !== '#SPILL!' ? cell.array.range : undefined;
  }

  rowHidden(sheet: number, row: number, byFilter: boolean): boolean {
    const found = this.sheet(sheet);
    return byFilter ? sheetRowFiltered(found, row) : sheetRowHidden(found, row);
  }

  look(sheet: number, row: number, column: number): ReturnType<FormulaHost['look']> {
    const found = this.sheet(sheet);
    const style =
      this.grid(sheet).at(row, column)?.style ?? this.book.formats.style(inheritedStyle(found, row, column));
    const own = found.columnWidths.get(column);
    // The padding is taken off before rounding: a stored 10.71 gives 10. The base width counts
    // characters without it, so it is added there first and the subtraction evens out: 8 stays 8.
    return {
      style,
      width: Math.round((own ?? found.defaultColumnWidth ?? found.baseColumnWidth + padding) - padding),
      defaultWidth: own === undefined,
    };
  }

  pivotCell(
    sheet: number,
    row: number,
    column: number,
    valueField: string,
    items: readonly WantedItem[],
  ): ReturnType<FormulaHost['pivotCell']> {
    return findPivotValue(this.book, this.sheet(sheet), { row, column }, valueField, items);
  }

  phonetic(sheet: number, row: number, column: number): string {
    const cell = this.grid(sheet).at(row, column);
    // Text that a formula gives has no reading of its own, and neither have numbers or errors.
    // Text without a stored reading stands for itself.
    if (typeof cell?.value !== 'string' || cell.valueType !== 's' || cell.formula !== undefined) return '';
    const stored = cell.sharedString;
    return (stored === undefined ? undefined : phoneticReadings(this.book).get(stored)) ?? cell.value;
  }

  get hasMacros(): boolean {
    return this.book.package.has('xl/vbaProject.bin');
  }

  placeOf(sheet: number): { readonly filePath: string; readonly name: string } {
    const { filePath = '' } = this.#options;
    if (!isLinked(sheet)) return { filePath, name: this.sheetName(sheet) };
    const { book, name } = this.#linked[-sheet - 1]!;
    const file = readLinkedFile(book.target);
    // Falls back to the name that the linked book itself carries when its target can't be turned
    // into a path.
    const path = file && linkedFilePath(file, filePath || null);
    return { filePath: path ?? book.file, name };
  }

  now(): number {
    const now = this.#options.now?.() ?? new Date();
    // Months of a Date count from 0, those of the serial from 1. The getters give local time, so
    // the day changes at local midnight.
    const day = serialFromYmd(this.dateSystem, now.getFullYear(), now.getMonth() + 1, now.getDate()) ?? 0;
    const time =
      now.getHours() * 3600 + now.getMinutes() * 60 + now.getSeconds() + now.getMilliseconds() / 1000;
    // The time is the fraction of the day: 18:00 is 64,800 of 86,400 seconds and adds 0.75.
    return day + time / 86_400;
  }

  random(): number {
    return this.#options.random?.() ?? Math.random();
  }
}

/** Of a range that was read there, only cells with a value are kept: INDEX may lead to one of the others. */
function isBlank({ cells, unread, ranges }: LinkedSheet, area: Range): boolean {
  // Must come first: a noted range may overlap an unread one, and its missing values there are
  // unknown, not blank.
  if (unread.some(each => rangesMeet(each, area))) return false;
  const isRead = (range: Range) =>
    cells.entries().some(([row, held]) => held.keys().some(column => rangeHolds(range, row, column)));
  // A range counts as read if at least one value was kept in it. With A1:A10 noted and values in
  // A1 and A3, A2 is blank; had nothing been kept in A1:A10, A2 would be unknown.
  return ranges.values().some(range => isWithin(area, range) && isRead(range));
}

function linkedBounds(cells: LinkedCells): { readonly rows: number; readonly columns: number } {
  // Without cells both stay 0, as rows and columns count from 1.
  let [rows, columns] = [0, 0];
  for (const [row, held] of cells) {
    rows = Math.max(rows, row);
    for (const column of held.keys()) columns = Math.max(columns, column);
  }
  return { rows, columns };
}
