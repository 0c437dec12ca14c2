// The order that a list was last sorted by, which the file keeps and filter buttons show.
import { addDifferential, sortColorElement } from '#xlsx/edit/data/formats/differential-formats.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { type RawElement, rawElement, sameNamespace, setRawChild } from '#xlsx/raw-xml/element.ts';
import { tableOrder, worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import type { SortLevel, SortOptions } from './sort-keys.ts';

/** In the table whose columns were sorted, else on the sheet. Call it within the step that sorts. */
export function writeSortState(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: Range,
  levels: readonly SortLevel[],
  { caseSensitive, columns }: SortOptions = {},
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
  const conditions = levels.map(({ line, descending, list, look }) => ({
    descending: descending ? 1 : undefined,
    ref: rangeText(columns ? { ...rows, top: line, bottom: line } : { ...rows, left: line, right: line }),
    customList: list?.join(','),
    ...storedLook(editor, look),
  }));
  const write = (order: readonly string[]) => (root: RawElement) => {
    const attrs = {
      columnSort: columns ? 1 : undefined,
      caseSensitive: caseSensitive ? 1 : undefined,
      ref: rangeText(rows),
    };
    const made = conditions.map(each => rawElement(sameNamespace(root, 'sortCondition'), each));
    setRawChild(root, rawElement(sameNamespace(root, 'sortState'), attrs, made), 'sortState', order);
    return true;
  };
  if (table) editPart(editor, table.part, write(tableOrder));
  else editSheetMarkup(editor, ref, write(worksheetOrder));
}

function storedLook(
  editor: WorkbookEditor,
  look: SortLevel['look'],
): Record<string, string | number | undefined> {
  if (!look) return {};
  if (look.kind === 'icon') return { sortBy: 'icon', iconSet: look.set, iconId: look.index };
  const dxfId = addDifferential(editor, root => sortColorElement(root, look.kind === 'fill', look.color));
  return { sortBy: look.kind === 'fill' ? 'cellColor' : 'fontColor', dxfId };
}
