// What PivotTables ask of paper: their labels as print titles, and the labels of outer items again at the top of a page.
import { booleanAttr } from '#core/xml/node.ts';
import { changedSheet, type Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { placesOfFields } from '#xlsx/pivots/model/definition.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { type PageSetup, readPageSetup } from './page-setup.ts';

const asks = ({ package: source }: Workbook, { part }: PivotLayout, option: string): boolean =>
  booleanAttr(source.xml(part), option) === true;

/** How the sheet is printed. Titles that somebody chose count more than those of a PivotTable. */
export function printedPageSetup(book: Workbook, sheet: Sheet): PageSetup {
  const setup = readPageSetup(book, sheet);
  const [report, ...others] = pivotLayouts(book, sheet);
  const isFree = !setup.titleRows && !setup.titleColumns;
  if (!report || others.length > 0 || !isFree || !asks(book, report, 'fieldPrintTitles')) return setup;
  const { area, firstRow, firstColumn } = report;
  return {
    ...setup,
    ...(firstRow > area.top && { titleRows: { first: area.top, last: firstRow - 1 } }),
    ...(firstColumn > area.left && { titleColumns: { first: area.left, last: firstColumn - 1 } }),
  };
}

/** The sheet as a page shows it that begins with this row: outer items that go on there have their labels once more. */
export function withContinuedLabels(book: Workbook, sheet: Sheet, row: number): Sheet {
  const found = pivotLayouts(book, sheet).find(({ area, firstRow }) => row > firstRow && row <= area.bottom);
  const line = found?.rows.lines[row - found.firstRow];
  if (!found || line?.type !== 'data' || !asks(book, found, 'itemPrintTitles')) return sheet;
  const cells = sheet.cells.fork();
  placesOfFields(definitionOf(book, found.part)).forEach(({ column }, level) => {
    const at = found.area.left + column;
    if (level >= line.path.length - 1 || sheet.cells.valueAt(row, at) !== null) return;
    let above = row - 1;
    while (above > found.firstRow && sheet.cells.valueAt(above, at) === null) above--;
    const label = sheet.cells.at(above, at);
    if (label) cells.set({ ...label, row, address: label.address.replace(/\d+$/, String(row)) });
  });
  return changedSheet(sheet, { cells });
}
