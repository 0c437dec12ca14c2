// Puts a slicer over a sheet: the frame, and the parts that say which column of which table it filters.
import { attr, descendants } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef, Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  elementChildren,
  ensureChild,
  findDescendants,
  type RawElement,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { workbookOrder, worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';

/**
 * `newer` is what the prefix x14 stands for in the markup below, `newest` is x15, and `main` is x.
 * The three ids in braces are the `uri` by which an `ext` element is told from others in its list.
 */
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const newest = 'http://schemas.microsoft.com/office/spreadsheetml/2010/11/main';
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const links = 'http://schemas.microsoft.com/office/2007/relationships';
const inWorkbook = '{46BE6895-7355-4a93-B00E-2C351335B9C9}';
const inSheet = '{3A4CF648-6AED-40f4-86FF-DC5316D8AED3}';
const inCache = '{2F2917AC-EB37-4324-AD4E-5DD8C200BD13}';

/** As large as most slicers are, in points. */
export const usualSlicer = { width: 144, height: 198 };

/** Gives the frame's id. `geometry` is in points. */
export function insertSlicer(
  editor: WorkbookEditor,
  ref: SheetRef,
  table: Table,
  column: string,
  box: Box,
  geometry: SheetGeometry,
): string {
  // The cache, the entry in the sheet and the frame are made in one transaction. They hang
  // together by names: the slicer names its cache, and the frame is labelled with the slicer's
  // name.
  return editor.transact(tr('Insert Slicer'), () => {
    const name = freeName(editor.book, column);
    // Whatever is no letter, digit, underscore or full stop becomes an underscore: a slicer "Unit
    // price" gets the cache "Slicer_Unit_price".
    const cache = `Slicer_${name.replace(/[^\p{L}\p{N}_.]/gu, '_')}`;
    addCache(editor, table, column, cache);
    addToSheet(editor, ref, { name, cache, caption: column });
    const object = { kind: 'slicer', label: name, box } as const;
    return insertObject(editor, ref, tr('Insert Slicer'), object, geometry);
  });
}

/**
 * Slicer names are compared throughout the workbook, not just on this sheet, and without regard to
 * case. Where "Region" and "Region 1" are taken, the result is "Region 2".
 */
function freeName({ package: source }: Workbook, wanted: string): string {
  const lists = source.partNames().filter(part => /^xl\/slicers\/[^/]+\.xml$/i.test(part));
  const taken = new Set(
    lists.flatMap(part =>
      descendants(source.xml(part), 'slicer').map(each => attr(each, 'name').toLowerCase()),
    ),
  );
  let name = wanted;
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${wanted} ${number}`;
  return name;
}

/**
 * Writes the part that ties the slicer to a column, and lists it in the workbook's extensions.
 */
function addCache(editor: WorkbookEditor, { part, columns }: Table, column: string, name: string): void {
  const root = editor.book.package.xml(part);
  // The column's place in the model finds its stored element, whose id is what the cache has to
  // give. The id can't be worked out from the place, as ids needn't follow the order of the
  // columns.
  const stored = descendants(root, 'tableColumn')[columns.indexOf(column)];
  const place = { tableId: attr(root, 'id'), column: attr(stored, 'id') };
  const markup = rawElement(
    'slicerCacheDefinition',
    { xmlns: newer, 'xmlns:x': main, name, sourceName: column },
    [
      rawElement('extLst', {}, [
        rawElement('x:ext', { uri: inCache, 'xmlns:x15': newest }, [
          rawElement('x15:tableSlicerCache', place),
        ]),
      ]),
    ],
  );
  changeParts(editor, parts => {
    const made = parts.add(
      'xl/slicerCaches/slicerCache1.xml',
      serializeRawElement(markup),
      'application/vnd.ms-excel.slicerCache+xml',
    );
    // The relation and the list entry belong together: the entry refers to the part only by the
    // relation's id. The attribute takes the prefix that the workbook's root has for
    // relationships.
    const id = parts.relate(editor.book.part, `${links}/slicerCache`, made);
    const { root: workbook } = parts.tree(editor.book.part);
    const list = extensionList(
      ensureChild(workbook, 'extLst', workbookOrder),
      inWorkbook,
      'x15:slicerCaches',
    );
    list.children.push(rawElement('x14:slicerCache', { [`${relationshipsPrefix(workbook)}:id`]: id }));
  });
}

/** One list for all slicers of a sheet. */
function addToSheet(editor: WorkbookEditor, ref: SheetRef, slicer: Record<string, string>): void {
  const { part } = editor.sheet(ref);
  const added = changeParts(editor, parts => {
    // The ending "/slicer" leaves out relations to caches, which end in "/slicerCache".
    const known = parts.relationships(part).find(({ type }) => type.endsWith('/slicer'));
    // The entry takes over the namespace of the root it goes into, as a stored part may use a
    // prefix where a new one has none.
    const entry = (root: RawElement) =>
      rawElement(sameNamespace(root, 'slicer'), { ...slicer, rowHeight: 241_300 });
    if (known) {
      const { root } = parts.tree(known.target);
      root.children.push(entry(root));
      // The sheet refers to this part already. Nothing is given back, so the sheet's markup stays
      // as it is below.
      return undefined;
    }
    const root = rawElement('slicers', { xmlns: newer });
    root.children.push(entry(root));
    const made = parts.add(
      'xl/slicers/slicer1.xml',
      serializeRawElement(root),
      'application/vnd.ms-excel.slicer+xml',
    );
    return parts.relate(part, `${links}/slicer`, made);
  });
  // Only the first slicer of a sheet gets here, with the id of the relation to the part just made.
  // The sheet's extensions must name that part once, however many slicers it comes to hold.
  if (added === undefined) return;
  editSheetMarkup(editor, ref, root => {
    const list = extensionList(ensureChild(root, 'extLst', worksheetOrder), inSheet, 'x15:slicerList');
    list.children.push(rawElement('x14:slicer', { [`${relationshipsPrefix(root)}:id`]: added }));
    return true;
  });
}

/**
 * Gives the list to add entries to, and makes it with the `ext` around it where there is none. It
 * is looked up by its local name within the entry of that `uri`, since a file may use other
 * prefixes.
 */
function extensionList(extensions: RawElement, uri: string, name: string): RawElement {
  const known = elementChildren(extensions).find(({ attrs }) => attrs.get('uri') === uri);
  const local = name.slice(name.indexOf(':') + 1);
  const found = findDescendants(known, local)[0];
  if (found) return found;
  // Callers put x14 elements into the list, so a new one declares that prefix itself.
  const list = rawElement(name, { 'xmlns:x14': newer });
  extensions.children.push(
    rawElement(sameNamespace(extensions, 'ext'), { uri, 'xmlns:x15': newest }, [list]),
  );
  return list;
}
