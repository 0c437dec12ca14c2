// Which rows and cells of a sheet differ from what its part holds.
import { lastRow } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import { movedCells } from '#xlsx/model/moved-cells.ts';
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
export type StoredState = Pick<Sheet, 'cells' | (typeof rowFields)[number]>;

/** The cells of a row that differ from the stored ones, by column; nothing for one that is gone. */
export type ChangedCells = Map<number, Cell | undefined>;
export type ChangedRows = Map<number, ChangedCells>;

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
  return { ...Object.fromEntries(fields), cells: movedCells(cells, rows.moves(cells.rowsEnd - 1), columnOf) };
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

/** Calls `seen` with each change of a cell. Without a stored state every cell is new. */
export function* changedRows(
  sheet: Sheet,
  stored: StoredState | undefined,
  seen: (now: Cell | undefined, before: Cell | undefined) => void,
): Generator<undefined, ChangedRows> {
  const changed: ChangedRows = new Map();
  const rowOf = (row: number) => {
    let cells = changed.get(row);
    if (!cells) changed.set(row, (cells = new Map()));
    return cells;
  };
  if (stored) {
    yield* sheet.cells.visitingChanges(stored.cells, (now, before) => {
      if (now && before ? sameContent(now, before) : !now && !before) return;
      const { row, column } = (now ?? before)!;
      seen(now, before);
      rowOf(row).set(column, now);
    });
  } else {
    sheet.cells.forEach(cell => {
      seen(cell, undefined);
      rowOf(cell.row).set(cell.column, cell);
    });
  }
  for (const name of rowFields) {
    const now = sheet[name] as LineMap<unknown>;
    const before = stored?.[name] as LineMap<unknown> | undefined;
    if (now !== before) for (const row of differingLines(now, before)) rowOf(row);
  }
  return changed;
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
