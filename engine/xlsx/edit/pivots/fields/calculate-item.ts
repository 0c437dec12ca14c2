// New items of a field that are calculated from its others, such as East less West.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, elementMaker } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeCache } from '#xlsx/edit/pivots/cache/change-cache.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertDataEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { fieldItems } from '#xlsx/pivots/layout/items.ts';
import { itemTerms } from '#xlsx/pivots/model/calculated-items.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { fieldNamed } from './change-items.ts';
import { englishFieldFormula } from './written-formula.ts';

/**
 * An item of that name gets the formula, or is made; without a formula it goes. All reports on the same data have it. Call it
 * within a step.
 */
export function calculateItem(
  editor: WorkbookEditor,
  part: string,
  field: string,
  name: string,
  formula: string | null,
): void {
  // Nothing is changed until all checks have passed: what this function throws comes before its
  // `changeCache` call.
  assertDataEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  // One number serves for the field in the cache and in every report on it, as the cache fields
  // and the `pivotField` elements are matched by place.
  const at = fieldNamed(editor, part, field);
  const { fields, calculatedItems } = cacheOf(editor.book, cachePart);
  // The place of a label is also the number of its shared item, which formulas' areas and the
  // reports' `items` refer to. Labels are compared without case.
  const labels = fieldItems(fields[at]!).map(({ value }) => String(value ?? '').toLowerCase());
  const item = labels.indexOf(name.toLowerCase());
  // There are two numbers to keep apart: `item` is the place among the field's items, `known` the
  // place in the list of calculated items. With East, West and Diff, of which only Diff is
  // calculated, `item` is 2 and `known` is 0. For East, `known` is -1, so an ordinary item is
  // neither removed nor given a formula.
  const known = calculatedItems.findIndex(each => each.field === at && each.item === item);
  if (formula === null) {
    if (known < 0) throw new PivotTableError(tr('There is no calculated item of that name.'));
    // An item that others are calculated from has to stay, or their formulas would name something
    // that is gone.
    assertUnused(cacheOf(editor.book, cachePart).calculatedItems, at, name);
    changeCache(editor, cachePart, () => removeItem(editor, cachePart, known, at, item));
    return;
  }
  // `item` goes along because the name may belong to an ordinary item: then `known` is -1 but
  // `item` is not, and the check fails.
  if (known < 0) assertPossible(editor, cachePart, at, name, item);
  const stored = englishFieldFormula(formula, editor.options).trim();
  for (const term of itemTerms(stored)) {
    // A term has to name an item of this field other than the item itself. A formula for Diff may
    // say East, but not Diff. For a new item `item` is -1, which no place equals, so being in the
    // list is enough.
    const isKnown =
      labels.includes(term.name.toLowerCase()) && labels.indexOf(term.name.toLowerCase()) !== item;
    if (!isKnown) throw new PivotTableError(noItem(field, term.name));
  }
  changeCache(editor, cachePart, () => {
    if (known < 0) addItem(editor, cachePart, at, name, stored);
    else
      editPart(editor, cachePart, root => {
        // `known` comes from the parsed list and is used on the elements, so both need the same
        // order. Only the formula changes; the item keeps its number and the reports their
        // entries.
        setAttribute(calculatedOf(root)[known]!, 'formula', escapedText(stored));
        return true;
      });
  });
}

const noItem = (field: string, name: string) =>
  tr('The field “{field}” has no item “{name}”.', { field, name });

/**
 * Checks that hold for new items only; a new formula for a known one skips them. `taken` is the
 * place of an item that has the name already, or -1.
 */
function assertPossible(
  { book }: WorkbookEditor,
  cachePart: string,
  at: number,
  name: string,
  taken: number,
): void {
  const field = cacheOf(book, cachePart).fields[at]!;
  if (name.trim() === '' || taken >= 0)
    throw new PivotTableError(tr('Give the item a name that no other item of the field has.'));
  if (field.group || !field.isStored)
    throw new PivotTableError(tr('A field with groups can’t have calculated items. Ungroup it first.'));
  // The item will be listed in all reports on this cache, so each of them has to allow it, not
  // just the one that is being edited.
  const definitions = allReports(book)
    .filter(({ cache }) => cache === cachePart)
    .map(({ part }) => definitionOf(book, part));
  // A single value with another summary, in any of the reports, is enough to refuse. A report
  // without values passes.
  if (definitions.some(({ values }) => values.some(({ summary }) => summary !== 'sum')))
    throw new PivotTableError(tr('Calculated items need values that are summed up by Sum.'));
  if (definitions.some(({ pages }) => pages.some(each => each.field === at)))
    throw new PivotTableError(
      tr('Move the field to rows or columns first: filters have no calculated items.'),
    );
}

/**
 * Only formulas of the same field count: an item of the same name in another field doesn't hold
 * this one back.
 */
function assertUnused(
  items: readonly { readonly field: number; readonly formula: string }[],
  at: number,
  name: string,
): void {
  const isUsed = items.some(
    ({ field, formula }) =>
      field === at && itemTerms(formula).some(term => term.name.toLowerCase() === name.toLowerCase()),
  );
  if (isUsed) throw new PivotTableError(tr('Another calculated item needs this one. Delete that first.'));
}

const calculatedOf = (root: LosslessNode) => elements(first(root, 'calculatedItems'), 'calculatedItem');

/**
 * The cache comes first, with the shared item and its formula, then each report lists the item.
 * All three places have to carry the same number.
 */
function addItem(editor: WorkbookEditor, cachePart: string, at: number, name: string, formula: string): void {
  // Set while the cache is edited and read by `listItems` below, so the two calls can't change
  // places.
  let item = 0;
  editPart(editor, cachePart, root => {
    const made = elementMaker(root);
    const shared = first(elements(first(root, 'cacheFields'), 'cacheField')[at], 'sharedItems')!;
    // The new item goes to the end, so no number given out before changes. With three items it
    // becomes number 3, and the count 4.
    item = elements(shared).length;
    shared.children.push(made('s', { v: escapedText(name), f: 1 }));
    setAttribute(shared, 'count', item + 1);
    // The area says which item the formula is for: the field by its number, the item by its place
    // among the shared items.
    const reference = made('reference', { field: at }, [made('x', { v: item })]);
    const area = made('pivotArea', { cacheIndex: 1, outline: 0, fieldPosition: 0 }, [
      made('references', { count: 1 }, [reference]),
    ]);
    const list = ensureChild(root, 'calculatedItems');
    // Added last, the new item decides in cells where it meets another calculated one, until
    // `moveCalculatedItem` changes the order.
    list.children.push(made('calculatedItem', { formula: escapedText(formula) }, [area]));
    setAttribute(list, 'count', elements(list).length);
    return true;
  });
  listItems(editor, cachePart, at, items => {
    // Made anew for each report, as a node belongs into one tree. The first entry lends its
    // namespace, so the list must have at least one.
    const entry = create(sameNamespace(items[0]!, 'item'), { f: 1, x: item });
    // Entries with a `t`, such as the default subtotal, stay behind the items. From 0, 1, 2,
    // default comes 0, 1, 2, 3, default; without such an entry the item goes to the end.
    const total = items.findIndex(each => attribute(each, 't') !== undefined);
    return items.toSpliced(total < 0 ? items.length : total, 0, entry);
  });
}

/** Those behind the item move up. */
function removeItem(
  editor: WorkbookEditor,
  cachePart: string,
  known: number,
  at: number,
  item: number,
): void {
  // With item 2 gone, 3 becomes 2 and 1 stays. A missing number counts as 0, which is never behind
  // the item.
  const moveUp = (entry: LosslessNode, name: string) => {
    const place = Number(attribute(entry, name) ?? 0);
    if (place > item) setAttribute(entry, name, place - 1);
  };
  editPart(editor, cachePart, root => {
    const shared = first(elements(first(root, 'cacheFields'), 'cacheField')[at], 'sharedItems')!;
    shared.children = elements(shared).toSpliced(item, 1);
    setAttribute(shared, 'count', elements(shared).length);
    const list = first(root, 'calculatedItems')!;
    // The item's own entry goes before the walk below, so that only references of the remaining
    // formulas are renumbered.
    list.children = calculatedOf(root).toSpliced(known, 1);
    setAttribute(list, 'count', elements(list).length);
    for (const reference of walk(list, 'reference')) {
      // Numbers of other fields' items mean something else and must not move.
      if (Number(attribute(reference, 'field')) === at)
        for (const place of elements(reference, 'x')) moveUp(place, 'v');
    }
    // The last one takes the empty list with it.
    if (elements(list).length === 0) removeChildren(root, 'calculatedItems');
    return true;
  });
  listItems(editor, cachePart, at, items => {
    // The entry has to go before the others move up: otherwise the former 3 would already be 2 and
    // be taken out as well.
    const left = items.filter(
      entry => attribute(entry, 't') !== undefined || Number(attribute(entry, 'x') ?? 0) !== item,
    );
    for (const each of left) if (attribute(each, 't') === undefined) moveUp(each, 'x');
    return left;
  });
}

/**
 * Runs `change` once for each report on the cache and brings the count in line. A report whose
 * field lists no items is left as it is.
 */
function listItems(
  editor: WorkbookEditor,
  cachePart: string,
  at: number,
  change: (items: readonly LosslessNode[]) => readonly LosslessNode[],
): void {
  for (const { part } of allReports(editor.book).filter(({ cache }) => cache === cachePart)) {
    editPart(editor, part, root => {
      const list = first(elements(first(root, 'pivotFields'), 'pivotField')[at], 'items');
      if (!list) return false;
      list.children = [...change(elements(list))];
      setAttribute(list, 'count', elements(list).length);
      return true;
    });
  }
}

/** Where two calculated items meet in a cell, the later one decides. Call it within a step. */
export function moveCalculatedItem(editor: WorkbookEditor, part: string, from: number, to: number): void {
  assertDataEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const { length } = cacheOf(editor.book, cachePart).calculatedItems;
  // Also turns away fractions and NaN, which would otherwise reach the splicing.
  const isPlace = (at: number) => Number.isInteger(at) && at >= 0 && at < length;
  if (!isPlace(from) || !isPlace(to))
    throw new PivotTableError(tr('There is no calculated item at that position.'));
  // Comes after the check, so a position that doesn't exist fails even if both are the same.
  if (from === to) return;
  changeCache(editor, cachePart, () => {
    editPart(editor, cachePart, root => {
      const items = calculatedOf(root);
      // `to` is the place in the finished list: moving 0 to 2 turns A, B, C into B, C, A. The
      // moved element is read from `items`, which `toSpliced` leaves whole.
      first(root, 'calculatedItems')!.children = items.toSpliced(from, 1).toSpliced(to, 0, items[from]!);
      return true;
    });
  });
}
