// Takes all fields, filters and formats out of a PivotTable: it waits for new ones in its place.
import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { formerReport, writeReport } from './write-report.ts';

/**
 * Empties a report's definition and has the sheet drawn again from what is left. The former state
 * is read first, then the markup is stripped, and writeReport gets that former state last, so this
 * order must hold.
 */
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
    const fields = first(root, 'pivotFields')!;
    // Fields keep their number and order, by which reports and caches match them, but come back
    // without children or other attributes. Their items and place on an axis go; showAll survives,
    // as 0 where it was missing.
    fields.children = elements(fields, 'pivotField').map(field =>
      create(field.name, { showAll: attribute(field, 'showAll') ?? 0 }),
    );
    for (const name of cleared) removeChildren(root, name);
    removeAttribute(root, 'dataOnRows');
    return true;
  });
  writeReport(editor, ref, part, before);
}
