// The workbook behind a chart of a slide or Word page, as charts need it. The engine of workbooks stands further down, so
// whoever knows both hands it in, as with codecs.

import type { SeriesSource } from '#charts/data/series-source.ts';
import type { CellsChange } from '#charts/edit/chart-edit.ts';
import type { NamedCell } from '#charts/edit/named-cells.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import type { DataFormats, DataTable } from './default-data.ts';
import type { PlacedChart } from './followed-chart.ts';

export interface ChartWorkbooks {
  /** The cells of a stored workbook. What is hidden there is left out, unless the chart shows it all the same. */
  readonly cellsOf: (workbook: Uint8Array, showsHidden?: boolean) => ReadCells;
  /** The charts with this name, on any of its sheets; all without one. */
  readonly chartsNamed: (workbook: Uint8Array, name?: string) => readonly PlacedChart[];
  /** The name of its sheet, where it has no other one. */
  readonly onlySheet: (workbook: Uint8Array) => string | undefined;
  /** As `named` of those who type references; `sheet` is meant where they name none. */
  readonly referenceOf: (workbook: Uint8Array, text: string, sheet?: string) => string | undefined;
  /** The workbook with other numbers or formulas behind points. */
  readonly changeCells: (
    workbook: Uint8Array,
    sources: readonly SeriesSource[],
    change: CellsChange,
    showsHidden?: boolean,
  ) => Uint8Array;
  /** The workbook with other names in these cells; formulas and numbers stay. */
  readonly nameCells: (
    workbook: Uint8Array,
    cells: readonly NamedCell[],
    showsHidden?: boolean,
  ) => Uint8Array;
  /** A workbook of one sheet with this table in its corner. */
  readonly create: (
    sheet: string,
    table: DataTable,
    formats?: DataFormats,
    hidden?: HiddenLines,
  ) => Uint8Array;
}

/** Rows and columns by their numbers. */
export interface HiddenLines {
  readonly rows: readonly number[];
  readonly columns: readonly number[];
}

let inUse: ChartWorkbooks | undefined;

/** Has this thread open the workbooks behind charts by these means. */
export function setChartWorkbooks(workbooks: ChartWorkbooks): void {
  inUse = workbooks;
}

export function chartWorkbooks(): ChartWorkbooks {
  if (!inUse) throw new Error('Nothing here can open the workbook behind a chart');
  return inUse;
}

export const workbookType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
