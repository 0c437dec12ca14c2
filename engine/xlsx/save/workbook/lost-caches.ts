// Data of PivotTables that were deleted leaves the file with the last of them: it may be large, or meant to be gone.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { pivotCacheIdOf } from '#xlsx/edit/slicers/pivot-links.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { cachesOf } from '#xlsx/slicers/frame-parts.ts';

/** Caches that had no PivotTable in the opened file stay, and so do those that a slicer still lists. */
export function dropLostCaches(parts: WorkbookParts, book: Workbook, opened: Workbook): void {
  const used = new Set(allReports(book).map(({ cache }) => cache));
  const before = allReports(opened).flatMap(({ cache }) => (cache ? [cache] : []));
  // Caches that edits added: the opened package lacks them, so without this list one whose
  // PivotTable was made and deleted again since opening would stay in the file.
  const since = parts
    .relationships(book.part)
    .filter(({ type, target }) => type.endsWith('/pivotCacheDefinition') && !opened.package.has(target));
  // Several reports may share a cache, hence the set: it is looked at once, and goes when none of
  // them uses it any more.
  for (const cache of new Set([...before, ...since.map(({ target }) => target)])) {
    if (used.has(cache) || !parts.has(cache) || isListed(book, cache)) continue;
    // The ids are gathered before the part goes, since the list in the workbook names a cache by
    // its relationship id, not by its part.
    const links = parts.relationships(book.part).filter(({ target }) => target === cache);
    const ids = new Set(links.map(({ id }) => id));
    parts.remove(cache);
    const root = parts.root(book.part);
    const list = first(root, 'pivotCaches');
    if (!list) continue;
    keepChildren(
      list,
      each => !attributeEntries(each).some(([name, value]) => name.endsWith(':id') && ids.has(value)),
    );
    // The schema asks for at least one entry, so an emptied list goes as a whole.
    if (elements(list).length === 0) removeChildren(root, 'pivotCaches');
  }
}

function isListed(book: Workbook, cache: string): boolean {
  // A cache that the book's package lacks gets 0, which the check at the end takes as not listed.
  const id = book.package.has(cache) ? pivotCacheIdOf(book, cache) : 0;
  const holders = [...cachesOf(book, 'slicer'), ...cachesOf(book, 'timeline')].flatMap(part => {
    const root = book.package.xml(part);
    return [...descendants(root, 'tabular'), ...descendants(root, 'state')];
  });
  return id > 0 && holders.some(each => attr(each, 'pivotCacheId') === String(id));
}
