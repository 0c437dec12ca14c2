// Slicers: frames over a sheet whose buttons filter a column of a table, or a field of PivotTables.
import { attr, attrIfAny, booleanAttr, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { bodyOf, type Sheet, type Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { usualCaptions } from '#xlsx/pivots/layout/captions.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { cacheOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { connectedReports, framesOn, type StoredFrame, scrolledTo } from './frame-parts.ts';

/**
 * Finds a slicer by name and lists its buttons. slicerNamed joins what the sheet's list says about
 * the frame with what the cache says about its source, and settles whether that is a column of a
 * table or a field of PivotTables. slicerItems then branches on that kind: a table's items are
 * gathered from its cells and its filter, while those of PivotTables are listed in the cache
 * together with their state. A Slicer holds no items itself, so they have to be asked for again
 * after a change.
 */
interface SlicerFrame {
  readonly name: string;
  readonly caption: string;
  readonly columns: number;
  /** The height of a button in points. */
  readonly rowHeight: number;
  readonly showsCaption: boolean;
  /** The first item in view. */
  readonly start: number;
  readonly style: string;
  readonly cachePart: string;
  /** The column or field that it filters. */
  readonly source: string;
}

export interface TableSlicer extends SlicerFrame {
  readonly kind: 'table';
  /** The sheet with the table, which may be another one. */
  readonly sheet: Sheet;
  readonly table: Table;
  /** The column's place in the table. */
  readonly column: number;
}

export interface PivotSlicer extends SlicerFrame {
  readonly kind: 'pivot';
  /** All PivotTables that it filters; they share their data. */
  readonly reports: readonly ReportPlace[];
}

export type Slicer = TableSlicer | PivotSlicer;

export interface SlicerItem {
  readonly label: string;
  readonly isChosen: boolean;
  /** Other filters leave nothing of it. */
  readonly isEmpty: boolean;
  /** It stands for empty cells. */
  readonly isBlank: boolean;
}

/**
 * Heights are stored in EMU: 241300 / 12700 gives the usual 19 points.
 */
const emuPerPoint = 12_700;
const usualRowHeight = 19;

/** The slicer of that name; nothing for one that filters nothing in this workbook. */
export function slicerNamed(book: Workbook, home: Pick<Sheet, 'part'>, name: string): Slicer | undefined {
  const stored = framesOn(book, home, 'slicer').find(each => each.name === name);
  return stored && readSlicer(book, stored, scrolledTo(book, home, name));
}

function readSlicer(
  book: Workbook,
  { name, node, cachePart, cache }: StoredFrame,
  scrolled: number | undefined,
): Slicer | undefined {
  // Stored numbers are brought into range here, so that the layout gets at least one column, a
  // height of at least 1 and no negative start. A scroll position from the open window goes before
  // the stored startItem.
  const frame = {
    name,
    caption: attrIfAny(node, 'caption') ?? name,
    columns: Math.max(Math.round(numberAttr(node, 'columnCount', 1)), 1),
    rowHeight: Math.max(numberAttr(node, 'rowHeight', usualRowHeight * emuPerPoint) / emuPerPoint, 1),
    showsCaption: booleanAttr(node, 'showCaption') ?? true,
    start: Math.max(scrolled ?? numberAttr(node, 'startItem', 0), 0),
    style: attr(node, 'style'),
    cachePart,
    source: attr(cache, 'sourceName'),
  };
  const place = descendants(cache, 'tableSlicerCache')[0];
  if (place) {
    const filtered = filteredColumn(book, place);
    return filtered && { ...frame, ...filtered, kind: 'table' };
  }
  // Without a tabular element there is no list of items to read, so such a cache gives no slicer,
  // just like one whose PivotTables aren't found.
  const reports = descendants(cache, 'tabular').length > 0 ? connectedReports(book, cache) : [];
  return reports.length > 0 ? { ...frame, kind: 'pivot', reports } : undefined;
}

function filteredColumn(
  { package: source, sheets }: Workbook,
  place: XmlNode,
): Pick<TableSlicer, 'sheet' | 'table' | 'column'> | undefined {
  for (const sheet of sheets) {
    for (const table of sheet.tables) {
      const root = source.xml(table.part);
      if (attr(root, 'id') !== attr(place, 'tableId')) continue;
      // The cache names the column by its id, which needn't follow its place. With ids 1, 4, 2 in
      // the table, column "4" is at place 1. The search ends at the table with the right id, even
      // if the column is gone.
      const ids = descendants(root, 'tableColumn').map(each => attr(each, 'id'));
      const column = ids.indexOf(attr(place, 'column'));
      return column < 0 ? undefined : { sheet, table, column };
    }
  }
  return undefined;
}

export const slicerItems = (book: Workbook, slicer: Slicer, locale?: string): readonly SlicerItem[] =>
  slicer.kind === 'table' ? itemsOfTable(book, slicer, locale) : itemsOfPivot(book, slicer, locale);

/**
 * Limits the different texts that become items; cells beyond it still count as filled.
 */
const most = 2000;
/**
 * Compares digits as numbers, so "Item 2" comes before "Item 10".
 */
const collator = new Intl.Collator('en', { sensitivity: 'base', numeric: true });

/** All texts of the column, whatever other columns leave out. */
function itemsOfTable(
  book: Workbook,
  { sheet, table, column }: TableSlicer,
  locale?: string,
): readonly SlicerItem[] {
  const at = table.range.left + column;
  const labels = new Map<string, string>();
  const shown = new Set<string>();
  const rows = { ...bodyOf(table), left: at, right: at };
  // Counts cells with a text. Comparing it with the number of rows later tells whether there are
  // blanks, without relying on empty cells being visited.
  let filled = 0;
  let isBlankShown = false;
  const isShown = (row: number) => !sheet.hiddenRows.has(row);
  sheet.cells.forEachIn(rows, cell => {
    const label =
      cell.value === null ? '' : formatCell(cell, { date1904: book.date1904, ...(locale && { locale }) });
    if (label === '') {
      isBlankShown ||= isShown(cell.row);
      return;
    }
    filled++;
    // Texts that differ only in case are one item, under the spelling met first: "North" and then
    // "NORTH" give "North". The filter's texts are lowered in the same way, or they wouldn't
    // match.
    const key = label.toLowerCase();
    if (labels.size < most && !labels.has(key)) labels.set(key, label);
    if (isShown(cell.row)) shown.add(key);
  });
  const filter = tableFilter(book, table)?.columns.get(column);
  // Stays undefined without a filter or with one that isn't a list of values; then every item
  // counts as chosen.
  const chosen =
    filter?.kind === 'values' ? new Set(filter.texts.map(text => text.toLowerCase())) : undefined;
  const isChosen = (key: string) => !chosen || chosen.has(key);
  // Only a chosen item can be marked empty. The rows of one that isn't chosen are hidden by this
  // very filter, so they say nothing about the others.
  const items = [...labels]
    .sort(([, one], [, other]) => collator.compare(one, other))
    .map(([key, label]) => ({
      label,
      isChosen: isChosen(key),
      isEmpty: isChosen(key) && !shown.has(key),
      isBlank: false,
    }));
  // Both ends of the range are included: rows 2 to 11 are 10, so 8 filled cells leave blanks, and
  // an item for them goes last.
  if (filled === rows.bottom - rows.top + 1) return items;
  const takesBlanks = filter?.kind === 'values' ? filter.blanks : true;
  const blank = { label: usualCaptions.blank, isChosen: takesBlanks, isEmpty: false, isBlank: true };
  return [...items, { ...blank, isEmpty: takesBlanks && chosen !== undefined && !isBlankShown }];
}

/** In the order in which the cache lists them. */
function itemsOfPivot(
  book: Workbook,
  { cachePart, source, reports }: PivotSlicer,
  locale?: string,
): readonly SlicerItem[] {
  // The first PivotTable speaks for all of them, since they share their data.
  const pivotCache = reports[0]?.cache;
  const field = pivotCache ? cacheOf(book, pivotCache).fields.findIndex(({ name }) => name === source) : -1;
  if (field < 0) return [];
  const texts = itemTexts(book, reports[0]!.part, field, locale);
  const root = book.package.xml(cachePart);
  const [tabular] = descendants(root, 'tabular');
  const marksEmpty = attr(tabular, 'crossFilter') !== 'none';
  const hidesEmpty = descendants(root, 'slicerCacheHideItemsWithNoData').length > 0;
  return descendants(tabular, 'i').flatMap(node => {
    // The cache stores no texts, only the place of each in the field's items. An entry whose place
    // has no text is dropped.
    const label = texts[numberAttr(node, 'x', 0)];
    const isEmpty = booleanAttr(node, 'nd') ?? false;
    // Two settings act on items without data: one removes them here, while a crossFilter of "none"
    // keeps them but lets them look like the others.
    if (label === undefined || (isEmpty && hidesEmpty)) return [];
    const isChosen = booleanAttr(node, 's') ?? false;
    return [{ label, isChosen, isEmpty: isEmpty && marksEmpty, isBlank: false }];
  });
}
