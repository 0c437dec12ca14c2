// The pages of one print: of the sheet in front, of all sheets that are seen, or of what is selected.
import { withPictures } from '#painting/pictures/named-pictures.ts';
import type { Scene } from '#types/scene.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { OtherSheet, Tab, Workbook } from '#xlsx/model/workbook.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { chartPage, chartSheetScene } from './chart-sheet-page.ts';
import { type PrintSettings, printedSetup } from './print-settings.ts';
import { printedPageSetup } from './printed-reports.ts';
import { PrintedSheet, type PrintOptions } from './printed-sheet.ts';
import { printedGeometry } from './sheet-plan.ts';

export interface PrintJobOptions extends Omit<PrintOptions, 'geometry' | 'rules'> {
  readonly locale: string;
  /** In pixels at 100 %. */
  readonly geometry: (sheet: Sheet) => SheetGeometry;
  /** The tab in front, of whatever kind. */
  readonly front: Tab;
  /** The sheets that are selected together with the one in front. */
  readonly grouped?: readonly number[];
  readonly selection: readonly Range[];
}

interface PrintedTab {
  readonly count: number;
  /** Without one, the tab's pages count on from the tab before. */
  readonly firstPageNumber: number | undefined;
  page(index: number, number: number, pages: number): Scene;
}

/** The tabs that are printed, in their order. Hidden ones are left out of a whole workbook. */
function printedTabs(
  { sheets, chartSheets }: Workbook,
  front: Tab,
  grouped: readonly number[],
  what: PrintSettings['what'],
): readonly Tab[] {
  if (what === 'selection') return [front];
  const all = [...sheets, ...chartSheets].sort((one, other) => one.tab - other.tab);
  if (what === 'entireWorkbook') return all.filter(({ state }) => state === 'visible');
  return all.filter(tab => tab.tab === front.tab || ('cells' in tab && grouped.includes(tab.id)));
}

/** Sheets are planned at once; a page is laid out when it is asked for. */
export class PrintJob {
  readonly count: number;
  readonly #tabs: readonly PrintedTab[];

  constructor(book: Workbook, settings: PrintSettings, options: PrintJobOptions) {
    const tabs = printedTabs(book, options.front, options.grouped ?? [], settings.what);
    this.#tabs = tabs.map(tab =>
      'cells' in tab ? worksheet(book, tab, settings, options) : chartSheet(book, tab, settings, options),
    );
    this.count = this.#tabs.reduce((sum, { count }) => sum + count, 0);
  }

  /** Counted from 0 over all tabs. */
  page(index: number): Scene {
    let before = 0;
    let next = 1;
    for (const tab of this.#tabs) {
      const first = tab.firstPageNumber ?? next;
      if (index < before + tab.count)
        return withPictures(tab.page(index - before, first + index - before, this.count));
      before += tab.count;
      next = first + tab.count;
    }
    throw new Error(`There is no page ${index + 1}`);
  }
}

function worksheet(
  book: Workbook,
  sheet: Sheet,
  settings: PrintSettings,
  { geometry, locale, selection, ...options }: PrintJobOptions,
): PrintedTab {
  const area = settings.what === 'selection' && selection.length > 0 ? selection : undefined;
  const setup = printedSetup(printedPageSetup(book, sheet), settings, area);
  const rules = new RuleKeeper(locale, false).of(book, sheet);
  const printed = new PrintedSheet(book, sheet, { ...options, geometry: geometry(sheet), rules }, setup);
  return {
    count: printed.count,
    firstPageNumber: setup.firstPageNumber,
    page: (index, number, pages) => printed.page(index, number, pages),
  };
}

function chartSheet(
  book: Workbook,
  sheet: OtherSheet,
  settings: PrintSettings,
  { geometry, measure, locale, fields }: PrintJobOptions,
): PrintedTab {
  const points = printedGeometry(geometry(firstSheet(book)));
  const setup = chartPage(book, sheet, settings);
  return {
    count: 1,
    firstPageNumber: setup.firstPageNumber,
    page: (_, page, pages) =>
      chartSheetScene(book, sheet, setup, { points, measure, locale, fields: { ...fields, page, pages } }),
  };
}
