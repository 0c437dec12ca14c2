// Which rows and cells of a sheet differ from what its part holds.
import { lastRow } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { movedCells } from '#xlsx/model/cells/moved-cells.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { LineShift, Sheet } from '#xlsx/model/sheet.ts';
import type { MovedLines } from './moved-lines.ts';

/** What a row says of itself beside its cells. */
export const rowFields = [
  'rowHeights',
  'customHeights',
  'hiddenRows',
  'rowStyles',
  'rowOutline',
  'collapsedRows',
] as const;

/** The rows of a sheet as its part holds them, at the places where they stand now. */
export type StoredState = Pick<Sheet, 'cells' | 'columnStyles' | (typeof rowFields)[number]>;

/** A row that isn't as it is stored. */
export interface ChangedRow {
  readonly row: number;
  /** Those of the cells that differ, in ascending order, stand here from `from` to before `to`. */
  readonly columns: Uint16Array;
  readonly from: number;
  readonly to: number;
  /** It says something else of itself. */
  readonly saysOther: boolean;
}

/** More than there are columns; the row's own fields count as column 0. */
const placesPerRow = 2 ** 15;

/** The cells that differ from the stored ones: often all of a large sheet, so they are told by their places alone. */
export class ChangedCells {
  /** Of these, the cells that hold a formula now, or another one. */
  readonly formulas: Cell[] = [];
  #places = new Float64Array(1024);
  #count = 0;
  #sorted = 0;

  get size(): number {
    return this.#count;
  }

  add(row: number, column: number): void {
    if (this.#count === this.#places.length) {
      const larger = new Float64Array(this.#count * 2);
      larger.set(this.#places);
      this.#places = larger;
    }
    this.#places[this.#count++] = row * placesPerRow + column;
  }

  /** Puts in order what came since the last call: small steps are quicker than one at the end. */
  sortLatest(): void {
    this.#places.subarray(this.#sorted, this.#count).sort();
    this.#sorted = this.#count;
  }

  /** From top to bottom. Nothing may be added meanwhile. */
  *rows(): Generator<ChangedRow> {
    const places = this.#places.subarray(0, this.#count);
    if (!isAscending(places)) places.sort();
    const columns = new Uint16Array(places.length);
    let to = 0;
    for (let at = 0; at < places.length; ) {
      const row = Math.floor(places[at] / placesPerRow);
      const start = row * placesPerRow;
      const saysOther = places[at] === start;
      const from = to;
      for (; places[at] < start + placesPerRow; at++) {
        if (places[at] > start && places[at] !== places[at - 1]) columns[to++] = places[at] - start;
      }
      yield { row, columns, from, to, saysOther };
    }
  }
}

function isAscending(places: Float64Array): boolean {
  for (let at = 1; at < places.length; at++) if (places[at] < places[at - 1]) return false;
  return true;
}

/** `opened` is the sheet as its part holds it. */
export function storedState(
  opened: Sheet,
  shifts: readonly LineShift[],
  rows: MovedLines,
  columns: MovedLines,
): StoredState {
  if (shifts.length === 0) return opened;
  const { cells } = opened;
  const columnOf = columns.areInPlace ? undefined : (column: number) => columns.now(column);
  const fields = rowFields.map(name => {
    const moved = shifts.reduce(
      (map, { axis, at, count }) => {
        if (axis === 'column') return map;
        if (count < 0) return map.removed(at, -count);
        // Rows that were pushed off the sheet don't come back when others are deleted.
        return map.inserted(at, count).patch([{ from: lastRow + 1, to: lastRow + count, value: undefined }]);
      },
      opened[name] as LineMap<number | true>,
    );
    return [name, moved];
  });
  const moved = columnOf
    ? movedCells(cells, rows.moves(cells.rowsEnd - 1), columnOf)
    : shifts
        .filter(({ axis }) => axis === 'row')
        .reduce((grid, { at, count }) => grid.withShiftedRows(at, count, cell => cell), cells);
  const columnStyles = shifts
    .filter(({ axis }) => axis === 'column')
    .reduce(
      (map, { at, count }) => (count < 0 ? map.removed(at, -count) : map.inserted(at, count)),
      opened.columnStyles,
    );
  return { ...Object.fromEntries(fields), columnStyles, cells: moved };
}

/** Whether two cells are stored alike, wherever they stand. */
function sameContent(one: Cell, other: Cell): boolean {
  return (
    one.value === other.value &&
    one.styleIndex === other.styleIndex &&
    one.formula === other.formula &&
    one.valueType === other.valueType &&
    one.sharedString === other.sharedString &&
    one.valueMetadata === other.valueMetadata &&
    sameRecord(one.richText, other.richText) &&
    sameRecord(one.array, other.array) &&
    sameRecord(one.dataTable, other.dataTable)
  );
}

function sameRecord(one: unknown, other: unknown): boolean {
  return one === other || (!!one && !!other && JSON.stringify(one) === JSON.stringify(other));
}

export function hasSameFormula(now: Cell | undefined, then: Cell | undefined): boolean {
  return now?.formula !== undefined && now.formula === then?.formula && sameRecord(now.array, then.array);
}

/** What the changes of a sheet mean for the file around it. */
export interface ChangesSeen {
  /** Gets cells that hold a formula or aren't plain, or did so. */
  record(now: Cell | undefined, before: Cell | undefined): void;
  /** A plain cell no longer shows a stored text. */
  textGone(): void;
}

/** Without a stored state every cell is new. */
export function* changedCells(
  sheet: Sheet,
  stored: StoredState | undefined,
  seen: ChangesSeen,
): Generator<undefined, ChangedCells> {
  const changed = new ChangedCells();
  const { cells } = sheet;
  const before = stored?.cells ?? new CellGrid(cells.tables);
  const visitRecord = (now: Cell | undefined, then: Cell | undefined) => {
    if (now && then && sameContent(now, then)) return;
    const { row, column } = (now ?? then)!;
    seen.record(now, then);
    if (now?.formula !== undefined && !hasSameFormula(now, then)) changed.formulas.push(now);
    changed.add(row, column);
  };
  const visitPlain = (row: number, column: number) => {
    const text = before.sharedTextAt(row, column);
    if (text !== undefined && text !== cells.sharedTextAt(row, column)) seen.textGone();
    changed.add(row, column);
  };
  for (const _ of cells.visitingChanges(before, visitRecord, visitPlain)) {
    changed.sortLatest();
    yield;
  }
  for (const name of rowFields) {
    const now = sheet[name] as LineMap<unknown>;
    const then = stored?.[name] as LineMap<unknown> | undefined;
    if (now !== then) for (const row of differingLines(now, then)) changed.add(row, 0);
  }
  if (stored) addUnformatted(changed, sheet, stored);
  return changed;
}

/** Where a row or column got a format, its cells without one must say so. */
function addUnformatted(
  changed: ChangedCells,
  { cells, rowStyles, columnStyles }: Sheet,
  before: StoredState,
): void {
  const add = ({ row, column, styleIndex }: Cell) => {
    if (styleIndex === 0) changed.add(row, column);
  };
  for (const row of newlyFormatted(rowStyles, before.rowStyles)) cells.forEachInRows(row, row + 1, add);
  const columns = newlyFormatted(columnStyles, before.columnStyles);
  if (columns.size === 0) return;
  const area = { top: 1, left: Math.min(...columns), bottom: cells.rowsEnd - 1, right: Math.max(...columns) };
  cells.forEachIn(area, cell => {
    if (columns.has(cell.column)) add(cell);
  });
}

function newlyFormatted(now: LineMap<number>, before: LineMap<number>): ReadonlySet<number> {
  if (now === before) return new Set();
  return new Set([...differingLines(now, before)].filter(line => now.get(line) && !before.get(line)));
}

/** The lines that have another value in one map than in the other. */
function* differingLines(now: LineMap<unknown>, before: LineMap<unknown> | undefined): Generator<number> {
  for (const [map, other] of [
    [now, before],
    [before, now],
  ]) {
    for (const { from, to, value } of map?.runs() ?? []) {
      for (let line = from; line <= to; line++) if (other?.get(line) !== value) yield line;
    }
  }
}
