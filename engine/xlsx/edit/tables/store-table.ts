// Adds the part of a table to a sheet.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.table+xml';

/** Gives the part's name. Whoever calls it takes note of the table, too. */
export function storeTable(editor: WorkbookEditor, ref: SheetRef, table: LosslessNode): string {
  // The relation starts from the sheet's part, as the sheet's markup names the table by the id of
  // that relation.
  const { part: owner } = editor.sheet(ref);
  // The parts come first, since the sheet's markup needs the id. The name used afterwards is the
  // one that add gives back, not the one asked for.
  const made = changeParts(editor, parts => {
    const part = parts.add('xl/tables/table1.xml', serialize(table), type);
    return { part, id: parts.relate(owner, 'table', part) };
  });
  editSheetMarkup(editor, ref, root => {
    const list = ensureChild(root, 'tableParts');
    list.children.push(
      create(sameNamespace(root, 'tablePart'), { [`${relationshipsPrefix(root)}:id`]: made.id }),
    );
    // Counted after the push, so the new entry is included: two tables before give 3.
    setAttribute(list, 'count', elements(list).length);
    return true;
  });
  return made.part;
}

/** Every table of a workbook has its own number. */
export function freeTableId({ book }: WorkbookEditor): number {
  // Looks through the table parts of the whole package, not of one sheet. A part without an id
  // counts as 0.
  const ids = book.package
    .partNames()
    .filter(part => /^xl\/tables\/[^/]+\.xml$/i.test(part))
    .map(part => Number(attribute(storedRoot(book.package, part), 'id') ?? 0));
  // The leading 0 lets a workbook without tables begin at 1. Gaps aren't filled: ids 1 and 4 give
  // 5.
  return Math.max(0, ...ids) + 1;
}
