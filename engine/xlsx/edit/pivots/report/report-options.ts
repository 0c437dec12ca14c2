// How a PivotTable is laid out and looks, whatever fields it shows.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { renameReport } from '#xlsx/edit/charts/pivot/follow-report.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertEditable, assertOpen } from '#xlsx/edit/pivots/limits.ts';
import { renameConnections } from '#xlsx/edit/slicers/pivot-links.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { PivotDefinition } from '#xlsx/pivots/model/definition.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { formerReport, writeReport } from './write-report.ts';

export type ReportForm = 'compact' | 'outline' | 'tabular';

/** What isn't named stays. */
export interface ReportOptions {
  readonly name?: string;
  /**
   * An empty text takes the stored style name away.
   */
  readonly style?: string;
  readonly rowHeaders?: boolean;
  readonly columnHeaders?: boolean;
  readonly rowStripes?: boolean;
  readonly columnStripes?: boolean;
  readonly form?: ReportForm;
  /** A row below the others. */
  readonly totalRow?: boolean;
  /** A column behind the others. */
  readonly totalColumn?: boolean;
  readonly subtotals?: 'top' | 'bottom' | 'none';
  readonly blankRows?: boolean;
  readonly repeatLabels?: boolean;
}

/** The form that the fields on rows have together. */
export function formOf({ rows, fields }: PivotDefinition): ReportForm {
  // Entries of rows that have no field in the list are passed over. With none left, the test below
  // holds for an empty list and the form is compact.
  const own = rows.flatMap(at => fields[at] ?? []);
  if (own.every(each => each.isCompact && each.isOutline)) return 'compact';
  // A single field decides: one that isn't compact is enough to make the report outline, and one
  // that isn't outline makes it tabular.
  return own.every(each => each.isOutline) ? 'outline' : 'tabular';
}

/**
 * Options with the attributes of pivotTableStyleInfo that hold them.
 */
const lookFlags = {
  rowHeaders: 'showRowHeaders',
  columnHeaders: 'showColHeaders',
  rowStripes: 'showRowStripes',
  columnStripes: 'showColStripes',
} as const;

/** Only what moves cells lays the report out anew. Call it within a step. */
export function changeReport(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  options: ReportOptions,
  mayCover = false,
): void {
  const { name, form, totalRow, totalColumn, subtotals, blankRows, repeatLabels } = options;
  const layout = [form, totalRow, totalColumn, subtotals, blankRows, repeatLabels];
  // Compares with undefined, as false is a change too: totalRow false takes the row of grand
  // totals away.
  const isMoving = layout.some(each => each !== undefined);
  assertOpen(editor.book, part);
  // A new name or look has to pass assertOpen alone; what moves cells has to pass both, and does
  // so before anything is edited.
  if (isMoving) assertEditable(editor.book, part);
  // Taken before the edits, since writeReport() below needs the report as it stood.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  // The former name is read from the definition, so connections and charts have to follow before
  // the edit below sets the new one.
  if (name !== undefined) {
    renameConnections(editor, part, name);
    renameReport(editor, ref, definitionOf(editor.book, part).name, name);
  }
  editPart(editor, part, root => {
    if (name !== undefined) setAttribute(root, 'name', name);
    changeLook(root, options);
    if (form) setForm(root, form);
    if (totalRow !== undefined) setFlag(root, 'rowGrandTotals', totalRow, true);
    if (totalColumn !== undefined) setFlag(root, 'colGrandTotals', totalColumn, true);
    if (repeatLabels !== undefined) repeatAll(root, repeatLabels);
    // Goes through all fields of the definition, whether they are on rows or not.
    for (const field of elements(first(root, 'pivotFields'), 'pivotField')) {
      if (subtotals) setSubtotals(field, subtotals);
      if (blankRows !== undefined) setFlag(field, 'insertBlankRow', blankRows, false);
    }
    return true;
  });
  if (isMoving) writeReport(editor, ref, part, before, mayCover);
}

/**
 * Writes a flag only where it differs from what holds without it: with usual true, on leaves no
 * attribute and off gives 0. So usual has to match the default of that very attribute on that very
 * element.
 */
export function setFlag(element: LosslessNode, name: string, on: boolean, usual: boolean): void {
  setAttribute(element, name, on === usual ? undefined : Number(on));
}

function changeLook(root: LosslessNode, options: ReportOptions): void {
  // Looked for, or made, even when the options name no look.
  const info = ensureChild(root, 'pivotTableStyleInfo');
  if (options.style !== undefined) {
    setAttribute(info, 'name', options.style || undefined);
  }
  for (const [key, attributeName] of Object.entries(lookFlags)) {
    const on = options[key as keyof typeof lookFlags];
    // Written as 1 or 0 either way, without relying on a default.
    if (on !== undefined) setAttribute(info, attributeName, on ? '1' : '0');
  }
}

export function setForm(root: LosslessNode, form: ReportForm): void {
  // Compact gives true and true, outline false and true, tabular false and false.
  const [isCompact, isOutline] = [form === 'compact', form !== 'tabular'];
  for (const name of ['compact', 'compactData']) setFlag(root, name, isCompact, true);
  for (const name of ['outline', 'outlineData']) setFlag(root, name, isOutline, false);
  for (const field of elements(first(root, 'pivotFields'), 'pivotField')) {
    setFlag(field, 'compact', isCompact, true);
    // Outline is off by default for the report but on for a field. So tabular writes nothing above
    // and 0 here, while compact writes 1 above and nothing here.
    setFlag(field, 'outline', isOutline, true);
  }
}

/** The list of items ends with an entry for the subtotal, where there is one. */
export function setSubtotals(field: LosslessNode, where: 'top' | 'bottom' | 'none'): void {
  const isShown = where !== 'none';
  setFlag(field, 'defaultSubtotal', isShown, true);
  // With 'none' this goes back to its default, and defaultSubtotal alone says that there is no
  // subtotal.
  setFlag(field, 'subtotalTop', where !== 'bottom', true);
  const list = first(field, 'items');
  // A field without a list of items gets just the two flags.
  if (!list) return;
  // Former entries for the default subtotal are taken out first, so calling this twice doesn't add
  // a second one. Entries of other types stay.
  const items = elements(list).filter(each => attribute(each, 't') !== 'default');
  const total = create(sameNamespace(field, 'item'), { t: 'default' });
  list.children = isShown ? [...items, total] : items;
  // Three items give a count of 4 with the subtotal and 3 without it.
  setAttribute(list, 'count', items.length + (isShown ? 1 : 0));
}

const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const extension = '{962EF5D1-5CA2-4c93-8EF4-DBF5C05439D2}';

function repeatAll(root: LosslessNode, on: boolean): void {
  let element = walk(first(root, 'extLst'), 'pivotTableDefinition')[0];
  // Turning it off needs no new element, as a missing attribute says the same.
  if (!element && on) {
    element = create('x14:pivotTableDefinition');
    const list = ensureChild(root, 'extLst');
    const held = { uri: extension, 'xmlns:x14': newer };
    list.children.unshift(create(sameNamespace(root, 'ext'), held, [element]));
  }
  if (on) setAttribute(element!, 'fillDownLabelsDefault', '1');
  else removeAttribute(element, 'fillDownLabelsDefault');
  if (on) return;
  // Fields that repeat their labels by themselves stop, too.
  for (const field of elements(first(root, 'pivotFields'), 'pivotField')) {
    const own = first(field, 'extLst');
    for (const each of walk(own, 'pivotField')) removeAttribute(each, 'fillDownLabels');
    if (own && elements(own).length === 0) keepChildren(field, child => child !== own);
  }
}
