// What a new layout couldn't give as it is stored. Such reports can be looked at, and keep their cells.
import { tr } from '#types/tr.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { shownAs } from '#xlsx/pivots/layout/show-as.ts';
import { itemTerms } from '#xlsx/pivots/model/calculated-items.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';

/** Why the report can't be laid out anew; nothing for one that can. */
export const reportLimit = (book: Workbook, part: string): string | undefined =>
  isClosed(book, part) ? tr('its sheet is protected') : contentLimit(book, part);

function isClosed(book: Workbook, part: string): boolean {
  const { protection } = allReports(book).find(each => each.part === part)?.sheet ?? {};
  return protection !== undefined && !protection.allow.pivotTables;
}

function contentLimit(book: Workbook, part: string): string | undefined {
  const cachePart = book.package.related(part, 'pivotCacheDefinition');
  if (!cachePart || !book.package.has(cachePart)) return tr('its data is missing');
  const { source, isFromElsewhere, calculatedItems } = cacheOf(book, cachePart);
  const { values, unknownFilters } = definitionOf(book, part);
  if (!source && !isFromElsewhere) return tr('its data comes from outside of this workbook');
  if (calculatedItems.some(({ formula }) => !isSumOfItems(formula))) {
    return tr('it has calculated items that are more than sums of others');
  }
  if (calculatedItems.length > 0 && values.some(({ summary }) => summary !== 'sum')) {
    return tr('it has calculated items, and values that aren’t sums');
  }
  if (unknownFilters.length > 0) return tr('it has filters that aren’t known here');
  if (values.some(({ showAs }) => !shownAs.includes(showAs))) {
    return tr('it shows values by a way of comparing that isn’t known here');
  }
  return undefined;
}

/** Throws where the protection of its sheet keeps the report as it is, also what moves no cell. */
export function assertOpen(book: Workbook, part: string): void {
  if (isClosed(book, part)) throw onlyLookedAt(book, part, tr('its sheet is protected'));
}

const onlyLookedAt = (book: Workbook, part: string, reason: string) =>
  new PivotTableError(
    tr('The PivotTable {name} can only be looked at: {reason}.', {
      name: definitionOf(book, part).name,
      reason,
    }),
  );

/** Throws where the report, or another one on the same data, would lose something. */
export function assertEditable(book: Workbook, part: string): void {
  assertOpen(book, part);
  assertSound(book, part, contentLimit);
}

/** The same before data change that other reports show, too: they change with it. */
export const assertDataEditable = (book: Workbook, part: string): void =>
  assertSound(book, part, reportLimit);

function assertSound(book: Workbook, part: string, limit: typeof reportLimit): void {
  const cache = book.package.related(part, 'pivotCacheDefinition');
  const others = allReports(book).filter(each => each.cache === cache && each.part !== part);
  for (const each of [part, ...others.map(other => other.part)]) {
    const reason = limit(book, each);
    if (reason !== undefined) throw onlyLookedAt(book, each, reason);
  }
}

function isSumOfItems(formula: string): boolean {
  try {
    return itemTerms(formula).length > 0;
  } catch {
    return false;
  }
}
