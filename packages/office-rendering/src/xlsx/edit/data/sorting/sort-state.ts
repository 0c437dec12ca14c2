// The order that a list was last sorted by, which the file keeps and filter buttons show.
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { type RawElement, rawElement, sameNamespace, setRawChild } from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import type { SortLevel } from './sort-rows.ts';

const tableOrder = ['autoFilter', 'sortState', 'tableColumns', 'tableStyleInfo', 'extLst'];

/** In the table whose columns were sorted, else on the sheet. Call it within the step that sorts. */
export function writeSortState(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: Range,
  levels: readonly SortLevel[],
): void {
  const table = editor
    .sheet(ref)
    .tables.find(
      ({ range }) =>
        range.left === rows.left &&
        range.right === rows.right &&
        range.top <= rows.top &&
        range.bottom >= rows.bottom,
    );
  const write = (order: readonly string[]) => (root: RawElement) => {
    const conditions = levels.map(({ column, descending }) =>
      rawElement(sameNamespace(root, 'sortCondition'), {
        descending: descending ? 1 : undefined,
        ref: rangeText({ ...rows, left: column, right: column }),
      }),
    );
    const state = rawElement(sameNamespace(root, 'sortState'), { ref: rangeText(rows) }, conditions);
    setRawChild(root, state, 'sortState', order);
    return true;
  };
  if (table) editPart(editor, table.part, write(tableOrder));
  else editSheetMarkup(editor, ref, write(worksheetOrder));
}
