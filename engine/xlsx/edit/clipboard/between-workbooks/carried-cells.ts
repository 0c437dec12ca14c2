// Copied cells on their way to another workbook: what they hold and how they look, without anything of their own one.
import { linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import type {
  CarriedBelongings,
  CarriedReport,
  CarriedTable,
} from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { Placement } from '#xlsx/edit/clipboard/placement.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { EditorOptions } from '#xlsx/edit/workbook-editor.ts';
import { externalPlace } from '#xlsx/formula/language/book-names.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { type KnownThere, standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { leaveBookInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { renameTable } from '#xlsx/formula/rewrite/rename-table.ts';
import { commonRange, lastColumn, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import { changedSheet, type Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { arrivedBelongings } from './arrived-belongings.ts';
import { carriedBelongings } from './carried-belongings.ts';
import { arrivedHiding, type CarriedHiding, carriedHiding } from './carried-hiding.ts';
import { arrivedNames } from './carried-tables.ts';

/** Plain records, which can be sent from one worker to another. */
export interface CarriedCells {
  readonly range: Range;
  readonly gathered?: Placement;
  readonly ofColumns?: true;
  readonly cells: readonly Cell[];
  readonly merges: readonly Range[];
  readonly columnWidths: readonly LineRun<number>[];
  readonly rows: {
    readonly heights: readonly LineRun<number>[];
    readonly chosen: readonly LineRun<true>[];
    readonly usual: Pick<Sheet, 'defaultRowHeight' | 'defaultHeightIsChosen' | 'rowsHiddenByDefault'>;
  };
  readonly hiding: CarriedHiding;
  readonly carried: CarriedBelongings;
  /** They leave their workbook, and go on reading it: whether any of them reads what stays there. */
  readonly leaving?: {
    readonly readsBack: boolean;
    /** Where the links of their workbook lead, and the number of the one that leads where they arrive. */
    readonly links: readonly (string | undefined)[];
    readonly here?: string;
  };
  /** The names of all sheets of their workbook. */
  readonly sheets: readonly string[];
  /** Objects that lie on them, packed, and where the cells began on their sheet, in points. */
  readonly lying?: {
    readonly bytes: Uint8Array;
    readonly corner: { readonly x: number; readonly y: number };
  };
  /** Where they lie, for documents that shall follow them. A workbook that was never saved has no path. */
  readonly from?: { readonly name: string; readonly filePath: string; readonly sheet: string };
}

/** The cells with all that belongs to them; `arrivedCells` decides which formulas mean something there. */
export function carriedCells(copied: CopiedCells, options: EditorOptions = {}): CarriedCells {
  const source = sourceSheet(copied);
  const { range, gathered, ofColumns } = copied;
  const cells: Cell[] = [];
  const used = commonRange(range, { top: 1, left: 1, bottom: source.cells.rowsEnd, right: lastColumn });
  if (used) source.cells.forEachIn(used, cell => cells.push(withoutBook(cell)));
  const { merges, columnWidths, rowHeights, customHeights } = source;
  const { defaultRowHeight, defaultHeightIsChosen, rowsHiddenByDefault } = source;
  const carried = carriedBelongings(copied, options);
  const sheets = copied.book.sheets.map(({ name }) => name);
  return {
    range,
    cells,
    merges,
    columnWidths: columnWidths.runs(),
    rows: {
      heights: rowHeights.runs(),
      chosen: customHeights.runs(),
      usual: { defaultRowHeight, defaultHeightIsChosen, rowsHiddenByDefault },
    },
    hiding: carriedHiding(source),
    carried,
    sheets,
    ...(gathered && { gathered }),
    ...(ofColumns && { ofColumns }),
    ...(copied.cut && {
      leaving: {
        readsBack: readsBack(cells, source.name, range),
        links: linkedBooks(copied.book).map(link => link?.target),
      },
    }),
  };
}

function readsBack(cells: readonly Cell[], source: string, range: Range): boolean {
  const move = { source, home: source, range, target: range };
  return cells.some(({ formula = '' }) => {
    const [one, other] = [1, 2].map(link => leaveBookInFormula(formula, move, link));
    return one !== other;
  });
}

function withoutBook({ sharedString, dataTable, valueMetadata, richText, ...own }: Cell): Cell {
  // Stored fonts name colors of their workbook's theme.
  const runs = richText?.map(({ stored, ...run }) => run);
  return runs ? { ...own, richText: runs } : own;
}

/** Another version of a workbook has all its sheets; one sheet alone may have any name by chance. */
export function knownIn(
  { sheets, names }: Workbook,
  from: readonly string[],
  tables: readonly CarriedTable[] = [],
): KnownThere {
  const known = new Set(sheets.map(({ name }) => name.toLowerCase()));
  const isVersion = from.length > 1 && from.every(name => known.has(name.toLowerCase()));
  const named = new Set(
    names.filter(({ sheet }) => sheet === undefined).map(({ name }) => name.toLowerCase()),
  );
  const comes = (name: string) => tables.some(({ table }) => table.name.toLowerCase() === name.toLowerCase());
  return {
    sheet: prefix =>
      isVersion &&
      !isExternalPrefix(prefix) &&
      prefixSheets(prefix).every(name => known.has(name.toLowerCase())),
    name: name => named.has(name.toLowerCase()) || comes(name),
    table: name => (name === '' ? tables.length > 0 : comes(name)),
  };
}

/** Of the cells whose formulas name what the workbook doesn't have: there they become their values. */
export function lostFormulas(
  book: Workbook,
  { cells, sheets, carried, leaving }: CarriedCells,
): ReadonlySet<Cell> {
  const there = knownIn(book, sheets, carried.tables);
  const isReadable = (prefix: string) =>
    !isExternalPrefix(prefix) ||
    (leaving?.here !== undefined && externalPlace(prefix)?.book === leaving.here);
  const known = leaving ? { ...there, sheet: isReadable } : there;
  return new Set(cells.filter(({ formula }) => formula !== undefined && !standsAlone(formula, known)));
}

function asValue({ formula, array, uncached, ...plain }: Cell): Cell {
  return plain;
}

/** Data of a PivotTable whose cells lie in the workbook that it comes from. */
function withSource(report: CarriedReport, from: CarriedCells['from']): CarriedReport {
  if (report.elsewhere !== undefined || !from) return report;
  return { ...report, elsewhere: from.filePath ? linkedFileAddress(from.filePath, null) : from.name };
}

/** The cells as if they had been copied from a sheet of this workbook. Formulas that would mean nothing are values. */
export function arrivedCells(book: Workbook, copied: CarriedCells): CopiedCells {
  const { range, gathered, ofColumns, cells, merges, columnWidths, rows, hiding, carried } = copied;
  const lost = lostFormulas(book, copied);
  const [home] = book.sheets;
  const { formats } = book;
  const grid = new CellGrid(home.cells.tables);
  const known = new Map<Cell['style'], number>();
  const names = [...arrivedNames(book, carried.tables)];
  const follow = (formula: string) =>
    names.reduce((text, [before, name]) => renameTable(text, before, name), formula);
  const renamed = (cell: Cell) =>
    cell.formula === undefined || names.length === 0 ? cell : { ...cell, formula: follow(cell.formula) };
  const tables = carried.tables.map(({ table, root }) => {
    const own = cloneTree(root);
    changeFormulas(own, follow);
    return { table: { ...table, name: new Map(names).get(table.name) ?? table.name }, root: own };
  });
  for (const cell of cells) {
    const { style } = cell;
    let styleIndex = known.get(style);
    if (styleIndex === undefined) {
      const { font, ...look } = stylePatchOf(style);
      // The theme of this workbook may have other fonts.
      styleIndex = formats.add(0, { ...look, font: { ...font, scheme: null } }, () => style);
      known.set(style, styleIndex);
    }
    grid.set({
      ...(lost.has(cell) ? asValue(cell) : renamed(cell)),
      styleIndex,
      style: formats.style(styleIndex),
    });
  }
  const id = Math.min(0, ...book.sheets.map(sheet => sheet.id)) - 1;
  const sheet = changedSheet(home, {
    id,
    part: '',
    cells: grid,
    merges,
    columnWidths: LineMap.of(columnWidths),
    columnStyles: LineMap.of([]),
    rowHeights: LineMap.of(rows.heights),
    customHeights: LineMap.of(rows.chosen),
    rowStyles: LineMap.of([]),
    ...rows.usual,
    ...arrivedHiding(hiding),
    tables: tables.map(({ table }) => table),
  });
  return {
    book: { ...book, sheets: [...book.sheets, sheet] },
    sheet: id,
    range,
    cut: false,
    ...(gathered && { gathered }),
    ...(ofColumns && { ofColumns }),
    carried: {
      ...arrivedBelongings(carried, knownIn(book, copied.sheets, carried.tables)),
      tables,
      reports: carried.reports.map(each => withSource(each, copied.from)),
    },
  };
}
