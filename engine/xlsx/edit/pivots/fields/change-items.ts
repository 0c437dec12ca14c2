// The items of a field in a PivotTable: which of them count, how they are sorted, and which show what is in them.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { putChild } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { namedItems } from '#xlsx/edit/data/named-items.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { followItems } from '#xlsx/edit/pivots/cache/follow-items.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { changeFilters } from '#xlsx/edit/pivots/filters/stored-filters.ts';
import { assertDataEditable, assertOpen, reportLimit } from '#xlsx/edit/pivots/limits.ts';
import { formerReport, writingReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { fieldItems } from '#xlsx/pivots/layout/items.ts';
import { isItemShown, valuesReference } from '#xlsx/pivots/model/definition.ts';
import { compareItems } from '#xlsx/pivots/model/item-order.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { reportsFilteredWith } from '#xlsx/slicers/connections.ts';

export interface ListedItem {
  readonly label: string;
  readonly isShown: boolean;
}

/** The number of a field by the name of its source, or by its own. */
export function fieldNamed(editor: WorkbookEditor, part: string, name: string): number {
  const { fields } = cacheOf(editor.book, editor.book.package.related(part, 'pivotCacheDefinition')!);
  const own = definitionOf(editor.book, part).fields;
  const wanted = name.toLowerCase();
  // Names as the report shows them go first. If Region is shown as Area, "Area" finds it here, and
  // "Region" finds it by its source below, unless another field is shown as Region.
  const found = fields.findIndex((each, at) => (own[at]?.caption ?? each.name).toLowerCase() === wanted);
  const at = found >= 0 ? found : fields.findIndex(each => each.name.toLowerCase() === wanted);
  if (at < 0) throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name }));
  // Holds for the cache's fields and for the report's alike, since both lists have the same order.
  return at;
}

/** As the report shows them, in its order. */
export function listedItems(
  { book, options }: WorkbookEditor,
  part: string,
  at: number,
): readonly ListedItem[] {
  const texts = itemTexts(book, part, at, options.locale);
  const definition = definitionOf(book, part);
  // `index` is the place among the shared items and gives the text; `place` is the one in the
  // report's own list, by which hiding is looked up. Entries without an index, such as subtotals,
  // get -1, find no text and drop out.
  return definition.fields[at]!.items.flatMap(({ index = -1 }, place) => {
    const label = texts[index];
    return label === undefined ? [] : [{ label, isShown: isItemShown(definition, at, place) }];
  });
}

/** The labels of items that a model or a person names. Fails with one that the field doesn't have. */
export function itemsOf(
  editor: WorkbookEditor,
  part: string,
  field: string,
  names: readonly string[],
): readonly string[] {
  const texts = itemTexts(editor.book, part, fieldNamed(editor, part, field), editor.options.locale);
  return namedItems(texts, names, field, editor.options.locale);
}

/**
 * Gets the entries without the subtotals, and labels that are matched to them by place. It may
 * change attributes of the entries, the field and the root directly, and gives the entries in the
 * order they shall have.
 */
type ItemChange = (
  items: readonly LosslessNode[],
  labels: readonly string[],
  field: LosslessNode,
  root: LosslessNode,
) => readonly LosslessNode[];

/**
 * The common path of filtering, sorting and opening: change the entries, let the rest of the
 * definition follow, write the report again. As a generator it does nothing, not even its checks,
 * until somebody runs it.
 */
function* changingItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  at: number,
  mayCover: boolean,
  change: ItemChange,
): Paced<void> {
  assertDataEditable(editor.book, part);
  const labels = listedItems(editor, part, at).map(({ label }) => label);
  // Taken before the edit, because `writingReport` needs the report as it was.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const field = elements(first(root, 'pivotFields'), 'pivotField')[at]!;
    const list = first(field, 'items');
    // Without a list `change` isn't called, but the report is still written below.
    if (!list) return false;
    // An entry without a type is an item, too; the others are subtotals.
    const isItem = (entry: LosslessNode) =>
      attribute(entry, 't') === undefined || attribute(entry, 't') === 'data';
    const all = elements(list);
    const next = change(all.filter(isItem), labels, field, root);
    // Whatever order `change` gives, subtotals come after the items.
    list.children = [...next, ...all.filter(each => !isItem(each))];
    // `all` still has the former order, since `list.children` got a new array. What refers to
    // items by their place can be moved on from it.
    followItems(root, at, all);
    return true;
  });
  yield* writingReport(editor, ref, part, before, mayCover);
}

/** Call it within a step. */
export const filterItems = (...filter: Parameters<typeof filteringItems>): void =>
  finished(filteringItems(...filter));

/**
 * Only records with one of these items count; null lets all count again. PivotTables that a slicer filters by this field
 * follow each other. Call it within a step.
 */
export function* filteringItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  shown: readonly string[] | null,
  mayCover = false,
): Paced<void> {
  const at = fieldNamed(editor, part, name);
  // The same field number is used for the other reports, as they are filtered by the same field.
  const others = reportsFilteredWith(editor.book, part, at);
  // All are checked before the first one changes, so that a failure here doesn't leave some
  // filtered and others not.
  for (const other of others) assertOpen(editor.book, other.part);
  yield* showingItems(editor, ref, part, at, shown, mayCover);
  for (const other of others) {
    // A report that can't be edited for another reason is passed over, and the filter still holds
    // for the rest.
    if (reportLimit(editor.book, other.part) === undefined)
      yield* showingItems(editor, other.sheet, other.part, at, shown, mayCover);
  }
}

function showingItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  at: number,
  shown: readonly string[] | null,
  mayCover: boolean,
): Paced<void> {
  // null stays null and lets everything show. An empty list becomes an empty set, which wants
  // nothing and fails below.
  const wanted = shown && new Set(shown.map(label => label.toLowerCase()));
  return changingItems(editor, ref, part, at, mayCover, (items, labels, field, root) => {
    // Judged by the items of this very report: labels it doesn't have don't count, and a field
    // without items fails even when all shall show.
    const isLeft = labels.some(label => !wanted || wanted.has(label.toLowerCase()));
    if (!isLeft) throw new PivotTableError(tr('At least one item has to show.'));
    const isWanted = (_: unknown, index: number) => !wanted || wanted.has(labels[index]!.toLowerCase());
    const isPage = attribute(field, 'axis') === 'axisPage';
    // A report filter tells the name of a single item.
    const isSingle = isPage && items.length > 1 && items.filter(isWanted).length === 1;
    items.forEach((item, index) => {
      setAttribute(item, 'h', isSingle || isWanted(item, index) ? undefined : '1');
    });
    // With null the attribute of a report filter stays as it is: neither branch applies.
    if (isSingle) removeAttribute(field, 'multipleItemSelectionAllowed');
    else if (wanted && isPage) setAttribute(field, 'multipleItemSelectionAllowed', '1');
    for (const each of elements(first(root, 'pageFields'), 'pageField')) {
      // Only the filter of this field changes. Without a single item, its `item` is cleared and no
      // longer names one.
      if (attribute(each, 'fld') !== String(at)) continue;
      setAttribute(each, 'item', isSingle ? items.findIndex(isWanted) : undefined);
    }
    // Where a field has one filter only, the ticks take the place of another one.
    if (attribute(root, 'multipleFieldFilters') === '0')
      changeFilters(
        root,
        each => attribute(each, 'fld') !== String(at) || attribute(each, 'name') !== undefined,
      );
    // The order stays: ticking only changes attributes.
    return items;
  });
}

/** By the items themselves, or by a value field; new items find their place, too. Call it within a step. */
export function sortingItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  descending: boolean,
  by?: string,
): Paced<void> {
  const { book } = editor;
  const values = definitionOf(book, part).values;
  // -1 stands for sorting by the items themselves. A name that isn't found gives -1 too, so the
  // next check looks at `by` as well.
  const value =
    by === undefined ? -1 : values.findIndex(each => each.name.toLowerCase() === by.toLowerCase());
  if (by !== undefined && value < 0)
    throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name: by }));
  const at = fieldNamed(editor, part, name);
  const shared = fieldItems(cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!).fields[at]!);
  return changingItems(editor, ref, part, at, false, (items, _, field) => {
    setAttribute(field, 'sortType', descending ? 'descending' : 'ascending');
    // Sorting by the items takes away the scope of an earlier sort by a value, which would
    // otherwise go on deciding.
    putChild(field, 'autoSortScope', value < 0 ? undefined : sortScope(field, value));
    // Compares the shared items behind the entries, not their labels, so that numbers and dates
    // aren't sorted as text. A missing `x` means item 0.
    const indexOf = (element: LosslessNode) => shared[Number(attribute(element, 'x') ?? 0)]!;
    // By a value, the entries are listed in ascending order either way; `sortType` and the scope
    // carry the direction. Only a descending sort by the items turns the list itself round.
    const sign = descending && value < 0 ? -1 : 1;
    return items.toSorted((one, other) => sign * compareItems(indexOf(one), indexOf(other)));
  });
}

/**
 * Points to the value field by its place among the report's values, so the second one gives `v` 1.
 * The reference goes to `valuesReference` instead of a real field.
 */
function sortScope(field: LosslessNode, value: number): LosslessNode {
  const made = elementMaker(field);
  const reference = made('reference', { field: valuesReference, count: 1, selected: 0 }, [
    made('x', { v: value }),
  ]);
  const area = made('pivotArea', { dataOnly: 0, outline: 0, fieldPosition: 0 }, [
    made('references', { count: 1 }, [reference]),
  ]);
  return made('autoSortScope', {}, [area]);
}

/** Without labels, all items of the field open or close. Call it within a step. */
export function expandingItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  isOpen: boolean,
  labels?: readonly string[],
  mayCover = false,
): Paced<void> {
  // Leaving the labels out means all items, while an empty list means none and changes nothing.
  const wanted = labels && new Set(labels.map(label => label.toLowerCase()));
  return changingItems(editor, ref, part, fieldNamed(editor, part, name), mayCover, (items, all) => {
    items.forEach((each, index) => {
      // Items that aren't named keep their state, open or closed.
      if (wanted && !wanted.has(all[index]!.toLowerCase())) return;
      // Open is what holds without the attribute, so only closed items carry it.
      setAttribute(each, 'sd', isOpen ? undefined : '0');
    });
    return items;
  });
}
