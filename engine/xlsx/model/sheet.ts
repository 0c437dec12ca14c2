// One worksheet of an open workbook. Sheets are values: the editor gives a new version with each step.

import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { type Position, type Range, rangeHolds } from './address.ts';
import type { LineMap } from './line-map.ts';

export type SheetVisibility = 'visible' | 'hidden' | 'veryHidden';

/** The style of a table, and which of its parts are set off. */
export interface TableLook {
  readonly style: string;
  readonly rowStripes: boolean;
  readonly columnStripes: boolean;
  readonly firstColumn: boolean;
  readonly lastColumn: boolean;
}

/** A table (a list with headers) of a worksheet, as formulas refer to it. */
export interface Table {
  readonly name: string;
  /** The part that defines it. */
  readonly part: string;
  /** Headers and totals included. */
  readonly range: Range;
  readonly headerRows: number;
  readonly totalsRows: number;
  /** Its own filter leaves rows out. */
  readonly filtered: boolean;
  /** From left to right. */
  readonly columns: readonly string[];
  /** Nothing for a table without a style. */
  readonly look?: TableLook;
}

/** Frozen columns and rows, and the first of them where the window was scrolled when it froze. */
export interface FrozenPanes {
  readonly columns: number;
  readonly rows: number;
  readonly top: number;
  readonly left: number;
}

/** How a sheet is looked at: as one plain, as the pages that will be printed, or with frames around these. */
export type ViewMode = 'normal' | 'pageLayout' | 'pageBreakPreview';

/** What the sheet's window remembers. It is saved, but undo never takes it back. */
export interface SheetView {
  readonly frozen?: FrozenPanes;
  /** Panes that scroll on their own, split at a distance in twentieths of a point. */
  readonly split?: { readonly x: number; readonly y: number };
  readonly showFormulas: boolean;
  readonly showGridlines: boolean;
  readonly showHeadings: boolean;
  readonly showZeros: boolean;
  /** The buttons of grouped rows and columns. */
  readonly showOutline: boolean;
  readonly rightToLeft: boolean;
  readonly mode: ViewMode;
  /** In percent. */
  readonly zoom: number;
  /** What the other ways of looking at it were last zoomed to. */
  readonly zooms: Readonly<Partial<Record<ViewMode, number>>>;
  /** The first cell that is seen; with panes, that of the top left one. */
  readonly topLeft: Position;
  /** With panes: the first cell of the bottom right one. */
  readonly paneTopLeft?: Position;
  readonly activeCell: Position;
  readonly selection: readonly Range[];
  /** Slicers that were scrolled, with the first item in view, and timelines with the first day. */
  readonly scrolledFrames?: Readonly<Record<string, number>>;
}

/** What may be done on a protected sheet; the names are those of the file format. */
export const protectionOptions = [
  'objects',
  'scenarios',
  'formatCells',
  'formatColumns',
  'formatRows',
  'insertColumns',
  'insertRows',
  'insertHyperlinks',
  'deleteColumns',
  'deleteRows',
  'selectLockedCells',
  'sort',
  'autoFilter',
  'pivotTables',
  'selectUnlockedCells',
] as const;

export type ProtectionOption = (typeof protectionOptions)[number];

/** A check of a password: a salted hash, or the short one of old files. */
export interface PasswordVerifier {
  readonly algorithmName?: string;
  readonly hashValue?: string;
  readonly saltValue?: string;
  readonly spinCount?: number;
  /** Four hexadecimal digits. */
  readonly legacy?: string;
}

/** Cells of a protected sheet that some people may change, most often after a password. */
export interface EditRange {
  readonly name: string;
  readonly ranges: readonly Range[];
  readonly password?: PasswordVerifier;
  /** Only named people of a network may, which can't be checked here. */
  readonly restricted: boolean;
}

export interface SheetProtection {
  readonly allow: Readonly<Record<ProtectionOption, boolean>>;
  readonly password?: PasswordVerifier;
  readonly ranges: readonly EditRange[];
}

export interface OutlineSettings {
  readonly summaryBelow: boolean;
  readonly summaryRight: boolean;
}

/** Whole rows or columns inserted before line `at`, or deleted from it on where `count` is below 0. */
export interface LineShift {
  readonly axis: 'row' | 'column';
  readonly at: number;
  readonly count: number;
}

/** What every tab has, whatever it shows. */
export interface TabEntry {
  /** Stays the same through all versions, also when the sheet is renamed or moved: the stored `sheetId`. */
  readonly id: number;
  readonly name: string;
  /** The name of its part. */
  readonly part: string;
  /** Its place among all tabs, chart sheets included, from 0. */
  readonly tab: number;
  readonly state: SheetVisibility;
  readonly tabColor?: string;
}

export interface Sheet extends TabEntry {
  readonly cells: CellGrid;
  readonly merges: readonly Range[];
  readonly tables: readonly Table[];
  readonly view: SheetView;
  /** Nothing for a sheet that anybody may change. */
  readonly protection?: SheetProtection;
  /** In characters of the Normal font, padding included; nothing follows `baseColumnWidth`. */
  readonly defaultColumnWidth?: number;
  /** In characters, without padding. */
  readonly baseColumnWidth: number;
  /** In points. */
  readonly defaultRowHeight: number;
  /** Rows without a height of their own are hidden. */
  readonly rowsHiddenByDefault: boolean;
  /** Somebody chose the default height: rows without a height of their own are never fitted to their content. */
  readonly defaultHeightIsChosen: boolean;
  /** A filter is applied, so that hidden rows are those that it left out. */
  readonly filtered: boolean;
  /** Stored heights in points. */
  readonly rowHeights: LineMap<number>;
  /** The rows whose height somebody chose: these are never fitted to their content. */
  readonly customHeights: LineMap<true>;
  /** Stored widths in characters, padding included. */
  readonly columnWidths: LineMap<number>;
  /** The columns whose width was fitted to their content: an entry may still make them wider. */
  readonly fittedColumns: LineMap<true>;
  readonly hiddenRows: LineMap<true>;
  readonly hiddenColumns: LineMap<true>;
  /** The format that the row's, or column's, cells without a record have: an index of the workbook's `formats`. */
  readonly rowStyles: LineMap<number>;
  readonly columnStyles: LineMap<number>;
  /** Outline levels from 1 to 7. */
  readonly rowOutline: LineMap<number>;
  readonly columnOutline: LineMap<number>;
  /** The lines that carry the plus sign of a closed group. */
  readonly collapsedRows: LineMap<true>;
  readonly collapsedColumns: LineMap<true>;
  readonly outlineSettings: OutlineSettings;
  /** The id of the sheet whose stored rows this one's part holds, where the sheet began as a copy. */
  readonly copyOf?: number;
  /** The shifts since the part was read, in order: a save finds by them where the part holds a row. */
  readonly shifts?: readonly LineShift[];
}

/** The table that the cell belongs to, also as one of its headers or totals. */
export function tableAt({ tables }: Pick<Sheet, 'tables'>, row: number, column: number): Table | undefined {
  return tables.find(({ range }) => rangeHolds(range, row, column));
}

/** Whether the row shows nothing: it is hidden, or has no height. */
export function sheetRowHidden(sheet: Sheet, row: number): boolean {
  const height = sheet.rowHeights.get(row);
  return sheet.hiddenRows.has(row) || height === 0 || (height === undefined && sheet.rowsHiddenByDefault);
}

/** Whether a filter, of the sheet or of a table, leaves the row out. */
export function sheetRowFiltered(sheet: Sheet, row: number): boolean {
  if (!sheetRowHidden(sheet, row)) return false;
  return (
    sheet.filtered ||
    sheet.tables.some(({ filtered, range }) => filtered && row >= range.top && row <= range.bottom)
  );
}

/** Whether the column shows nothing: it is hidden, or has no width. */
export function sheetColumnHidden(sheet: Sheet, column: number): boolean {
  return sheet.hiddenColumns.has(column) || sheet.columnWidths.get(column) === 0;
}

/**
 * The sheet with some fields changed. Use this in place of a spread: the content of a sheet that nobody looked at yet
 * stays unread.
 */
export function changedSheet(sheet: Sheet, changes: Partial<Sheet>): Sheet {
  return Object.defineProperties(
    {},
    {
      ...Object.getOwnPropertyDescriptors(sheet),
      ...Object.getOwnPropertyDescriptors(changes),
    },
  ) as Sheet;
}

/** Names a sheet by any of its versions, or by its id. */
export type SheetRef = Pick<Sheet, 'id'> | number;

/** The rows above the totals, as a filter covers them. */
export const aboveTotals = ({ range, totalsRows }: Pick<Table, 'range' | 'totalsRows'>): Range => ({
  ...range,
  bottom: range.bottom - totalsRows,
});

/** The rows between headers and totals. */
export const bodyOf = (table: Pick<Table, 'range' | 'headerRows' | 'totalsRows'>): Range => ({
  ...aboveTotals(table),
  top: table.range.top + table.headerRows,
});
