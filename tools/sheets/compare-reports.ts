// How a new layout of a report agrees with the cells that are stored of it.
import { attr, child } from '#core/xml/node.ts';
import { evaluatorOf } from '#xlsx/edit/pivots/calculated-values.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { captionsOf } from '#xlsx/pivots/layout/captions.ts';
import { layOutPivot } from '#xlsx/pivots/layout/lay-out.ts';
import { cacheRecords, readCache } from '#xlsx/pivots/model/cache.ts';
import { readDefinition } from '#xlsx/pivots/model/definition.ts';
import { allReports, numberTexts } from '#xlsx/pivots/reports.ts';

/**
 * Lays out each pivot report of a workbook anew from its cached records and sets the result
 * against the values that its sheet stores. Both sides become maps from a place on the sheet to a
 * value, and the places of either side are compared one by one. A report that can't be compared
 * yields undefined and drops out of the list.
 */
export interface ComparedReport {
  readonly name: string;
  readonly equal: number;
  readonly compared: number;
  /** The first cells that differ. */
  readonly differences: readonly string[];
}

/** All reports of a workbook that can be compared. */
export const comparedReports = (book: Workbook): readonly ComparedReport[] =>
  allReports(book).flatMap(({ sheet, part }) => compareReport(book, sheet, part) ?? []);

/** Nothing for a report whose records aren't in the workbook, or of which no cells are stored. */
function compareReport(book: Workbook, sheet: Sheet, part: string): ComparedReport | undefined {
  const source = book.package;
  const root = source.xml(part);
  const system = book.date1904 ? 1904 : 1900;
  const cachePart = source.related(part, 'pivotCacheDefinition');
  const records = cachePart && cacheRecords(source, cachePart, system);
  if (!records) return undefined;
  const definition = readDefinition(root);
  const cache = readCache(source, cachePart, system);
  const report = layOutPivot(definition, {
    cache,
    records,
    system,
    captions: captionsOf(sheet, root),
    evaluate: evaluatorOf(book),
    textOf: numberTexts(book),
  });
  const { top, left, bottom, right } = definition.range;
  // Blank cells are left out here and among the stored ones, so that an empty text beside an
  // absent cell is no difference; 0 and false stay in.
  const filled = report.cells.filter(({ value }) => value !== '' && value !== null);
  const laidOut = new Map(filled.map(cell => [`${top + cell.row} ${left + cell.column}`, cell.value]));
  const stored = new Map<string, unknown>();
  const above = Number(attr(child(root, 'location'), 'rowPageCount', '0'));
  // Page fields stand above the report with a blank row between: for a top of 5 and a count of 2,
  // rows 2 to 3 are read, in two columns.
  const pages = above > 0 ? { top: top - above - 1, bottom: top - 2, left, right: left + 1 } : undefined;
  for (const range of [{ top, left, bottom, right }, ...(pages ? [pages] : [])]) {
    sheet.cells.forEachIn(range, ({ row, column, value }) => {
      if (value !== null && value !== '') stored.set(`${row} ${column}`, value);
    });
  }
  if (stored.size === 0) return undefined;
  // A place that only one side fills counts too, with undefined for the other.
  const places = new Set([...stored.keys(), ...laidOut.keys()]);
  const differences: string[] = [];
  let equal = 0;
  for (const place of places) {
    const [one, other] = [stored.get(place), laidOut.get(place)];
    if (isSame(one, other)) equal++;
    else if (differences.length < 8) differences.push(`${place}: ${one} is stored, ${other} laid out`);
  }
  return { name: definition.name, equal, compared: places.size, differences };
}

function isSame(one: unknown, other: unknown): boolean {
  // The tolerance grows with the numbers but never falls below 1e-9: 2000000 and 2000000.001 are
  // the same, as 0.001 is below 0.002.
  if (typeof one === 'number' && typeof other === 'number') {
    return Math.abs(one - other) <= 1e-9 * Math.max(Math.abs(one), Math.abs(other), 1);
  }
  return one === other;
}
