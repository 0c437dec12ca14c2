// Gives a cache other records, and lets the reports on it follow: their items are found again by their values.
import { type Paced, portion } from '#core/bytes/paced.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, named } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { numberFormatId } from '#xlsx/package/number-format-id.ts';
import { stylesPart } from '#xlsx/package/styles-part.ts';
import { fieldItems } from '#xlsx/pivots/layout/items.ts';
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { compareItems } from '#xlsx/pivots/model/item-order.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { slicedFields } from '#xlsx/slicers/connections.ts';
import { followItems, itemsOfField } from './follow-items.ts';
import { mapFields } from './map-fields.ts';
import { widenRanges } from './range-groups.ts';
import type { SourceRecords } from './source-columns.ts';
import {
  contentAttributes,
  recordsPart,
  type StoredColumn,
  storedColumn,
  valueMarkup,
} from './store-cache.ts';

export const recordsType =
  'application/vnd.openxmlformats-officedocument.spreadsheetml.pivotCacheRecords+xml';

/** Call it within a step; the reports' cells are written afterwards. */
export function* updatingCache(editor: WorkbookEditor, part: string, source: SourceRecords): Paced<void> {
  // This comes first because it may reorder the cache's fields. Whatever is read from the cache
  // below relies on stored fields standing in the order of the source's columns.
  matchFields(editor, part, source);
  const { fields, calculatedItems } = cacheOf(editor.book, part);
  const reports = allReports(editor.book).filter(({ cache }) => cache === part);
  const calculated = (at: number) =>
    new Set(calculatedItems.filter(({ field }) => field === at).map(({ item }) => item));
  const used = usedFields(
    editor,
    cacheOf(editor.book, part),
    reports.map(each => each.part),
  );
  // Counts stored fields alone, since the others have no column in the source. `stored` keeps a
  // gap for those, so its indexes remain field numbers.
  let next = 0;
  const stored: (StoredColumn | undefined)[] = [];
  for (const [at, field] of fields.entries()) {
    // Collecting the items makes up the first half of the progress, writing the records the
    // second.
    yield at / fields.length / 2;
    stored.push(
      field.isStored
        ? storedColumn(source.columns[next++]!, source.count, field, used.has(at), calculated(at))
        : undefined,
    );
  }
  // With the gaps taken out, the list lines up with `source.columns`, as recordsPart needs it.
  const columns = stored.filter(each => each !== undefined);
  const system = editor.book.date1904 ? 1904 : 1900;
  const records = yield* portion(recordsPart(source, columns, system), 0.5, 1);
  // An existing records part is overwritten in place. Otherwise one is added and tied to the cache
  // definition by a relationship, whose id the root has to name; the `r` prefix is declared along
  // with it.
  changeParts(editor, parts => {
    const name = parts.related(part, 'pivotCacheRecords');
    if (name) parts.take(name, records);
    else {
      const made = parts.add('xl/pivotCache/pivotCacheRecords1.xml', records, recordsType);
      const id = parts.relate(part, 'pivotCacheRecords', made);
      setAttribute(parts.root(part), 'r:id', id);
      setAttribute(
        parts.root(part),
        'xmlns:r',
        'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
      );
    }
  });
  // Done before the cache definition is edited, because it may itself have to edit the stylesheet.
  const formats = formatIds(
    editor,
    source.columns.map(({ format }) => format),
  );
  const regrouped = new Map<number, readonly number[]>();
  editPart(editor, part, root => {
    setAttribute(root, 'recordCount', source.count);
    // Without these attributes the format's defaults apply: the records are saved with the file
    // and are valid.
    for (const name of ['saveData', 'invalid']) removeAttribute(root, name);
    let column = 0;
    elements(first(root, 'cacheFields'), 'cacheField').forEach((field, at) => {
      const written = stored[at];
      if (!written) return;
      const values = source.columns[column++]!;
      setAttribute(field, 'numFmtId', String(formats.get(values.format)));
      const attributes = contentAttributes(values, source.count, written.items, system);
      // The item is parsed from the same markup that records use, then renamed to the namespace
      // form of this root.
      const itemOf = (value: PivotValue) => {
        const item = parseElement(valueMarkup(value, system));
        return named(item, sameNamespace(root, item.name));
      };
      const items = written.items?.map(itemOf) ?? [];
      // The calculated items are the last ones: of 5 items with 2 calculated, those from index 3
      // on are marked. Counting from the length also works for none, where slice(5) is empty,
      // while slice(-0) would take all.
      for (const item of items.slice(items.length - written.calculated)) setAttribute(item, 'f', '1');
      const shared = create(sameNamespace(root, 'sharedItems'), attributes, items);
      setChild(field, shared);
      for (const [place, moved] of widenRanges(editor, root, fields, at, values, source.count))
        regrouped.set(place, moved);
      followGroups(root, at, written);
      followCalculated(root, at, written);
    });
    return true;
  });
  // Read again after the edit, so that the reports are matched against the new items and groups.
  const now = cacheOf(editor.book, part).fields;
  for (const report of reports) {
    editPart(editor, report.part, root => {
      elements(first(root, 'pivotFields'), 'pivotField').forEach((field, at) => {
        // A grouped field shows its groups, not the items of its records, so its moves come from
        // the widened ranges. If there are none, `moved` is undefined and relist leaves the
        // numbers as they are.
        const moved = now[at]?.group ? regrouped.get(at) : stored[at]?.moved;
        const items = now[at]!.group || stored[at]?.items ? fieldItems(now[at]!) : undefined;
        // The former items have to be taken before relist overwrites them, because followItems
        // compares them with the new list.
        const before = itemsOfField(root, at);
        relist(field, items, moved);
        followItems(root, at, before);
      });
      return true;
    });
  }
}

/** Fields name their number formats by ids; the stylesheet gets those that it lacks. */
export function formatIds(editor: WorkbookEditor, codes: readonly string[]): ReadonlyMap<string, number> {
  // Codes that aren't built in hold -1 until the stylesheet gives them an id. The map also merges
  // repeated codes, and when none is left at -1 the stylesheet isn't touched.
  const ids = new Map(codes.map(code => [code, builtInFormatId(code) ?? -1]));
  const own = [...ids.keys()].filter(code => ids.get(code) === -1);
  if (own.length === 0) return ids;
  const part = changeParts(editor, parts => stylesPart(parts, editor.book.part));
  editPart(editor, part, root => {
    for (const code of own) ids.set(code, numberFormatId(root, code));
    return true;
  });
  return ids;
}

/** Fields keep their items while somebody looks at them: on an axis, filtered, or put into groups. */
function usedFields(
  { book }: WorkbookEditor,
  { fields, calculatedItems }: PivotCache,
  reports: readonly string[],
): ReadonlySet<number> {
  // A field counts as used if one report out of several needs its items, since all of them share
  // the cache. Calculated items and groups count without any report: a group refers to the items
  // of its base field by position, so the base has to keep them as well.
  const used = new Set<number>();
  for (const { field } of calculatedItems) used.add(field);
  fields.forEach(({ group }, at) => {
    if (!group) return;
    used.add(at);
    if (group.base !== undefined) used.add(group.base);
  });
  for (const part of reports) {
    definitionOf(book, part).fields.forEach(({ axis, items }, at) => {
      const isMarked = items.some(
        ({ isHidden, isCollapsed, caption }) => isHidden || isCollapsed || caption !== undefined,
      );
      if (axis || isMarked) used.add(at);
    });
    for (const at of slicedFields(book, part)) used.add(at);
  }
  return used;
}

/** Items that came into the base field stand for themselves, beside the groups. */
function followGroups(root: LosslessNode, base: number, { items = [], moved }: StoredColumn): void {
  for (const field of elements(first(root, 'cacheFields'), 'cacheField')) {
    const group = first(field, 'fieldGroup');
    const places = first(group, 'discretePr');
    if (!group || !places || Number(attribute(group, 'base') ?? -1) !== base) continue;
    const labels = first(group, 'groupItems')!;
    const before = elements(places).map(each => Number(attribute(each, 'v') ?? 0));
    // From the new place of each surviving base item to the label of its group. With former groups
    // 0, 1, 0 and moves 0, -1, 1, the places 0 and 1 both lead to group 0. A third item that is
    // new finds nothing and gets a label of its own.
    const groupOf = new Map(
      moved.flatMap((place, item) => (place < 0 ? [] : [[place, before[item]!] as const])),
    );
    const entries = items.map((value, item) => {
      let at = groupOf.get(item);
      if (at === undefined) {
        // The length is taken before the label is added, so it is the index of the new label.
        // Labels are added but not removed, which keeps the numbers of the existing groups valid.
        at = elements(labels).length;
        labels.children.push(create(sameNamespace(root, 's'), { v: String(value.value ?? '') }));
      }
      return create(sameNamespace(root, 'x'), { v: at });
    });
    places.children = entries;
    setAttribute(places, 'count', entries.length);
    setAttribute(labels, 'count', elements(labels).length);
  }
}

/**
 * Formulas of calculated items point at items of a field by number, and these numbers shift when
 * items go or come in. With moves of -1, 0, 3, a reference to item 2 is rewritten to 3.
 */
function followCalculated(root: LosslessNode, field: number, { moved }: StoredColumn): void {
  for (const reference of walk(first(root, 'calculatedItems'), 'reference')) {
    const place = first(reference, 'x');
    if (place && Number(attribute(reference, 'field')) === field)
      setAttribute(place, 'v', moved[Number(attribute(place, 'v') ?? 0)]);
  }
}

/** `moved` tells where each former item is now; without it, all are where they were. */
function relist(
  field: LosslessNode,
  items: readonly PivotValue[] | undefined,
  moved: readonly number[] | undefined,
): void {
  if (!items) {
    removeChildren(field, 'items');
    return;
  }
  const name = (local: string) => sameNamespace(field, local);
  const list = first(field, 'items') ?? create(name('items'));
  const isTotal = (element: LosslessNode) =>
    attribute(element, 't') !== undefined && attribute(element, 't') !== 'data';
  const listed = new Set<number>();
  // The filter also renumbers what it keeps. An item falls out if it is gone, lies beyond the new
  // list or has a number already taken. With moves of -1, 0, 2, entries listed as 2, 0, 1 become 2
  // and 0. The order is that of the report, so a manual arrangement survives.
  const kept = elements(list).filter(item => {
    if (localName(item) !== 'item' || isTotal(item)) return false;
    const before = Number(attribute(item, 'x') ?? 0);
    const now = moved ? (moved[before] ?? -1) : before;
    if (now < 0 || now >= items.length || listed.has(now)) return false;
    listed.add(now);
    setAttribute(item, 'x', now);
    return true;
  });
  // Whoever chose some items didn't choose those that came since.
  const isChosen =
    kept.some(each => attribute(each, 'h') === '1') && attribute(field, 'includeNewItemsInFilter') !== '1';
  // Items not yet listed come behind the kept ones, and are hidden if the field shows a selection.
  const added = items.flatMap((_, at) =>
    listed.has(at) ? [] : [create(name('item'), { h: isChosen ? 1 : undefined, x: at })],
  );
  const shown = (element: LosslessNode) => items[Number(attribute(element, 'x'))]!;
  const sorting = attribute(field, 'sortType');
  const sign = sorting === 'descending' ? -1 : 1;
  const isSorted = sorting === 'ascending' || sorting === 'descending';
  const all = [...kept, ...added];
  // A field with a sort order takes the new items into it; otherwise they stay at the end.
  if (isSorted) all.sort((one, other) => sign * compareItems(shown(one), shown(other)));
  const totals = elements(list).filter(isTotal);
  const hasDefault = !['0', 'false'].includes(attribute(field, 'defaultSubtotal') ?? '1');
  // Subtotals are on unless the attribute says otherwise, and then the list needs an entry for
  // them. They stand behind all items.
  if (totals.length === 0 && hasDefault) totals.push(create(name('item'), { t: 'default' }));
  list.children = [...all, ...totals];
  setAttribute(list, 'count', all.length + totals.length);
  setChild(field, list);
}

/** The cache's fields follow the columns of the source by their names. Those without a column stand behind them. */
function matchFields(editor: WorkbookEditor, part: string, { columns }: SourceRecords): void {
  const { fields } = cacheOf(editor.book, part);
  // Compared without regard to case, and limited to stored fields, so that a column can't take
  // over a calculated field or a group of the same name.
  const places = new Map(
    fields.flatMap(({ name, isStored }, at) => (isStored ? [[name.toLowerCase(), at] as const] : [])),
  );
  // For each new position, the number of the former field, or -1 for a new column. With fields
  // Region, Sales and a calculated Bonus, the columns Sales, Year, Region give 1, -1, 0, 2. A
  // column's present name is tried before its other names, and the search tests for undefined
  // because field 0 is a valid result.
  const order = [
    ...columns.map(
      ({ name, otherNames }) =>
        [name, ...otherNames].map(each => places.get(each.toLowerCase())).find(at => at !== undefined) ?? -1,
    ),
    ...fields.flatMap(({ isStored }, at) => (isStored ? [] : [at])),
  ];
  // The length has to be compared too: if the last column has gone, the remaining positions all
  // still match.
  const isSame = order.length === fields.length && order.every((at, place) => at === place);
  if (!isSame)
    mapFields(
      editor,
      part,
      order,
      columns.map(({ name }) => name),
    );
}
