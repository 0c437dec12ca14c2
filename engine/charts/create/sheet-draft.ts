// Cells behind a chart on their way into a workbook of its own.
import type { DataCell, DataFormats, DataTable } from './default-data.ts';

/** More cells than that don't come along. */
const mostCells = 200_000;

export class SheetDraft {
  readonly #table: DataCell[][] = [];
  readonly #formats: (string | null)[][] = [];

  get table(): DataTable {
    return this.#table;
  }

  /** Number formats by place, with nothing for the usual one. */
  get formats(): DataFormats {
    return this.#formats;
  }

  static holds = (row: number, column: number): boolean => row * column <= mostCells;

  put(row: number, column: number, value: DataCell, format = 'General'): void {
    place(this.#table, row, column, value);
    if (format !== 'General') place(this.#formats, row, column, format);
  }
}

function place<Value>(lines: (Value | null)[][], row: number, column: number, value: Value): void {
  while (lines.length < row) lines.push([]);
  const line = lines[row - 1]!;
  while (line.length < column) line.push(null);
  line[column - 1] = value;
}
