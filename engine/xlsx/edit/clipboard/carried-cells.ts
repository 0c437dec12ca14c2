// Copied cells on their way to another workbook: what they hold and how they look, without anything of their own one.
import { stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { type KnownThere, standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { commonRange, lastColumn, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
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
  /** The names of all sheets of their workbook. */
  readonly sheets: readonly string[];
  /** Where they lie, for documents that shall follow them. A workbook that was never saved has no path. */
  readonly from?: { readonly name: string; readonly filePath: string; readonly sheet: string };
}

/** The cells with all that belongs to them; `arrivedCells` decides which formulas mean something there. */
export function carriedCells(copied: CopiedCells, options: EditorOptions = {}): CarriedCells {
  const source = sourceSheet(copied);
  const { range, gathered } = copied;
  const cells: Cell[] = [];
  const used = commonRange(range, { top: 1, left: 1, bottom: source.cells.rowsEnd, right: lastColumn });
  if (used) source.cells.forEachIn(used, cell => cells.push(withoutBook(cell)));
  const { merges, columnWidths } = source;
  const carried = carriedBelongings(copied, options);
  const sheets = copied.book.sheets.map(({ name }) => name);
  return {
    range,
    cells,
    merges,
    columnWidths: columnWidths.runs(),
    carried,
    sheets,
    ...(gathered && { gathered }),
  };
}

function withoutBook({ sharedString, dataTable, valueMetadata, richText, ...own }: Cell): Cell {
  // Stored fonts name colors of their workbook's theme.
  const runs = richText?.map(({ stored, ...run }) => run);
  return runs ? { ...own, richText: runs } : own;
}

/** Another version of a workbook has all its sheets; one sheet alone may have any name by chance. */
function knownIn({ sheets, names }: Workbook, from: readonly string[]): KnownThere {
  const known = new Set(sheets.map(({ name }) => name.toLowerCase()));
  const isVersion = from.length > 1 && from.every(name => known.has(name.toLowerCase()));
  const named = new Set(
    names.filter(({ sheet }) => sheet === undefined).map(({ name }) => name.toLowerCase()),
  );
  return {
    sheet: prefix =>
      isVersion &&
      !isExternalPrefix(prefix) &&
      prefixSheets(prefix).every(name => known.has(name.toLowerCase())),
    name: name => named.has(name.toLowerCase()),
  };
}

/** Of the cells whose formulas name what the workbook doesn't have: there they become their values. */
export function lostFormulas(book: Workbook, { cells, sheets }: CarriedCells): ReadonlySet<Cell> {
  const known = knownIn(book, sheets);
  return new Set(cells.filter(({ formula }) => formula !== undefined && !standsAlone(formula, known)));
}

function asValue({ formula, array, uncached, ...plain }: Cell): Cell {
  return plain;
}

/** The cells as if they had been copied from a sheet of this workbook. Formulas that would mean nothing are values. */
export function arrivedCells(book: Workbook, copied: CarriedCells): CopiedCells {
  const { range, gathered, cells, merges, columnWidths, carried } = copied;
  const lost = lostFormulas(book, copied);
  const [home] = book.sheets;
  const { formats } = book;
  const grid = new CellGrid(home.cells.tables);
  const known = new Map<Cell['style'], number>();
  for (const cell of cells) {
    const { style } = cell;
    let styleIndex = known.get(style);
    if (styleIndex === undefined) {
      const { font, ...look } = stylePatchOf(style);
      // The theme of this workbook may have other fonts.
      styleIndex = formats.add(0, { ...look, font: { ...font, scheme: null } }, () => style);
      known.set(style, styleIndex);
    }
    grid.set({ ...(lost.has(cell) ? asValue(cell) : cell), styleIndex, style: formats.style(styleIndex) });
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
