// Adds the part of a copied PivotTable to a sheet, and for one of another workbook its data.

import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import type { CarriedReport } from '#xlsx/edit/clipboard/belongings.ts';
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
import type { Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import {
  cloneRaw,
  elementChildren,
  findDescendants,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
} from '#xlsx/raw-xml/element.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';

/** `definition` belongs to the caller no longer; the report gets a name of its own. Gives the part. */
export function storeReport(
  editor: WorkbookEditor,
  sheet: Sheet,
  definition: RawElement,
  cache: string,
  by: Position,
): string {
  const { attrs } = definition;
  for (const name of [...attrs.keys()]) if (name.endsWith(':uid')) attrs.delete(name);
  attrs.set('name', escapedText(freeReportName(editor.book)));
  attrs.set('cacheId', String(registeredCacheId(editor.book, cache)));
  moveLocation(definition, by);
  return changeParts(editor, parts => {
    const made = parts.add('xl/pivotTables/pivotTable1.xml', serializeRawElement(definition), reportType);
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
  const [definition, cache] = [cloneRaw(report.definition), cloneRaw(report.cache)];
  const ids = formatIds(editor, Object.values(report.codes));
  for (const name of ['pivotField', 'dataField', 'cacheField'])
    for (const { attrs } of [definition, cache].flatMap(root => findDescendants(root, name))) {
      const code = report.codes[attrs.get('numFmtId') ?? ''];
      if (code !== undefined) attrs.set('numFmtId', String(ids.get(code) ?? 0));
    }
  // Rules, charts and timelines that the report names stayed behind.
  keepChildren(definition, ({ name }) => !/^(?:conditionalFormats|chartFormats)$/.test(localName(name)));
  for (const { attrs } of findDescendants(definition, 'filter')) attrs.delete('name');
  const looks = elementChildren(rawChild(definition, 'formats'));
  for (const [at, { attrs }] of looks.entries()) {
    const look = report.looks[at];
    if (look) attrs.set('dxfId', String(pasteDifferential(editor, look)));
    else attrs.delete('dxfId');
  }
  return storeReport(editor, sheet, definition, storeCache(editor, cache, report), by);
}

function storeCache(editor: WorkbookEditor, root: RawElement, { records, elsewhere }: CarriedReport): string {
  keepChildren(root, ({ name }) => localName(name) !== 'extLst');
  const prefix = relationshipsPrefix(root);
  const part = changeParts(editor, parts => {
    const made = parts.add('xl/pivotCache/pivotCacheDefinition1.xml', serializeRawElement(root), cacheType);
    const stored = parts.add('xl/pivotCache/pivotCacheRecords1.xml', records, recordsType);
    const tree = parts.tree(made).root;
    tree.attrs.set(`${prefix}:id`, parts.relate(made, 'pivotCacheRecords', stored));
    const [source] = findDescendants(tree, 'worksheetSource');
    if (source && elsewhere !== undefined)
      source.attrs.set(`${prefix}:id`, parts.relateOutside(made, 'externalLinkPath', elsewhere));
    return made;
  });
  registerCache(editor, part);
  return part;
}
