// PivotTables on their way to another workbook: with their data, and everything that only numbers of their own workbook
// stand for.
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { renamedTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import type { CarriedReport } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sheetRange, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { isWithin } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { entriesOf } from '#xlsx/package/style-lists.ts';
import { wholeArea } from '#xlsx/pivots/model/definition.ts';
import { allReports, definitionOf, formatCode } from '#xlsx/pivots/reports.ts';

/** Those that were copied whole. Data that comes from outside of files, such as that of a server, has to stay. */
export function carriedReports(copied: CopiedCells): readonly CarriedReport[] {
  // Gathered cells carry no report. Otherwise a report goes along only if its whole area lies
  // within the copied range, its cache and the records of that are in the package, and the cache
  // has a worksheetSource; one that fails is left out without an error. No clone is made here:
  // storeArrived clones both trees before it changes them. Without a link on the worksheetSource,
  // `elsewhere` is left off altogether.
  if (copied.gathered) return [];
  const { book } = copied;
  const { package: source } = book;
  const range = sheetRange(copied);
  const home = sourceSheet(copied);
  return allReports(book).flatMap(({ sheet, part, cache }) => {
    const area = wholeArea(definitionOf(book, part));
    if (sheet.id !== home.id || !isWithin(area, range) || !cache || !source.has(cache)) return [];
    const records = source.related(cache, 'pivotCacheRecords');
    const definition = storedRoot(source, part);
    const data = storedRoot(source, cache);
    const [worksheet] = walk(data, 'worksheetSource');
    if (!worksheet || !records || !source.has(records)) return [];
    const link = attributeEntries(worksheet).find(([name]) => name.endsWith(':id'))?.[1];
    const elsewhere = source.relationships(cache).find(({ id }) => id === link)?.target;
    return [
      {
        area,
        definition,
        cache: data,
        records: joinedBytes(source.partPeekBytes(records)),
        codes: codesIn(book, [definition, data]),
        looks: looksOf(book, definition),
        ...(elsewhere !== undefined && { elsewhere }),
      },
    ];
  });
}

/** Number formats by the numbers that they have in this workbook. */
function codesIn(book: Workbook, roots: readonly LosslessNode[]): CarriedReport['codes'] {
  const named = ['pivotField', 'dataField', 'cacheField'].flatMap(name =>
    roots.flatMap(root => walk(root, name)),
  );
  // Fields without a numFmtId add nothing, and a number used twice is looked up once: two fields
  // with 164 and one without give a single entry under "164".
  const ids = new Set(named.flatMap(each => attribute(each, 'numFmtId') ?? []));
  return Object.fromEntries([...ids].map(id => [id, formatCode(book, Number(id))]));
}

/**
 * Gives one entry for each child of `formats`, in the same order, because storeArrived pairs them
 * by position. A missing or unknown dxfId therefore leaves undefined in its place instead of being
 * dropped. Element names lose the prefix of their old styles part, so the tree doesn't depend on
 * it.
 */
function looksOf({ package: source, part }: Workbook, definition: LosslessNode): CarriedReport['looks'] {
  const styles = source.related(part, 'styles');
  const list = styles && first(storedRoot(source, styles), 'dxfs');
  const known = list ? entriesOf(list) : [];
  return elements(first(definition, 'formats')).map(each => {
    const look = known[Number(attribute(each, 'dxfId') ?? -1)];
    return look && renamedTree(look, withoutPrefix);
  });
}
