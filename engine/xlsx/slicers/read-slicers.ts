// Slicers: frames over a sheet whose buttons filter a column of a table.
import { attr, attrIfAny, childElements, descendants, numberAttr } from '#core/xml/node.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { tableFilter } from '#xlsx/edit/data/filters/filter-place.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface Slicer {
  readonly name: string;
  readonly caption: string;
  readonly columns: number;
  /** The height of a button in points. */
  readonly rowHeight: number;
  readonly showsCaption: boolean;
  /** The sheet with the table, which may be another one. */
  readonly sheet: Sheet;
  readonly table: Table;
  /** The column's place in the table. */
  readonly column: number;
}

export interface SlicerItem {
  readonly label: string;
  readonly isChosen: boolean;
}

const emuPerPoint = 12_700;

/** The slicer of that name; nothing for one that filters no table of this workbook. */
export function slicerNamed(book: Workbook, home: Pick<Sheet, 'part'>, name: string): Slicer | undefined {
  const source = book.package;
  const lists = source
    .relationships(home.part)
    .filter(({ type, target }) => type.endsWith('/slicer') && source.has(target));
  const node = lists
    .flatMap(({ target }) => childElements(source.xml(target)))
    .find(each => attr(each, 'name') === name);
  if (!node) return undefined;
  const caches = source
    .relationships(book.part)
    .filter(({ type, target }) => type.endsWith('/slicerCache') && source.has(target));
  const cache = caches
    .map(({ target }) => source.xml(target))
    .find(root => attr(root, 'name') === attr(node, 'cache'));
  const place = cache && descendants(cache, 'tableSlicerCache')[0];
  if (!place) return undefined;
  for (const sheet of book.sheets) {
    for (const table of sheet.tables) {
      const root = source.xml(table.part);
      if (attr(root, 'id') !== attr(place, 'tableId')) continue;
      const ids = descendants(root, 'tableColumn').map(each => attr(each, 'id'));
      const column = ids.indexOf(attr(place, 'column'));
      if (column < 0) return undefined;
      return {
        name,
        caption: attrIfAny(node, 'caption') ?? name,
        columns: numberAttr(node, 'columnCount', 1),
        rowHeight: numberAttr(node, 'rowHeight', 241_300) / emuPerPoint,
        showsCaption: attr(node, 'showCaption', '1') !== '0',
        sheet,
        table,
        column,
      };
    }
  }
  return undefined;
}

const most = 2000;
const collator = new Intl.Collator('en', { sensitivity: 'base', numeric: true });

/** All texts of the column, whatever other columns leave out. */
export function slicerItems(book: Workbook, { sheet, table, column }: Slicer): readonly SlicerItem[] {
  const { range, headerRows, totalsRows } = table;
  const at = range.left + column;
  const labels = new Set<string>();
  const rows = { top: range.top + headerRows, bottom: range.bottom - totalsRows, left: at, right: at };
  sheet.cells.forEachIn(rows, cell => {
    if (labels.size < most && cell.value !== null) labels.add(formatCell(cell, { date1904: book.date1904 }));
  });
  const filter = tableFilter(book, table)?.columns.get(column);
  const chosen =
    filter?.kind === 'values' ? new Set(filter.texts.map(text => text.toLowerCase())) : undefined;
  return [...labels]
    .sort(collator.compare)
    .map(label => ({ label, isChosen: !chosen || chosen.has(label.toLowerCase()) }));
}

/** Whether the sheet shows any slicers. */
export const hasSlicers = ({ package: source }: Workbook, { part }: Pick<Sheet, 'part'>): boolean =>
  source.relationships(part).some(({ type }) => type.endsWith('/slicer'));
