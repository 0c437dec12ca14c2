// Copied cells on their way to another workbook: what they hold and how they look, without anything of their own one.
import { stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { commonRange, lastColumn, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cell-grid.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import { changedSheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { CarriedBelongings } from './belongings.ts';
import { carriedBelongings } from './carried-belongings.ts';
import { type CopiedCells, sourceSheet } from './copied-cells.ts';
import type { Placement } from './placement.ts';

/** Plain records, which can be sent from one worker to another. */
export interface CarriedCells {
  readonly range: Range;
  readonly gathered?: Placement;
  readonly cells: readonly Cell[];
  readonly merges: readonly Range[];
  readonly columnWidths: readonly LineRun<number>[];
  readonly carried: CarriedBelongings;
  /** Where they lie, for documents that shall follow them. A workbook that was never saved has no path. */
  readonly from?: { readonly name: string; readonly filePath: string; readonly sheet: string };
}

/** Formulas that name other cells of their workbook, such as those of other sheets, become their values. */
export function carriedCells(copied: CopiedCells, options: EditorOptions = {}): CarriedCells {
  const source = sourceSheet(copied);
  const { range, gathered } = copied;
  const cells: Cell[] = [];
  const used = commonRange(range, { top: 1, left: 1, bottom: source.cells.rowsEnd, right: lastColumn });
  if (used) source.cells.forEachIn(used, cell => cells.push(withoutBook(cell)));
  const { merges, columnWidths } = source;
  const carried = carriedBelongings(copied, options);
  return { range, cells, merges, columnWidths: columnWidths.runs(), carried, ...(gathered && { gathered }) };
}

function withoutBook({ sharedString, dataTable, valueMetadata, richText, ...own }: Cell): Cell {
  // Stored fonts name colors of their workbook's theme.
  const runs = richText?.map(({ stored, ...run }) => run);
  const cell: Cell = runs ? { ...own, richText: runs } : own;
  if (cell.formula === undefined || standsAlone(cell.formula)) return cell;
  const { formula, array, uncached, ...plain } = cell;
  return plain;
}

/** The cells as if they had been copied from a sheet of this workbook. */
export function arrivedCells(
  book: Workbook,
  { range, gathered, cells, merges, columnWidths, carried }: CarriedCells,
): CopiedCells {
  const [home] = book.sheets;
  const { formats } = book;
  const grid = new CellGrid(home.cells.tables);
  const known = new Map<Cell['style'], number>();
  for (const cell of cells) {
    const { style } = cell;
    let styleIndex = known.get(style);
    if (styleIndex === undefined) {
      styleIndex = formats.add(0, stylePatchOf(style), () => style);
      known.set(style, styleIndex);
    }
    grid.set({ ...cell, styleIndex, style: formats.style(styleIndex) });
  }
  const id = Math.min(0, ...book.sheets.map(sheet => sheet.id)) - 1;
  const sheet = changedSheet(home, {
    id,
    part: '',
    cells: grid,
    merges,
    columnWidths: LineMap.of(columnWidths),
    tables: [],
  });
  return {
    book: { ...book, sheets: [...book.sheets, sheet] },
    sheet: id,
    range,
    cut: false,
    ...(gathered && { gathered }),
    carried,
  };
}
