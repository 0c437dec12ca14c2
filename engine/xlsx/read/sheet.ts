// Reads one worksheet. Its part is inflated and read when somebody first asks for more than the sheet's name.
import { finished, type Paced } from '#core/bytes/paced.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { isSingleCell, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { PackedRows } from '#xlsx/model/cells/packed-rows.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { readingSheetData, type StoredRow } from './cells/sheet-data.ts';
import { CellRecords, type CellSource } from './cells/stored-cells.ts';
import { noteMissingEntries } from './repair/missing-entries.ts';
import { readSheetShell, type SheetShell, splitSheet } from './sheet-shell.ts';
import { type ColorSource, readColor } from './styles/colors.ts';
import { readTables } from './tables.ts';

/**
 * What comes from the rows themselves, as `SheetShell` is what comes from around them. Together
 * they make up the content that `readSheet` keeps.
 */
type Rows = Pick<
  Sheet,
  'cells' | 'rowHeights' | 'customHeights' | 'hiddenRows' | 'rowStyles' | 'rowOutline' | 'collapsedRows'
>;

export type SheetEntry = Pick<Sheet, 'id' | 'name' | 'part' | 'tab' | 'state'>;

/** The sheet of an entry in the workbook's list. Reading its other fields may fail with `MalformedXmlError`. */
export function readSheet(entry: SheetEntry, source: OfficePackage, cells: CellSource): Sheet {
  // Shared by the getters below and by the paced reader registered at the end.
  let content: (SheetShell & Rows) | undefined;
  // Kept apart from `content`, so asking for tables doesn't read the cells, nor the other way
  // round.
  let tables: Sheet['tables'] | undefined;
  // The first field asked for reads the whole part in one go, and later ones take from that
  // result. If reading throws, nothing is assigned, so the next access tries again and can throw
  // again.
  const read = () => (content ??= finished(readingContent(source, entry.part, cells)));
  // Fields are getters to put off the reading. Spreading or copying this object runs all of them,
  // which reads the sheet at once and gives a copy that `readers` doesn't know.
  const sheet: Sheet = {
    ...entry,
    get tables() {
      return (tables ??= readTables(source, entry.part));
    },
    get cells() {
      return read().cells;
    },
    // Needs only the head of the part and leaves `content` alone. It isn't kept, so each access
    // looks the color up again.
    get tabColor() {
      return storedTabColor(source, entry.part, cells.fonts.colors);
    },
    get merges() {
      return read().merges;
    },
    get view() {
      return read().view;
    },
    get protection() {
      return read().protection;
    },
    get defaultColumnWidth() {
      return read().defaultColumnWidth;
    },
    get baseColumnWidth() {
      return read().baseColumnWidth;
    },
    get defaultRowHeight() {
      return read().defaultRowHeight;
    },
    get rowsHiddenByDefault() {
      return read().rowsHiddenByDefault;
    },
    get defaultHeightIsChosen() {
      return read().defaultHeightIsChosen;
    },
    get filtered() {
      return read().filtered;
    },
    get rowHeights() {
      return read().rowHeights;
    },
    get customHeights() {
      return read().customHeights;
    },
    get columnWidths() {
      return read().columnWidths;
    },
    get fittedColumns() {
      return read().fittedColumns;
    },
    get hiddenRows() {
      return read().hiddenRows;
    },
    get hiddenColumns() {
      return read().hiddenColumns;
    },
    get rowStyles() {
      return read().rowStyles;
    },
    get columnStyles() {
      return read().columnStyles;
    },
    get rowOutline() {
      return read().rowOutline;
    },
    get columnOutline() {
      return read().columnOutline;
    },
    get collapsedRows() {
      return read().collapsedRows;
    },
    get collapsedColumns() {
      return read().collapsedColumns;
    },
    get outlineSettings() {
      return read().outlineSettings;
    },
  };
  // The same reading, but handing its pauses to the caller. The result lands in `content`, so the
  // getters answer from it afterwards; if it is already there, nothing is read.
  readers.set(sheet, function* () {
    content ??= yield* readingContent(source, entry.part, cells);
  });
  return sheet;
}

/** The tab's color stands near the beginning, so that tabs can be drawn before their sheets are read. */
const beforeCells = 4096;

export function storedTabColor(source: OfficePackage, part: string, colors: ColorSource): string | undefined {
  // A new sheet has no part yet.
  if (!source.has(part)) return undefined;
  // The cut may fall inside a character, which this decoder replaces instead of throwing. A tag
  // that the cut breaks off doesn't match below and gives no color.
  const head = new TextDecoder().decode(source.partHead(part, beforeCells));
  const tag = /<(?:[\w.-]+:)?tabColor(\s[^>]*?)\/?>/.exec(head);
  // The tag is built anew without its prefix, because the head alone is no complete XML and the
  // prefix would be undeclared. From `<x:tabColor rgb="FF00B050"/>` only the attribute is taken
  // over, and the color is `#00B050`.
  return tag ? readColor(parseXmlText(`<tabColor${tag[1]}/>`), colors) : undefined;
}

/**
 * Keyed by the sheet object itself, and weakly, so an entry doesn't keep its sheet in memory.
 */
const readers = new WeakMap<Sheet, () => Paced<void>>();

/** Reads all of a sheet with pauses, as the workbook was opened with it. */
export function* readingSheet(sheet: Sheet): Paced<void> {
  // A sheet that didn't come from `readSheet` has no reader; the empty list then ends the
  // generator at once.
  yield* readers.get(sheet)?.() ?? [];
}

function* readingContent(source: OfficePackage, part: string, cells: CellSource): Paced<SheetShell & Rows> {
  const bytes = source.partPeek(part);
  const { shell: tree, dataStart, dataEnd } = splitSheet(bytes);
  // Must come before the rows, since the height of listed rows depends on what the shell says
  // about hidden ones.
  const shell = readSheetShell(tree);
  // Where rows are hidden unless the sheet lists them, those that it lists have a height.
  const listedHeight = shell.rowsHiddenByDefault ? shell.defaultRowHeight : undefined;
  // `largest` is no field of a sheet. It is split off here to be compared with the workbook's
  // tables.
  const { largest, ...rows } = yield* readingRows(bytes, dataStart, dataEnd, cells, listedHeight);
  noteMissingEntries(source.partVersion(part), largest, cells.tables);
  return { ...shell, ...rows };
}

function* readingRows(
  bytes: Uint8Array,
  from: number,
  to: number,
  source: CellSource,
  listedHeight: number | undefined,
): Paced<Rows & Pick<PackedRows, 'largest'>> {
  const rows: StoredRow[] = [];
  // Cells that the reader hands over one by one instead of packing them. They enter the grid after
  // the packed ones.
  const others: Cell[] = [];
  const records = new CellRecords(source);
  // Without `sheetData` both offsets are 0, so this reads an empty range and yields an empty grid.
  // Every row is asked for only when merely being listed gives a row its height.
  const packed = yield* readingSheetData(bytes, from, to, {
    everyRow: listedHeight !== undefined,
    row: row => rows.push(row),
    cell: cell => others.push(records.record(cell)),
  });
  const { largest } = packed;
  // The separately handled cells have to be counted into the largest indexes as well. A cell
  // without a shared string counts as -1, which can't raise the maximum above an index in use.
  for (const { styleIndex, sharedString = -1 } of others) {
    largest.style = Math.max(largest.style, styleIndex);
    largest.text = Math.max(largest.text, sharedString);
  }
  const cells = CellGrid.packed(source.tables, packed.finish());
  const filled: Range[] = [];
  for (const cell of others) {
    cells.set(cell);
    const range = cell.array?.range ?? cell.dataTable?.range;
    if (range) filled.push(range);
  }
  // Runs only after all cells are set. If A1 fills A1:A3, A2 and A3 may come later in the list,
  // and setting them after the marking would put unmarked cells back.
  for (const range of filled) markSpilled(cells, range);
  const runs = <T>(valueIn: (row: StoredRow) => T | undefined): LineMap<T> => {
    const found: LineRun<T>[] = [];
    for (const row of rows) {
      const value = valueIn(row);
      // Each row makes a run of its own length one; rows without a value make none.
      if (value !== undefined) found.push({ from: row.row, to: row.row, value });
    }
    return LineMap.of(found);
  };
  // A listed row without a height takes `listedHeight`, say 15, which is set only where unlisted
  // rows are hidden. False flags and outline level 0 are left out of their maps, while style 0
  // stays.
  return {
    largest,
    cells,
    rowHeights: runs(row => row.height ?? listedHeight),
    customHeights: runs(row => row.customHeight || undefined) as LineMap<true>,
    hiddenRows: runs(row => row.hidden || undefined) as LineMap<true>,
    rowStyles: runs(row => row.style),
    rowOutline: runs(row => row.outline || undefined),
    collapsedRows: runs(row => row.collapsed || undefined) as LineMap<true>,
  };
}

/** The cells that an array formula or a data table filled are stored as if somebody had typed their values. */
function markSpilled(cells: CellGrid, range: Range): void {
  // A formula that fills just its own cell has nothing spilled.
  if (isSingleCell(range)) return;
  const filled: Cell[] = [];
  cells.forEachIn(range, cell => {
    // Cells with a formula, among them the one that fills the range, keep their own standing.
    if (cell.formula === undefined) filled.push(cell);
  });
  // Done after the walk, so the grid isn't changed while `forEachIn` goes through it. A marked
  // copy takes the place of each cell.
  for (const cell of filled) cells.set({ ...cell, spilled: true });
}
