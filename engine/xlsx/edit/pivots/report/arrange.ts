// Which fields of a PivotTable stand where, and what is calculated of them.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { putChild } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { withStoredCode } from '#xlsx/edit/cells/looks/stored-number-format.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { hideAllBut, takeOnlyItem } from '#xlsx/edit/pivots/cache/follow-items.ts';
import { renewingReports } from '#xlsx/edit/pivots/cache/refresh.ts';
import { cachedColumns, PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { formatIds } from '#xlsx/edit/pivots/cache/update-cache.ts';
import { changeFilters, followValues } from '#xlsx/edit/pivots/filters/stored-filters.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { comparedAs } from '#xlsx/pivots/layout/show-as.ts';
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { type PivotDefinition, valuesField } from '#xlsx/pivots/model/definition.ts';
import { cacheOf, definitionOf, formatCode } from '#xlsx/pivots/reports.ts';
import { slicedFields } from '#xlsx/slicers/connections.ts';
import { usualCodes } from './usual-format.ts';
import { formerReport, writingReport } from './write-report.ts';
import { type ArrangedValue, type ValueGround, valueElements } from './write-values.ts';

/** Fields by the names of their source, from the outermost on; those that aren't named don't show. */
export interface Arrangement {
  readonly rows: readonly string[];
  readonly columns: readonly string[];
  readonly filters: readonly string[];
  /**
   * The order counts, as the values are written in it; the same field may occur more than once.
   */
  readonly values: readonly ArrangedValue[];
  /** Several values stand below each other. */
  readonly valuesOnRows?: boolean;
}

/** Among the names of rows and columns it stands for the values. */
export const valuesName = 'Σ';

/**
 * Reads a stored definition back as names, so that it can be changed and written again.
 * `valuesOnRows` isn't set, because the place of the values is already told by their name among
 * the rows or columns.
 */
export function arrangementOf(definition: PivotDefinition, { fields }: PivotCache): Arrangement {
  // The index that marks the values becomes “Σ”. An index without a field in the cache gives no
  // name and drops out.
  const names = (axis: readonly number[]) =>
    axis.flatMap(at => (at === valuesField ? [valuesName] : (fields[at]?.name ?? [])));
  return {
    rows: names(definition.rows),
    columns: names(definition.columns),
    filters: names(definition.pages.map(({ field }) => field)),
    values: definition.values.map(({ field, summary, name, showAs, baseField }) => ({
      field: fields[field]?.name ?? '',
      summary,
      name,
      showAs,
      ...(comparedAs.includes(showAs) && { baseField: fields[baseField]?.name ?? '' }),
    })),
  };
}

/** Call it within a step. */
export const arrangeReport = (...report: Parameters<typeof arrangingReport>): void =>
  finished(arrangingReport(...report));

/** The same with pauses. `before` is for a report whose fields have changed already. */
export function* arrangingReport(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  asked: Arrangement,
  mayCover = false,
  before = formerReport(editor.book, editor.sheet(ref), part),
): Paced<void> {
  // Comes before anything is read or written, so a report that can't be edited stays untouched.
  assertEditable(editor.book, part);
  const { fields } = definitionOf(editor.book, part);
  // The fields of the cache and of the definition share their order, so a position found by name
  // here also fits `fields`.
  const names = cacheOf(editor.book, editor.book.package.related(part, 'pivotCacheDefinition')!).fields;
  // False only for a field that exists but has no items yet. A name that isn't found gives
  // undefined, which counts as known, so it causes no extra pass and is dealt with when the values
  // are written.
  const isKnown = (field: string | undefined) =>
    fields[names.findIndex(({ name }) => name === field)]?.items.length !== 0;
  // One pass is enough when no value is compared to an item, or when the items are there already.
  if (asked.values.every(({ baseField, baseItem }) => baseItem === undefined || isKnown(baseField))) {
    yield* arranging(editor, ref, part, asked, mayCover, before);
    return;
  }
  // A field's items, to which values are compared, are known once it stands in the report.
  const values = asked.values.map(({ showAs, baseField, baseItem, ...value }) => value);
  // Two passes: a value shown as the difference from “East” needs the position of East, but Region
  // has no items until it is placed. The first pass writes plain values and so gets the items
  // listed, the second adds the comparison.
  yield* arranging(editor, ref, part, { ...asked, values }, mayCover, before);
  // The first pass has already rewritten the report, so its former state must be taken again
  // instead of using `before`.
  yield* arranging(editor, ref, part, asked, mayCover, formerReport(editor.book, editor.sheet(ref), part));
}

/**
 * Writes the definition first and the cells after it. `before` has to describe the report ahead of
 * that change, because it can't be read from the definition any more.
 */
function* arranging(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  asked: Arrangement,
  mayCover: boolean,
  before: ReturnType<typeof formerReport>,
): Paced<void> {
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const cache = cacheOf(editor.book, cachePart);
  // Must be read before the edit below, which gives the report its values.
  const isNew = definitionOf(editor.book, part).values.length === 0;
  const kept = slicedFields(editor.book, part);
  // Gives the position among the items of the field, not the index into the cache. Case doesn't
  // matter. Items without an index, such as totals, get -1, for which there is no text, so they
  // never match.
  const itemOf = (field: number, label: string) => {
    const texts = itemTexts(editor.book, part, field, editor.options.locale);
    const at = definitionOf(editor.book, part).fields[field]!.items.findIndex(
      ({ index = -1 }) => texts[index]?.toLowerCase() === label.toLowerCase(),
    );
    if (at < 0) throw new PivotTableError(tr('The base field has no item “{name}”.', { name: label }));
    return at;
  };
  // Done before the codes are collected, so that the ids made below belong to the same formats
  // that the values carry.
  const arrangement = { ...asked, values: asked.values.map(value => withStoredCode(editor, value)) };
  // A field that isn't found falls back to format 0. The unknown name is reported later, by
  // `indexOf` in `writeArrangement`.
  const formatOf = (field: number) => formatCode(editor.book, cache.fields[field]?.numberFormat ?? 0);
  const codes = arrangement.values.flatMap(({ field, numberFormat }) => [
    ...(numberFormat === undefined ? [] : [numberFormat]),
    ...usualCodes(formatOf(cache.fields.findIndex(each => each.name.toLowerCase() === field.toLowerCase()))),
  ]);
  // The ids are ready before the definition is edited, so that edit only has to use them.
  const formats = formatIds(editor, codes);
  editPart(editor, part, root => {
    writeArrangement(root, cache, arrangement, kept, { itemOf, formatOf, formats });
    return true;
  });
  // Read again, since the edit has just changed which fields stand on an axis.
  const { fields } = definitionOf(editor.book, part);
  // A field placed for the first time has an axis but an empty list of items, though the cache
  // holds its data. Then the items must be built before the cells can be written.
  const misses = fields.some(
    ({ axis, items }, at) => axis !== undefined && items.length === 0 && cache.fields[at]?.isStored,
  );
  if (misses) {
    // The records come from the cache and not from the source cells, so rearranging doesn't bring
    // in newer data.
    const source = cachedColumns(editor.book, cache, id => formatCode(editor.book, id));
    // A report that had no values until now may grow over cells even without `mayCover`.
    const growing = mayCover || isNew ? part : undefined;
    // All reports on this cache are written again. The map hands over the former state of this
    // one, whose definition has changed already; the others are still read as they stand.
    yield* renewingReports(editor, cachePart, source, growing, new Map([[part, before]]));
  } else yield* writingReport(editor, ref, part, before, mayCover);
}

/** Fields that are `kept` are filtered by slicers, wherever they stand. */
function writeArrangement(
  root: LosslessNode,
  { fields }: PivotCache,
  arrangement: Arrangement,
  kept: ReadonlySet<number>,
  found: Pick<ValueGround, 'itemOf' | 'formatOf' | 'formats'>,
): void {
  // Names are matched without regard to case, and one that isn't found stops the edit.
  const indexOf = (name: string) => {
    const found = fields.findIndex(each => each.name.toLowerCase() === name.toLowerCase());
    if (found < 0) throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name }));
    return found;
  };
  const { values } = arrangement;
  const hasMany = values.length > 1;
  const axis = (names: readonly string[], isUsual: boolean) => {
    // The name of the values stands for no source field, so it must not reach `indexOf`, which
    // would throw.
    const real = names.map(name => (name === valuesName ? valuesField : indexOf(name)));
    const isNamed = [...arrangement.rows, ...arrangement.columns].includes(valuesName);
    // With one value or none there is nothing to lay out side by side, so the entry for the values
    // is taken out even if it was named.
    if (!hasMany) return real.filter(at => at !== valuesField);
    // Several values need a place. With two values, Region as row and nothing named, the rows stay
    // as they are and the columns become the values entry alone. If either axis names the values,
    // that place holds and nothing is added.
    return isNamed || !isUsual ? real : [...real, valuesField];
  };
  // The two conditions exclude each other, so the entry for the values is added to one axis at
  // most.
  const rows = axis(arrangement.rows, arrangement.valuesOnRows === true);
  const columns = axis(arrangement.columns, arrangement.valuesOnRows !== true);
  const pages = arrangement.filters.map(indexOf);
  const placed = [...rows, ...columns, ...pages].filter(at => at !== valuesField);
  if (placed.some(at => fields[at]!.formula !== undefined))
    throw new PivotTableError(tr('Calculated fields can only be placed in the Values area.'));
  // A set drops repeats: Region as both row and filter gives two places but a set of one, so it
  // throws. Values aren't in `placed`, so a field may be summed and stand on an axis as well.
  if (new Set(placed).size < placed.length) {
    throw new PivotTableError(tr('A field can stand in one place only, beside its values.'));
  }
  // The last names to be resolved; an unknown field has thrown by here, before the first change to
  // the markup.
  const summed = new Set(values.map(({ field }) => indexOf(field)));
  // The position of an entry is the index of its field, which is why `rows`, `columns` and `pages`
  // can be compared with it.
  elements(first(root, 'pivotFields'), 'pivotField').forEach((entry, at) => {
    const stands = rows.includes(at)
      ? 'axisRow'
      : columns.includes(at)
        ? 'axisCol'
        : pages.includes(at)
          ? 'axisPage'
          : undefined;
    // Has to come before the next line, which overwrites the axis that shows whether the field
    // stood in the report. Fields with slicers keep their filters, since those work without a
    // place.
    if (attribute(entry, 'axis') !== undefined && !stands && !kept.has(at)) dropFilters(root, at);
    setAttribute(entry, 'axis', stands);
    setAttribute(entry, 'dataField', summed.has(at) ? 1 : undefined);
  });
  const made = elementMaker(root);
  // An empty list passes undefined to `putChild` instead of an element with a count of 0.
  const put = (name: string, entries: readonly LosslessNode[]) =>
    putChild(root, name, entries.length > 0 ? made(name, { count: entries.length }, entries) : undefined);
  put(
    'rowFields',
    rows.map(x => made('field', { x })),
  );
  put(
    'colFields',
    columns.map(x => made('field', { x })),
  );
  // Taken before the page fields are replaced below, as both the loop and the new list draw on the
  // old entries.
  const formerPages = elements(first(root, 'pageFields'), 'pageField');
  for (const entry of formerPages) {
    const [at, item] = [Number(attribute(entry, 'fld')), attribute(entry, 'item')];
    // A filter that showed a single item keeps its effect when the field moves to the rows or
    // columns: there the choice is expressed by hiding all the other items.
    if (item !== undefined && (rows.includes(at) || columns.includes(at))) hideAllBut(root, at, Number(item));
  }
  // An entry that was there already is used again, with the item chosen in it. Only a field new to
  // the filters gets a fresh entry, whose item comes from `takeOnlyItem`.
  put(
    'pageFields',
    pages.map(
      fld =>
        formerPages.find(each => attribute(each, 'fld') === String(fld)) ??
        made('pageField', { fld, item: takeOnlyItem(root, fld), hier: -1 }),
    ),
  );
  // The old entries are needed twice: to build the new ones from, and to tell afterwards where
  // each has gone.
  const formerValues = elements(first(root, 'dataFields'), 'dataField');
  const names = fields.map(({ name }) => name);
  const hasText = (at: number) => fields[at]!.hasText;
  const ground = { names, fieldOf: indexOf, hasText, ...found };
  const nextValues = valueElements(root, values, ground, formerValues);
  put('dataFields', nextValues);
  // Lists the new position of each former value, so what refers to values by position can follow.
  // If A and B become B alone, this gives -1 and 0. It compares the nodes themselves, so a value
  // counts as the same only if its node was used again.
  followValues(
    root,
    formerValues.map(value => nextValues.indexOf(value)),
  );
  // Follows from where the values ended up, not from `valuesOnRows`, so naming them among the rows
  // counts as well. With a single value it is always unset.
  setAttribute(root, 'dataOnRows', rows.includes(valuesField) ? '1' : undefined);
}

/** A field that nobody sees any more leaves no records out. */
function dropFilters(root: LosslessNode, at: number): void {
  // The test holds for filters on other fields and for those that have a name; only unnamed
  // filters on this field fail it.
  changeFilters(root, each => attribute(each, 'fld') !== String(at) || attribute(each, 'name') !== undefined);
  const field = elements(first(root, 'pivotFields'), 'pivotField')[at];
  // Items hidden by hand would go on leaving records out although the field no longer stands
  // anywhere, so the mark is removed from each.
  for (const each of elements(first(field, 'items'), 'item')) removeAttribute(each, 'h');
}
