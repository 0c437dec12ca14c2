// What holds for a single field of a PivotTable: its name, its subtotals, and how its labels are laid out.
import { attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { setFlag, setSubtotals } from '#xlsx/edit/pivots/report/report-options.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { fieldNamed } from './change-items.ts';

/** What isn't named stays. */
export interface FieldOptions {
  /** As the report calls the field; null for the name of its source. */
  readonly caption?: string | null;
  /**
   * On puts them at the top of the group, off removes them.
   */
  readonly subtotals?: boolean;
  readonly blankRows?: boolean;
  /**
   * Kept in the field's extension list, unlike the other options; see `setRepeatedLabels`.
   */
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
  // The name of the source, in whatever case, counts as no caption: "SALES" for a field Sales
  // clears the caption, and the report shows Sales. Without a caption this is false.
  const isUsual = caption?.toLowerCase() === fields[at]!.name.toLowerCase();
  if (caption && !isUsual) {
    const own = definitionOf(editor.book, part).fields;
    // Compared with what the other fields are shown as, so the source name of a field that has a
    // caption of its own is free.
    const isTaken = fields.some(
      (each, other) =>
        other !== at && (own[other]?.caption ?? each.name).toLowerCase() === caption.toLowerCase(),
    );
    if (isTaken) throw new PivotTableError(tr('PivotTable field name already exists.'));
  }
  // Has to be read before the edit, as `writeReport` compares with the former state.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const field = elements(first(root, 'pivotFields'), 'pivotField')[at]!;
    // null and the source name clear the caption, undefined leaves it, and any other text is
    // stored escaped.
    if (caption === null || isUsual) removeAttribute(field, 'name');
    else if (caption !== undefined) setAttribute(field, 'name', escapedText(caption));
    if (subtotals !== undefined) setSubtotals(field, subtotals ? 'top' : 'none');
    if (blankRows !== undefined) setFlag(field, 'insertBlankRow', blankRows, false);
    if (repeatLabels !== undefined) setRepeatedLabels(field, repeatLabels);
    return true;
  });
  writeReport(editor, ref, part, before, mayCover);
}

/**
 * Marks the `ext` element that holds the newer attributes of a field.
 */
const extension = '{2946ED86-A175-432a-8AC1-64E0C546D7DE}';
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

/**
 * The list may hold extensions of others, so only what belongs to this setting is added or taken
 * away. Switching off what isn't there does nothing.
 */
function setRepeatedLabels(field: LosslessNode, on: boolean): void {
  const list = first(field, 'extLst');
  // The first `pivotField` in the extensions, whatever its prefix; undefined if there is none.
  const [known] = walk(list, 'pivotField');
  if (known && on) setAttribute(known, 'fillDownLabels', '1');
  else if (on) {
    // The prefix is declared on this element itself, so the child is readable even if the root
    // doesn't know it.
    const held = create(sameNamespace(field, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
      create('x14:pivotField', { fillDownLabels: 1 }),
    ]);
    if (list) list.children.push(held);
    else setChild(field, create(sameNamespace(field, 'extLst'), {}, [held]));
  } else if (known && list) {
    removeAttribute(known, 'fillDownLabels');
    // Other settings may be in the same element; then it stays, just without this attribute.
    if (attributeEntries(known).length > 0 || elements(known).length > 0) return;
    // Takes out the `ext` around the element, and below the whole list if nothing else is in it.
    keepChildren(list, each => !each.children.includes(known));
    if (elements(list).length === 0) keepChildren(field, each => each !== list);
  }
}
