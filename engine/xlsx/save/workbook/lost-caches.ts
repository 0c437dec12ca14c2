// Data of PivotTables that were deleted leaves the file with the last of them: it may be large, or meant to be gone.
import { attr, descendants } from '#core/xml/node.ts';
import { pivotCacheIdOf } from '#xlsx/edit/slicers/pivot-links.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { elementChildren, keepChildren, rawChild, setRawChild } from '#xlsx/raw-xml/element.ts';
import { workbookOrder } from '#xlsx/raw-xml/schema-order.ts';
import { cachesOf } from '#xlsx/slicers/frame-parts.ts';

/** Caches that had no PivotTable in the opened file stay, and so do those that a slicer still lists. */
export function dropLostCaches(parts: WorkbookParts, book: Workbook, opened: Workbook): void {
  const used = new Set(allReports(book).map(({ cache }) => cache));
  const before = allReports(opened).flatMap(({ cache }) => (cache ? [cache] : []));
  const since = parts
    .relationships(book.part)
    .filter(({ type, target }) => type.endsWith('/pivotCacheDefinition') && !opened.package.has(target));
  for (const cache of new Set([...before, ...since.map(({ target }) => target)])) {
    if (used.has(cache) || !parts.has(cache) || isListed(book, cache)) continue;
    const links = parts.relationships(book.part).filter(({ target }) => target === cache);
    const ids = new Set(links.map(({ id }) => id));
    parts.remove(cache);
    const { root } = parts.tree(book.part);
    const list = rawChild(root, 'pivotCaches');
    if (!list) continue;
    keepChildren(
      list,
      ({ attrs }) => ![...attrs].some(([name, value]) => name.endsWith(':id') && ids.has(value)),
    );
    if (elementChildren(list).length === 0) setRawChild(root, undefined, 'pivotCaches', workbookOrder);
  }
}

function isListed(book: Workbook, cache: string): boolean {
  const id = book.package.has(cache) ? pivotCacheIdOf(book, cache) : 0;
  const holders = [...cachesOf(book, 'slicer'), ...cachesOf(book, 'timeline')].flatMap(part => {
    const root = book.package.xml(part);
    return [...descendants(root, 'tabular'), ...descendants(root, 'state')];
  });
  return id > 0 && holders.some(each => attr(each, 'pivotCacheId') === String(id));
}
