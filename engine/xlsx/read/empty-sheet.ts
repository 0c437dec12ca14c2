// A sheet that nobody wrote into yet.
import { remembered } from '#core/lists/remembered.ts';
import { child, children, numberAttr } from '#core/xml/node.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { plainView } from './sheet-shell.ts';

/**
 * The number and the part that a new sheet of the workbook gets. A save tells by their numbers which sheets the file holds
 * already: those of deleted ones, which it still names, aren't given again.
 */
export function newSheetPlace(book: Workbook): { readonly id: number; readonly part: string } {
  const tabs = tabsInOrder(book);
  const stored = children(child(book.package.xml(book.part), 'sheets'), 'sheet');
  const ids = stored.map((sheet, at) => numberAttr(sheet, 'sheetId', at + 1));
  const taken = new Set(tabs.map(tab => tab.part.toLowerCase()));
  let number = 1;
  const part = () => `xl/worksheets/sheet${number}.xml`;
  while (taken.has(part()) || book.package.has(part())) number++;
  return { id: Math.max(0, ...ids, ...tabs.map(tab => tab.id)) + 1, part: part() };
}

/** What the other sheets tell of it, where nothing can measure the usual font. */
const usualHeight = ({ sheets }: Workbook): number =>
  sheets.find(({ defaultHeightIsChosen }) => !defaultHeightIsChosen)?.defaultRowHeight ?? 15;

const sheetBehindCharts = remembered(
  (_: Formats, book: Workbook): Sheet => ({ ...emptySheet(book, ''), id: 0, part: '' }),
);

/** The first worksheet; where a workbook has chart sheets alone, an empty one that isn't its own. */
export const firstSheet = (book: Workbook): Sheet => book.sheets[0] ?? sheetBehindCharts(book.formats, book);

export function emptySheet(book: Workbook, name: string, defaultRowHeight = usualHeight(book)): Sheet {
  return {
    ...newSheetPlace(book),
    name,
    tab: -1,
    state: 'visible',
    cells: new CellGrid({ formats: book.formats, strings: book.strings }),
    merges: [],
    tables: [],
    view: plainView,
    baseColumnWidth: 8,
    defaultRowHeight,
    rowsHiddenByDefault: false,
    defaultHeightIsChosen: false,
    filtered: false,
    rowHeights: LineMap.empty,
    customHeights: LineMap.empty,
    columnWidths: LineMap.empty,
    fittedColumns: LineMap.empty,
    hiddenRows: LineMap.empty,
    hiddenColumns: LineMap.empty,
    rowStyles: LineMap.empty,
    columnStyles: LineMap.empty,
    rowOutline: LineMap.empty,
    columnOutline: LineMap.empty,
    collapsedRows: LineMap.empty,
    collapsedColumns: LineMap.empty,
    outlineSettings: { summaryBelow: true, summaryRight: true },
  };
}
