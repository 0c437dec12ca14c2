// Adds the part of a copied PivotTable to a sheet, and for one of another workbook its data.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize, withoutPrefix } from '#core/lossless/node.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import type { CarriedReport } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { pasteDifferential } from '#xlsx/edit/data/formats/differential-formats.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { formatIds, recordsType } from '#xlsx/edit/pivots/cache/update-cache.ts';
import {
  cacheType,
  freeReportName,
  registerCache,
  registeredCacheId,
  reportType,
} from '#xlsx/edit/pivots/report/insert-report.ts';
import { moveLocation } from '#xlsx/edit/pivots/report/report-location.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** `definition` belongs to the caller no longer; the report gets a name of its own. Gives the part. */
export function storeReport(
  editor: WorkbookEditor,
  sheet: Sheet,
  definition: LosslessNode,
  cache: string,
  by: Position,
): string {
  // A uid stands for one report only, so a copy must not repeat it, whatever prefix it is written
  // with.
  for (const [name] of attributeEntries(definition))
    if (name.endsWith(':uid')) removeAttribute(definition, name);
  setAttribute(definition, 'name', escapedText(freeReportName(editor.book)));
  // The cache has to be registered in the workbook by now. That of an own report is already;
  // storeArrived registers a new one first.
  setAttribute(definition, 'cacheId', registeredCacheId(editor.book, cache));
  // Has to come before the definition is serialized below. `by` is a distance, not a target: from
  // F1 to J11 it is 10 rows and 4 columns.
  moveLocation(definition, by);
  return changeParts(editor, parts => {
    const made = parts.add('xl/pivotTables/pivotTable1.xml', serialize(definition), reportType);
    parts.relate(made, 'pivotCacheDefinition', cache);
    parts.relate(sheet.part, 'pivotTable', made);
    return made;
  });
}

/** The report goes on with the data that came along; what it was made of lies in the other workbook. */
export function storeArrived(
  editor: WorkbookEditor,
  sheet: Sheet,
  report: CarriedReport,
  by: Position,
): string {
  // One report can land in several places of a single paste, and each landing changes its trees,
  // so the carried ones have to stay as they came.
  const [definition, cache] = [cloneTree(report.definition), cloneTree(report.cache)];
  const ids = formatIds(editor, Object.values(report.codes));
  for (const name of ['pivotField', 'dataField', 'cacheField'])
    for (const each of [definition, cache].flatMap(root => walk(root, name))) {
      // Goes from the old number to its code and from there to the number here: if 164 meant
      // 0.0000 there and that is 170 here, the field gets 170. A number without a known code
      // stays.
      const code = report.codes[attribute(each, 'numFmtId') ?? ''];
      if (code !== undefined) setAttribute(each, 'numFmtId', ids.get(code) ?? 0);
    }
  // Rules, charts and timelines that the report names stayed behind.
  keepChildren(definition, ({ name }) => !/^(?:conditionalFormats|chartFormats)$/.test(withoutPrefix(name)));
  for (const each of walk(definition, 'filter')) removeAttribute(each, 'name');
  const looks = elements(first(definition, 'formats'));
  for (const [at, each] of looks.entries()) {
    const look = report.looks[at];
    // Without a look the old dxfId has to go, since here it would point at some other entry.
    setAttribute(each, 'dxfId', look ? pasteDifferential(editor, look) : undefined);
  }
  // The argument is evaluated first, so the cache is stored and registered before storeReport asks
  // for its id. Each landing gets a cache of its own.
  return storeReport(editor, sheet, definition, storeCache(editor, cache, report), by);
}

function storeCache(
  editor: WorkbookEditor,
  root: LosslessNode,
  { records, elsewhere }: CarriedReport,
): string {
  keepChildren(root, ({ name }) => withoutPrefix(name) !== 'extLst');
  const prefix = relationshipsPrefix(root);
  const part = changeParts(editor, parts => {
    const made = parts.add('xl/pivotCache/pivotCacheDefinition1.xml', serialize(root), cacheType);
    const stored = parts.add('xl/pivotCache/pivotCacheRecords1.xml', records, recordsType);
    // Relationship ids exist only once the part does, so they are set on the tree of the added
    // part; `root` has already been serialized.
    const tree = parts.root(made);
    setAttribute(tree, `${prefix}:id`, parts.relate(made, 'pivotCacheRecords', stored));
    const [source] = walk(tree, 'worksheetSource');
    if (source && elsewhere !== undefined)
      setAttribute(source, `${prefix}:id`, parts.relateOutside(made, 'externalLinkPath', elsewhere));
    return made;
  });
  // Comes after the parts are stored, because it needs the path that the cache was really given.
  registerCache(editor, part);
  return part;
}
