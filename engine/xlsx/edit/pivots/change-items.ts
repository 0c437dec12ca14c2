// The items of a field in a PivotTable: which of them count, how they are sorted, and which show what is in them.

import { namesInOrder } from '#core/lossless/child-order.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { usualCaptions } from '#xlsx/pivots/layout/captions.ts';
import { fieldItems } from '#xlsx/pivots/layout/items.ts';
import { compareValues } from '#xlsx/pivots/model/values.ts';
import {
  elementChildren,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  sameNamespace,
  setChildren,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { assertEditable } from './limits.ts';
import { cacheOf, definitionOf, formatCode } from './reports.ts';
import { PivotTableError } from './source-columns.ts';
import { formerReport, writeReport } from './write-report.ts';

/**
 * The order in which a pivotField's children must stand, needed to insert a sort scope at the
 * right place.
 */
const fieldOrder = namesInOrder('pivotField');

/**
 * An item as a person sees it. The label is also what callers pass back to name the item when they
 * filter or expand.
 */
export interface ListedItem {
  readonly label: string;
  readonly isShown: boolean;
}

/** The number of a field by the name of its source, or by its own. */
export function fieldNamed(editor: WorkbookEditor, part: string, name: string): number {
  const { fields } = cacheOf(editor.book, editor.book.package.related(part, 'pivotCacheDefinition')!);
  const own = definitionOf(editor.book, part).fields;
  const wanted = name.toLowerCase();
  // Names shown in the report go first, so a caption wins over another field's source name. If
  // Sales is captioned Revenue and a second field is captioned Sales, “sales” finds the second.
  // The other search lets a captioned field still be found by its source name.
  const found = fields.findIndex((each, at) => (own[at]?.caption ?? each.name).toLowerCase() === wanted);
  const at = found >= 0 ? found : fields.findIndex(each => each.name.toLowerCase() === wanted);
  if (at < 0) throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name }));
  return at;
}

/** As the report shows them, in its order. */
export function listedItems(editor: WorkbookEditor, part: string, at: number): readonly ListedItem[] {
  const { book, options } = editor;
  const field = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[at]!;
  const values = fieldItems(field);
  const own = definitionOf(book, part).fields[at]!;
  // The report's own number format comes before that of the cache.
  const code = formatCode(book, own.numberFormat ?? field.numberFormat);
  // An empty cell serves as a carrier, so that items are formatted by the same code as cells, with
  // the workbook's date system and the locale.
  const blank = blankCell(book.sheets[0]!, 1, 1);
  const look = { date1904: book.date1904, ...(options.locale && { locale: options.locale }) };
  // Entries without an index, and those whose index leads to no value, are left out. Dates are
  // formatted as numbers, blanks get their usual caption, and a caption given to the item replaces
  // the formatted text.
  return own.items.flatMap(({ index, isHidden, caption }) => {
    const value = index === undefined ? undefined : values[index];
    if (!value) return [];
    const isNumber = value.kind === 'n' || value.kind === 'd';
    const cell = { ...blank, value: value.value, valueType: isNumber ? ('n' as const) : ('s' as const) };
    const shown =
      value.kind === 'm'
        ? usualCaptions.blank
        : formatCell(isNumber ? { ...cell, style: { ...blank.style, numberFormat: code } } : cell, look);
    return [{ label: caption ?? shown, isShown: !isHidden }];
  });
}

/**
 * Gets the items without totals, and labels that callers match to them by position. It may change
 * attributes in place, and the list it returns becomes the new order.
 */
type ItemChange = (
  items: readonly RawElement[],
  labels: readonly string[],
  field: RawElement,
) => readonly RawElement[];

function changeItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  mayCover: boolean,
  change: ItemChange,
): void {
  assertEditable(editor.book, part);
  const at = fieldNamed(editor, part, name);
  // Labels and the former report are both read before the edit, because the change works on the
  // labels as they were and writeReport compares with the former state.
  const labels = listedItems(editor, part, at).map(({ label }) => label);
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const field = rawChildren(rawChild(root, 'pivotFields'), 'pivotField')[at]!;
    const list = rawChild(field, 'items');
    // A field without a list of items has nothing to change, so `change` isn't called and the part
    // is left alone.
    if (!list) return false;
    const isItem = ({ attrs }: RawElement) => !attrs.has('t') || attrs.get('t') === 'data';
    const all = elementChildren(list);
    const next = change(all.filter(isItem), labels, field);
    // Totals are kept out of the change and put back behind the items, whatever order it returns.
    setChildren(list, [...next, ...all.filter(each => !isItem(each))]);
    return true;
  });
  writeReport(editor, ref, part, before, mayCover);
}

/** Only records with one of these items count; null lets all count again. Call it within a step. */
export function filterItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  shown: readonly string[] | null,
  mayCover = false,
): void {
  const at = fieldNamed(editor, part, name);
  // null stays null and means no filter, while an empty list becomes an empty set, which matches
  // nothing and is refused below.
  const wanted = shown && new Set(shown.map(label => label.toLowerCase()));
  changeItems(editor, ref, part, name, mayCover, (items, labels, field) => {
    // Checked before any attribute is touched. Labels that the field doesn't have are ignored, but
    // at least one wanted label must exist.
    const isLeft = labels.some(label => !wanted || wanted.has(label.toLowerCase()));
    if (!isLeft) throw new PivotTableError(tr('At least one item has to show.'));
    items.forEach(({ attrs }, index) => {
      const isHidden = wanted !== null && !wanted.has(labels[index]!.toLowerCase());
      if (isHidden) attrs.set('h', '1');
      else attrs.delete('h');
    });
    // On a page filter, several chosen items take effect just with this attribute; otherwise the
    // filter stands for one item or all.
    if (wanted && field.attrs.get('axis') === 'axisPage')
      field.attrs.set('multipleItemSelectionAllowed', '1');
    return items;
  });
  // A page filter may also name a single item, which would compete with the hidden marks just set.
  // That choice is removed so that the marks decide.
  const isPage = definitionOf(editor.book, part).pages.some(
    ({ field, item }) => field === at && item !== undefined,
  );
  if (!isPage) return;
  // The report has been written once by now, so its state is taken again for the second writing.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    for (const { attrs } of rawChildren(rawChild(root, 'pageFields'), 'pageField')) {
      if (attrs.get('fld') === String(at)) attrs.delete('item');
    }
    return true;
  });
  writeReport(editor, ref, part, before, mayCover);
}

/** By the items themselves, or by a value field; new items find their place, too. Call it within a step. */
export function sortItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  descending: boolean,
  by?: string,
): void {
  const { book } = editor;
  const values = definitionOf(book, part).values;
  // -1 stands for sorting by the items themselves. An unknown value field is refused before
  // anything changes.
  const value =
    by === undefined ? -1 : values.findIndex(each => each.name.toLowerCase() === by.toLowerCase());
  if (by !== undefined && value < 0)
    throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name: by }));
  const at = fieldNamed(editor, part, name);
  const shared = fieldItems(cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[at]!);
  changeItems(editor, ref, part, name, false, (items, _, field) => {
    field.attrs.set('sortType', descending ? 'descending' : 'ascending');
    // Sorting by the items removes a scope left from an earlier sort by values.
    setRawChild(field, value < 0 ? undefined : sortScope(field, value), 'autoSortScope', fieldOrder);
    const indexOf = ({ attrs }: RawElement) => shared[Number(attrs.get('x') ?? 0)]!;
    // When a value field decides, the list is stored in ascending order of the items, and sortType
    // and the scope carry the real order. For A, C, B, descending by the items gives C, B, A;
    // descending by a value gives A, B, C with sortType descending.
    const sign = descending && value < 0 ? -1 : 1;
    return items.toSorted((one, other) => sign * compareValues(indexOf(one), indexOf(other)));
  });
}

/** The field that stands for the values where areas are named. */
const valuesReference = 4_294_967_294;

/**
 * Names one value field as the measure of the sort: a reference to the field of the values, with
 * the position of the wanted one as its item. The second value field is written as 1.
 */
function sortScope(field: RawElement, value: number): RawElement {
  const made = (local: string, attrs: Record<string, number>, children: readonly RawElement[] = []) =>
    rawElement(sameNamespace(field, local), attrs, children);
  const reference = made('reference', { field: valuesReference, count: 1, selected: 0 }, [
    made('x', { v: value }),
  ]);
  const area = made('pivotArea', { dataOnly: 0, outline: 0, fieldPosition: 0 }, [
    made('references', { count: 1 }, [reference]),
  ]);
  return made('autoSortScope', {}, [area]);
}

/** Without labels, all items of the field open or close. Call it within a step. */
export function expandItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  isOpen: boolean,
  labels?: readonly string[],
): void {
  // No labels means no restriction, while an empty list matches no item and so changes nothing.
  const wanted = labels && new Set(labels.map(label => label.toLowerCase()));
  changeItems(editor, ref, part, name, false, (items, all) => {
    items.forEach(({ attrs }, index) => {
      if (wanted && !wanted.has(all[index]!.toLowerCase())) return;
      // An item is open when the attribute is absent, so opening removes it and closing writes 0.
      if (isOpen) attrs.delete('sd');
      else attrs.set('sd', '0');
    });
    return items;
  });
}
