// Adds the part of a table to a sheet.
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  ensureChild,
  type RawElement,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawXml } from '#xlsx/raw-xml/write.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.table+xml';

/** Gives the part's name. Whoever calls it takes note of the table, too. */
export function storeTable(editor: WorkbookEditor, ref: SheetRef, table: RawElement): string {
  const { part: owner } = editor.sheet(ref);
  const made = changeParts(editor, parts => {
    const part = parts.add('xl/tables/table1.xml', serializeRawXml({ declaration: '', root: table }), type);
    return { part, id: parts.relate(owner, 'table', part) };
  });
  editSheetMarkup(editor, ref, root => {
    const list = ensureChild(root, 'tableParts', worksheetOrder);
    list.children.push(
      rawElement(sameNamespace(root, 'tablePart'), { [`${relationshipsPrefix(root)}:id`]: made.id }),
    );
    list.attrs.set('count', String(elementChildren(list).length));
    return true;
  });
  return made.part;
}

/** Every table of a workbook has its own number. */
export function freeTableId({ book }: WorkbookEditor): number {
  const ids = book.package
    .partNames()
    .filter(part => /^xl\/tables\/[^/]+\.xml$/i.test(part))
    .map(part => Number(parseRawXml(book.package.partPeek(part)).root.attrs.get('id') ?? 0));
  return Math.max(0, ...ids) + 1;
}
