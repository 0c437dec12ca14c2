// What holds for a single field of a PivotTable: its name, its subtotals, and how its labels are laid out.
import { namesInOrder } from '#core/lossless/child-order.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { setFlag, setSubtotals } from '#xlsx/edit/pivots/report/report-options.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import {
  elementChildren,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { fieldNamed } from './change-items.ts';

const fieldOrder = namesInOrder('pivotField');

/** What isn't named stays. */
export interface FieldOptions {
  /** As the report calls the field; null for the name of its source. */
  readonly caption?: string | null;
  readonly subtotals?: boolean;
  readonly blankRows?: boolean;
  readonly repeatLabels?: boolean;
}

/** Call it within a step. */
export function changeField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  { caption, subtotals, blankRows, repeatLabels }: FieldOptions,
  mayCover = false,
): void {
  assertEditable(editor.book, part);
  const at = fieldNamed(editor, part, name);
  const { fields } = cacheOf(editor.book, editor.book.package.related(part, 'pivotCacheDefinition')!);
  const isUsual = caption?.toLowerCase() === fields[at]!.name.toLowerCase();
  if (caption && !isUsual) {
    const own = definitionOf(editor.book, part).fields;
    const isTaken = fields.some(
      (each, other) =>
        other !== at && (own[other]?.caption ?? each.name).toLowerCase() === caption.toLowerCase(),
    );
    if (isTaken) throw new PivotTableError(tr('PivotTable field name already exists.'));
  }
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const field = rawChildren(rawChild(root, 'pivotFields'), 'pivotField')[at]!;
    if (caption === null || isUsual) field.attrs.delete('name');
    else if (caption !== undefined) field.attrs.set('name', escapedText(caption));
    if (subtotals !== undefined) setSubtotals(field, subtotals ? 'top' : 'none');
    if (blankRows !== undefined) setFlag(field, 'insertBlankRow', blankRows, false);
    if (repeatLabels !== undefined) setRepeatedLabels(field, repeatLabels);
    return true;
  });
  writeReport(editor, ref, part, before, mayCover);
}

const extension = '{2946ED86-A175-432a-8AC1-64E0C546D7DE}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

function setRepeatedLabels(field: RawElement, on: boolean): void {
  const list = rawChild(field, 'extLst');
  const [known] = findDescendants(list, 'pivotField');
  if (known && on) known.attrs.set('fillDownLabels', '1');
  else if (on) {
    const held = rawElement(sameNamespace(field, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
      rawElement('x14:pivotField', { fillDownLabels: 1 }),
    ]);
    if (list) list.children.push(held);
    else setRawChild(field, rawElement(sameNamespace(field, 'extLst'), {}, [held]), 'extLst', fieldOrder);
  } else if (known && list) {
    known.attrs.delete('fillDownLabels');
    if (known.attrs.size > 0 || elementChildren(known).length > 0) return;
    keepChildren(list, each => !each.children.includes(known));
    if (elementChildren(list).length === 0) keepChildren(field, each => each !== list);
  }
}
