// Puts the values of a field into groups: numbers into ranges, dates into months, quarters and years.
import { setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { layOut, reportsOn } from '#xlsx/edit/pivots/cache/change-cache.ts';
import { followItems, itemsOfField } from '#xlsx/edit/pivots/cache/follow-items.ts';
import { mapFields } from '#xlsx/edit/pivots/cache/map-fields.ts';
import { rangeMarkup } from '#xlsx/edit/pivots/cache/range-groups.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertDataEditable } from '#xlsx/edit/pivots/limits.ts';
import { type Arrangement, arrangementOf, arrangeReport } from '#xlsx/edit/pivots/report/arrange.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { CacheField } from '#xlsx/pivots/model/cache.ts';
import { type DateLevel, dateLevels, type RangeLevel } from '#xlsx/pivots/model/groups.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { fieldNamed } from './change-items.ts';

/**
 * Everything may be left out: dates then go by months, and limits and interval come from the
 * field's values.
 */
export interface Grouping {
  /** Of dates, from the smallest on; numbers have none. */
  readonly levels?: readonly DateLevel[];
  /** Of numbers, how much one group covers; of days, how many. */
  readonly interval?: number;
  /** Dates may be written as they are typed. */
  readonly start?: number | string;
  /**
   * Left out, it is the end that `spanOfField` finds.
   */
  readonly end?: number | string;
}

/**
 * Names for the fields that larger levels become. The smallest level stays in the grouped field,
 * which keeps its name.
 */
const levelNames: Readonly<Record<DateLevel, string>> = {
  seconds: tr('Seconds'),
  minutes: tr('Minutes'),
  hours: tr('Hours'),
  days: tr('Days'),
  months: tr('Months'),
  quarters: tr('Quarters'),
  years: tr('Years'),
};

/** What a field's groups reach over unless somebody says else; nothing for one that can't be grouped. */
export function spanOfField(field: CacheField): { readonly start: number; readonly end: number } | undefined {
  const numbers = numbersOf(field);
  // Groups without a range were put together by name, and ranges can't be laid over them.
  const isNamed = field.group !== undefined && !field.group.range;
  // A single text rules the field out, while blanks don't.
  if (numbers.length === 0 || field.items.some(({ kind }) => kind === 's') || isNamed) return undefined;
  // One by one: there may be more of them than a call takes.
  const least = numbers.reduce((one, other) => Math.min(one, other));
  const most = numbers.reduce((one, other) => Math.max(one, other));
  // Dates reach over whole days: from 45000.5 to 45010.25 gives 45000 to 45011, so the last day is
  // covered to its end. Numbers stay as they are, such as 3 to 97.
  return holdsDates(field)
    ? { start: Math.floor(least), end: Math.floor(most) + 1 }
    : { start: least, end: most };
}

/**
 * One date is enough to treat the whole field as dates.
 */
const holdsDates = ({ items }: CacheField) => items.some(({ kind }) => kind === 'd');

const numbersOf = ({ items }: CacheField) =>
  items.flatMap(({ kind, value }) =>
    (kind === 'n' || kind === 'd') && typeof value === 'number' ? [value] : [],
  );

function typedLimit(
  { book, options }: WorkbookEditor,
  limit: number | string | undefined,
): number | undefined {
  // Numbers are taken as they come, and undefined goes on so that the caller can fall back on the
  // span.
  if (typeof limit !== 'string') return limit;
  // Read as if typed into a cell, with the workbook's date system and the user's locale, since
  // both decide what number a date becomes.
  const read = parseCellInput(limit, book.date1904, options.locale);
  if (read.kind === 'value' && typeof read.value === 'number') return read.value;
  throw new PivotTableError(tr('“{text}” is neither a date nor a number.', { text: limit }));
}

/** The groups that are asked for, the smallest first. */
function rangesFor(editor: WorkbookEditor, field: CacheField, grouping: Grouping): readonly RangeLevel[] {
  const isDate = holdsDates(field);
  const span = spanOfField(field);
  if (!span) {
    throw new PivotTableError(
      tr('This field can’t be grouped: it needs dates or numbers alone, and no named groups.'),
    );
  }
  // Filtering the fixed list gives its order whatever order was asked for, and drops duplicates.
  // `groupField` relies on the smallest level being first.
  const levels = isDate ? dateLevels.filter(level => (grouping.levels ?? ['months']).includes(level)) : [];
  // A limit of 0 is kept; only a missing one falls back on the span.
  const start = typedLimit(editor, grouping.start) ?? span.start;
  const end = typedLimit(editor, grouping.end) ?? span.end;
  if (isDate && start < 0) throw new PivotTableError(tr('Dates before 1900 can’t be grouped.'));
  // Start and end may be equal, as for a field with a single number.
  if (end < start) throw new PivotTableError(tr('The groups have to end behind their start.'));
  if (isDate && levels.length === 0)
    throw new PivotTableError(tr('Choose at least one level, such as months.'));
  // For numbers, the largest power of ten that fits into the span: 0 to 950 gives 100, and 0 to 40
  // gives 10. Spans below 1 count as 1, so the interval is never less than 1 and the logarithm
  // never sees 0.
  const interval =
    grouping.interval ?? (isDate ? 1 : Math.max(1, 10 ** Math.floor(Math.log10(Math.max(end - start, 1)))));
  return (isDate ? levels : (['range'] as const)).map(by => ({
    by,
    start,
    end,
    interval: by === 'range' || (by === 'days' && levels.length === 1) ? interval : 1,
  }));
}

/** The field whose values are grouped: that of the months for "Years", too. */
export const groupedField = (fields: readonly CacheField[], at: number): number =>
  fields[at]!.group?.range ? (fields[at]!.group.base ?? at) : at;

/**
 * The field shows the smallest groups; larger ones become fields of their own, around it. Groups that it has already give
 * way to the new ones. Call it within a step.
 */
export function groupField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  grouping: Grouping,
  mayCover = false,
): void {
  assertDataEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  // May be a field made for a larger level, such as Years; `at` below is then the field with the
  // dates themselves.
  const chosen = fieldNamed(editor, part, name);
  const { fields: former } = cacheOf(editor.book, cachePart);
  const at = groupedField(former, chosen);
  // What can't be made takes no groups away.
  rangesFor(editor, former[at]!, grouping);
  // Collected before anything changes, because `arrangeAmong` needs the former state of each
  // report.
  const reports = reportsOn(editor, cachePart);
  // Existing ranges go first, and the arrangement comes back without the fields made for them.
  // Otherwise it is read as it stands.
  const before = former[chosen]!.group?.range
    ? dropGroups(editor, part, chosen)
    : arrangementOf(definitionOf(editor.book, part), cacheOf(editor.book, cachePart));
  // Read again, as dropping groups may have taken fields away and changed the numbers.
  const cache = cacheOf(editor.book, cachePart);
  const field = cache.fields[at]!;
  const ranges = rangesFor(editor, field, grouping);
  // The markup depends on whether a limit was asked for or only found, and on what the values are
  // like.
  const limits = {
    isOwnStart: grouping.start !== undefined,
    isOwnEnd: grouping.end !== undefined,
    areWhole: numbersOf(field).every(Number.isInteger),
    hasBlanks: field.items.some(({ kind }) => kind === 'm'),
  };
  // Days, months and years leave the days to the field itself and make two new fields. Names
  // already in the cache get a number.
  const outer = ranges.slice(1).map(range => ({
    range,
    name: freeFieldName(
      cache.fields.map(each => each.name),
      levelNames[range.by as DateLevel],
    ),
  }));
  // The number that the first new field will have. It holds only while new fields are added at the
  // end and in the order of `outer`.
  const firstNew = cache.fields.length;
  editPart(editor, cachePart, root => {
    const list = first(root, 'cacheFields')!;
    // Points to the last new field, which has the largest level. With 5 fields before, Months
    // becomes 5 and Years 6, so this is 6.
    const around = outer.length > 0 ? firstNew + outer.length - 1 : undefined;
    const own = rangeMarkup(editor, root, ranges[0]!, limits, { par: around, base: at });
    setChild(elements(list, 'cacheField')[at]!, own);
    for (const { range, name: called } of outer) {
      // Has no column in the source: its values come from the field at `base`.
      const attributes = { name: called, numFmtId: 0, databaseField: 0 };
      const group = rangeMarkup(editor, root, range, limits, { base: at });
      list.children.push(create(sameNamespace(root, 'cacheField'), attributes, [group]));
    }
    setAttribute(list, 'count', elements(list).length);
    return true;
  });
  // Reads the number of groups from the cache, so it has to come after that edit.
  listNewGroups(editor, cachePart, at, firstNew);
  // Larger levels go outside: Months and Years are turned round, and Date in the rows becomes
  // Years, Months, Date.
  const around = outer.map(each => each.name).reverse();
  const placed = (names: readonly string[]) =>
    names.flatMap(each => (each === field.name ? [...around, each] : [each]));
  // Only rows and columns take the new fields in. In a filter the field stays alone, and if it
  // isn't placed, the new ones aren't either.
  const next = { ...before, rows: placed(before.rows), columns: placed(before.columns) };
  arrangeAmong(editor, ref, part, next, reports, mayCover);
}

/** What the reports share has changed: all follow, and only that one may cover cells. */
export function arrangeAmong(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  arrangement: Arrangement,
  reports: ReturnType<typeof reportsOn>,
  mayCover: boolean,
): void {
  // The report that was asked about gets its new arrangement; the others keep theirs and are only
  // laid out again.
  const own = reports.find(each => each.part === part);
  arrangeReport(editor, ref, part, arrangement, mayCover, own?.before);
  layOut(
    editor,
    reports.filter(each => each !== own),
  );
}

/** All reports on the same data show the groups of the field, and have the fields from `first` on, which are new. */
function listNewGroups(editor: WorkbookEditor, cachePart: string, at: number, firstNew: number): void {
  for (const each of allReports(editor.book).filter(({ cache: own }) => own === cachePart)) {
    editPart(editor, each.part, root => {
      const list = first(root, 'pivotFields')!;
      const fields = elements(list, 'pivotField');
      const { fields: now } = cacheOf(editor.book, cachePart);
      // Has to be read before `listGroups` replaces the entries, or `followItems` would have
      // nothing to go by.
      const before = itemsOfField(root, at);
      listGroups(fields[at]!, now[at]!.group!.labels.length);
      followItems(root, at, before);
      // One `pivotField` for each new cache field, in the same order, since the two lists are
      // matched by place.
      for (let next = firstNew; next < now.length; next++) {
        const made = create(sameNamespace(root, 'pivotField'), { showAll: 0 });
        listGroups(made, now[next]!.group!.labels.length);
        list.children.push(made);
      }
      setAttribute(list, 'count', elements(list).length);
      return true;
    });
  }
}

/**
 * If Months is taken it tries Months2, then Months3, and so on.
 */
export function freeFieldName(taken: readonly string[], wanted: string): string {
  let name = wanted;
  for (let number = 2; taken.includes(name); number++) name = wanted + number;
  return name;
}

/**
 * Replaces the whole list, so hidden or closed states of former entries are gone. Twelve groups
 * give entries 0 to 11 and a default subtotal, with a count of 13.
 */
export function listGroups(field: LosslessNode, count: number): void {
  const item = (attrs: Record<string, string | number>) => create(sameNamespace(field, 'item'), attrs);
  const items = [...Array.from({ length: count }, (_, x) => item({ x })), item({ t: 'default' })];
  setChild(field, create(sameNamespace(field, 'items'), { count: items.length }, items));
}

/** The field shows its own values again; the fields that were made for it go. Call it within a step. */
export function ungroupField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  mayCover = false,
): void {
  assertDataEditable(editor.book, part);
  // Before `dropGroups`, which changes the cache and the reports' fields.
  const reports = reportsOn(editor, editor.book.package.related(part, 'pivotCacheDefinition')!);
  const next = dropGroups(editor, part, fieldNamed(editor, part, name));
  arrangeAmong(editor, ref, part, next, reports, mayCover);
}

/** Gives how the report is arranged without them; nothing is laid out yet. */
function dropGroups(editor: WorkbookEditor, part: string, chosen: number): Arrangement {
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const { fields } = cacheOf(editor.book, cachePart);
  // From Years this leads to the field with the dates; a field that names no base stands for
  // itself.
  const base = fields[chosen]!.group?.base ?? chosen;
  if (!fields[base]!.group && !fields[chosen]!.group)
    throw new PivotTableError(tr('This field has no groups.'));
  // Read before the edits, while the fields that go can still be found by name.
  const arrangement = arrangementOf(definitionOf(editor.book, part), cacheOf(editor.book, cachePart));
  // Only fields that were made for groups of this base go. Stored ones stay, as the source has
  // values for them.
  const isGone = (at: number) => !fields[at]!.isStored && fields[at]!.group?.base === base;
  // The former numbers of the fields that stay: if 5 and 6 of seven go, this is 0 to 4.
  const order = fields.flatMap((_, at) => (isGone(at) ? [] : [at]));
  const names = new Set(fields.filter((_, at) => isGone(at)).map(each => each.name));
  const { rows, columns, filters } = arrangement;
  const isPlaced = [...rows, ...columns, ...filters].includes(fields[base]!.name);
  editPart(editor, cachePart, root => {
    keepChildren(
      elements(first(root, 'cacheFields'), 'cacheField')[base]!,
      each => !each.name.endsWith('fieldGroup'),
    );
    return true;
  });
  for (const each of allReports(editor.book).filter(({ cache }) => cache === cachePart)) {
    editPart(editor, each.part, root => {
      const field = elements(first(root, 'pivotFields'), 'pivotField')[base]!;
      // The field's own values, from the cache as read before the edit. If it lists none, the
      // entries stay as they are.
      const { length } = fields[base]!.items;
      const before = itemsOfField(root, base);
      if (length > 0) listGroups(field, length);
      followItems(root, base, before);
      return true;
    });
  }
  // Comes after the loops above because `base` is a former number, and fields may get new ones
  // here.
  mapFields(editor, cachePart, order, []);
  // The values stand where only their groups did.
  const left = (list: readonly string[]) =>
    list.flatMap(each => {
      if (!names.has(each)) return [each];
      // If only Years was in the rows, Date takes its place. If Date is placed already it isn't
      // added twice, and other fields that go leave nothing behind.
      return !isPlaced && each === fields[chosen]!.name ? [fields[base]!.name] : [];
    });
  // The fields that went are replaced here by name; the rest of the arrangement, such as the
  // values, goes on unchanged.
  return { ...arrangement, rows: left(rows), columns: left(columns), filters: left(filters) };
}
