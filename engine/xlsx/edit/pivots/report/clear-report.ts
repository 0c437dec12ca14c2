// Takes all fields, filters and formats out of a PivotTable: it waits for new ones in its place.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { rawChild, rawChildren, setChildren, setRawChild } from '#xlsx/raw-xml/element.ts';
import { pivotOrder } from '#xlsx/raw-xml/schema-order.ts';
import { formerReport, writeReport } from './write-report.ts';

const cleared = [
  'rowFields',
  'rowItems',
  'colFields',
  'colItems',
  'pageFields',
  'dataFields',
  'formats',
  'conditionalFormats',
  'chartFormats',
  'filters',
];

/** Call it within a step. */
export function clearReport(editor: WorkbookEditor, ref: SheetRef, part: string): void {
  assertEditable(editor.book, part);
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    for (const field of rawChildren(rawChild(root, 'pivotFields'), 'pivotField')) {
      const showsAll = field.attrs.get('showAll') ?? '0';
      field.attrs.clear();
      field.attrs.set('showAll', showsAll);
      setChildren(field, []);
    }
    for (const name of cleared) setRawChild(root, undefined, name, pivotOrder);
    root.attrs.delete('dataOnRows');
    return true;
  });
  writeReport(editor, ref, part, before);
}
