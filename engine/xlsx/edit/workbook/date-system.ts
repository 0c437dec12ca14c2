// The day from which a workbook counts its dates: the first of 1900 or, as on old computers of another kind, of 1904.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { ensureChild, type RawElement, rawChild, xsdBoolean } from '#xlsx/raw-xml/element.ts';
import { workbookOrder } from '#xlsx/raw-xml/schema-order.ts';

const chartPart = /\/charts\/chart\d*\.xml$/i;
const chartOrder = [
  'date1904',
  'lang',
  'roundedCorners',
  'AlternateContent',
  'style',
  'pivotSource',
  'chart',
];

/** Changes the day. Dates keep their numbers, so that every date shown moves by four years and a day. */
export function setDate1904(editor: WorkbookEditor, date1904: boolean): void {
  if (editor.book.date1904 === date1904) return;
  editPart(editor, editor.book.part, root => {
    if (date1904) ensureChild(root, 'workbookPr', workbookOrder).attrs.set('date1904', '1');
    else rawChild(root, 'workbookPr')?.attrs.delete('date1904');
    return true;
  });
  for (const part of editor.book.package.partNames()) {
    if (chartPart.test(part)) editPart(editor, part, root => countFrom(root, date1904));
  }
  editor.changeBook({ date1904 });
}

/** Charts say for themselves how they count; tells whether this one said something else. */
function countFrom(chart: RawElement, date1904: boolean): boolean {
  const said = rawChild(chart, 'date1904');
  // An element without a value says yes.
  if ((said !== undefined && xsdBoolean(said.attrs.get('val'), true)) === date1904) return false;
  ensureChild(chart, 'date1904', chartOrder).attrs.set('val', date1904 ? '1' : '0');
  return true;
}
