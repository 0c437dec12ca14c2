// Puts items of a field together under a new name: the groups are a field of their own around it.
import { setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { reportsOn } from '#xlsx/edit/pivots/cache/change-cache.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertDataEditable } from '#xlsx/edit/pivots/limits.ts';
import { arrangementOf } from '#xlsx/edit/pivots/report/arrange.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import type { CacheField } from '#xlsx/pivots/model/cache.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { fieldNamed } from './change-items.ts';
import { arrangeAmong, freeFieldName, listGroups } from './group-field.ts';

/**
 * Takes the labels of chosen items and finds their numbers in the cache, works out a new division
 * into groups, and writes it into the cache definition. Each report on that cache then gets a
 * matching entry in its own field list, and the report that was asked for is arranged anew. The
 * former arrangement is read before the first edit, since the new one is built from it. A base
 * field that is grouped already keeps its group field, whose division is replaced.
 */
interface Groups {
  /** Of each item of the base field, its group. */
  readonly groupOf: readonly number[];
  readonly labels: readonly string[];
}

/** Items that aren't in a group stand for themselves. Call it within a step. */
export function groupItems(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  items: readonly string[],
  mayCover = false,
): void {
  // This looks at the other reports on the same cache too, because their definitions are edited
  // further down.
  assertDataEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const base = fieldNamed(editor, part, name);
  const cache = cacheOf(editor.book, cachePart);
  const field = cache.fields[base]!;
  if (field.group || !field.isStored)
    throw new PivotTableError(tr('Select items of a field that has no groups itself.'));
  const texts = itemTexts(editor.book, part, base, editor.options.locale);
  const wanted = new Set(items.map(label => label.toLowerCase()));
  // Labels match without regard to case, and the place in `texts` is the item's number in the
  // cache. With texts North, South, East, the labels "east" and "NORTH" give 0 and 2. Labels that
  // match nothing are passed over, as long as one matches.
  const chosen = new Set(texts.flatMap((text, item) => (wanted.has(text.toLowerCase()) ? [item] : [])));
  if (chosen.size === 0) throw new PivotTableError(tr('Select the items to group first.'));
  const known = cache.fields.findIndex(({ group }) => group?.base === base && group.groupOf.length > 0);
  const groups = regrouped(known < 0 ? undefined : cache.fields[known]!, texts, chosen);
  // A new group field goes to the end, so the numbers by which reports refer to the existing
  // fields stay as they are.
  const at = known < 0 ? cache.fields.length : known;
  const called = freeFieldName(
    cache.fields.map(each => each.name),
    `${field.name}2`,
  );
  const before = arrangementOf(definitionOf(editor.book, part), cache);
  const reports = reportsOn(editor, cachePart);
  editPart(editor, cachePart, root => {
    const list = first(root, 'cacheFields')!;
    const fields = elements(list, 'cacheField');
    const markup = groupMarkup(root, base, groups);
    if (known >= 0) setChild(fields[known]!, markup);
    else {
      const attributes = { name: escapedText(called), numFmtId: 0, databaseField: 0 };
      list.children.push(create(sameNamespace(root, 'cacheField'), attributes, [markup]));
      // The base field points to its group field by `par`, while the group field names its base in
      // `fieldGroup`.
      const parent = create(sameNamespace(root, 'fieldGroup'), { par: at });
      setChild(fields[base]!, parent);
    }
    setAttribute(list, 'count', elements(list).length);
    return true;
  });
  for (const each of allReports(editor.book).filter(({ cache: own }) => own === cachePart)) {
    editPart(editor, each.part, root => {
      const list = first(root, 'pivotFields')!;
      // A report's field list runs parallel to the fields of the cache, so a new cache field needs
      // an entry at the same place in every report.
      if (known < 0) list.children.push(create(sameNamespace(root, 'pivotField'), { showAll: 0 }));
      listGroups(elements(list, 'pivotField')[at]!, groups.labels.length);
      setAttribute(list, 'count', elements(list).length);
      return true;
    });
  }
  // If City is grouped for the first time and the new field is called City2, rows of Region, City
  // become Region, City2, City. A known group field stays where the report has it.
  const around = known < 0 ? [called] : [];
  const placed = (names: readonly string[]) =>
    names.flatMap(each => (each === field.name ? [...around, each] : [each]));
  const next = { ...before, rows: placed(before.rows), columns: placed(before.columns) };
  arrangeAmong(editor, ref, part, next, reports, mayCover);
}

/** The new group comes behind the others; those that nothing is left of go. */
function regrouped(
  known: CacheField | undefined,
  texts: readonly string[],
  chosen: ReadonlySet<number>,
): Groups {
  const { groupOf = [], labels = [] } = known?.group ?? {};
  // Item texts count as taken too, because an item without a group is labelled by its text, and
  // equal labels become one group below.
  const taken = new Set([...labels, ...texts].map(label => label.toLowerCase()));
  let number = 1;
  while (taken.has(`group${number}`)) number++;
  // Example: items A, B, C, D with A and B in Group1. Choosing C and D gives Group1, Group1,
  // Group2, Group2, so `left` is Group1, Group2 and `groupOf` is 0, 0, 1, 1. An item without a
  // former group falls to -1, finds no label and takes its own text.
  const own = texts.map((text, item) =>
    chosen.has(item) ? tr('Group{number}', { number }) : (labels[groupOf[item] ?? -1] ?? text),
  );
  const left = [...new Set(own)];
  return { groupOf: own.map(label => left.indexOf(label)), labels: left };
}

function groupMarkup(root: LosslessNode, base: number, { groupOf, labels }: Groups): LosslessNode {
  const made = elementMaker(root);
  return made('fieldGroup', { base }, [
    made(
      'discretePr',
      { count: groupOf.length },
      groupOf.map(v => made('x', { v })),
    ),
    made(
      'groupItems',
      { count: labels.length },
      labels.map(label => made('s', { v: escapedText(label) })),
    ),
  ]);
}
