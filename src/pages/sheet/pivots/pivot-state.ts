// What the window shows of the PivotTable that the active cell lies in.
import { attr, child, children } from '#core/xml/node.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { groupedField } from '#xlsx/edit/pivots/fields/group-field.ts';
import { askedFilter, type FieldFilter } from '#xlsx/edit/pivots/filters/filter-field.ts';
import { reportLimit } from '#xlsx/edit/pivots/limits.ts';
import { type Arrangement, arrangementOf } from '#xlsx/edit/pivots/report/arrange.ts';
import { formOf, type ReportForm } from '#xlsx/edit/pivots/report/report-options.ts';
import { detailsAt } from '#xlsx/edit/pivots/report/show-details.ts';
import { cellKey, pivotButtons } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { pivotLayouts, pivotValue } from '#xlsx/pivots/data/layouts.ts';
import type { PivotSource } from '#xlsx/pivots/model/cache.ts';
import {
  isItemShown,
  type PivotDefinition,
  type PivotLook,
  valuesField,
} from '#xlsx/pivots/model/definition.ts';
import { cacheOf, definitionOf, reportAt } from '#xlsx/pivots/reports.ts';

/**
 * One entry for each field of the cache, in the same order, so the position is the field's number.
 */
export interface PivotFieldState {
  readonly name: string;
  /** As the report calls it. */
  readonly caption: string;
  /** It holds nothing but numbers, so that it is summed up when it is ticked. */
  readonly isNumeric: boolean;
  /**
   * Set by a condition, by a top filter, or by at least one item that is hidden.
   */
  readonly isFiltered: boolean;
  readonly isDate: boolean;
  readonly isGrouped: boolean;
  /** By steps or by what the calendar says, also anew. */
  readonly canBeGrouped: boolean;
  /** What is asked beside ticked items. */
  readonly filters: readonly FieldFilter[];
  /** From the sums of others. */
  readonly isCalculated: boolean;
}

export interface PivotState {
  readonly name: string;
  readonly fields: readonly PivotFieldState[];
  /** As the dialog of its source shows it. */
  readonly source: string;
  /**
   * Uses names of fields, while the definition behind it works with numbers.
   */
  readonly arrangement: Arrangement;
  readonly look: PivotLook;
  readonly form: ReportForm;
  readonly totalRow: boolean;
  readonly totalColumn: boolean;
  /** Why it can only be looked at. */
  readonly limit?: string;
  /** The field whose item, or the value field whose result, stands in the active cell. */
  readonly here?: string;
  /** The active cell holds a value whose records can be listed. */
  readonly hasDetails: boolean;
}

export function pivotState({ book, sheet, selection }: SheetSession): PivotState | undefined {
  const { row, column } = selection.active;
  const found = reportAt(book, sheet, row, column);
  // A report whose cache is not in the package is treated like no PivotTable at all, since neither
  // its fields nor its source could be read.
  if (!found?.cache || !book.package.has(found.cache)) return undefined;
  const definition = definitionOf(book, found.part);
  const cache = cacheOf(book, found.cache);
  // The elements as stored are needed beside the read cache for their attributes about content.
  // Both are matched by position, so neither list may be filtered or sorted.
  const stored = children(child(book.package.xml(found.cache), 'cacheFields'), 'cacheField');
  const contentOf = (at: number) => child(stored[at], 'sharedItems');
  const fields = cache.fields.map(({ name, group, formula }, at) => {
    const content = contentOf(at);
    // A calculated field counts as numeric whatever is stored for it. Any other must hold numbers
    // and no mixed types.
    const isNumeric =
      formula !== undefined ||
      (attr(content, 'containsNumber') === '1' && attr(content, 'containsMixedTypes') !== '1');
    const isDate = attr(content, 'containsDate') === '1';
    // Whether steps make sense is judged by the field that groupedField gives, which needn't be
    // the field itself.
    const grouped = contentOf(groupedField(cache.fields, at));
    const hasSteps = attr(grouped, 'containsDate') === '1' || attr(grouped, 'containsNumber') === '1';
    const filters = filtersOf(definition, at);
    // A field that the definition doesn't know has no items to hide, so only its filters count.
    const isFiltered =
      filters.length > 0 ||
      (definition.fields[at]?.items.some((_, place) => !isItemShown(definition, at, place)) ?? false);
    // Grouping needs dates or numbers and containsString to be exactly 0: if the attribute is
    // missing, the field can't be grouped. A field that has a group already can be grouped anew
    // only if that group has a range.
    return {
      name,
      caption: definition.fields[at]?.caption ?? name,
      isNumeric,
      isFiltered,
      filters,
      isDate,
      isGrouped: group !== undefined,
      canBeGrouped:
        hasSteps && attr(grouped, 'containsString') === '0' && (!group || group.range !== undefined),
      isCalculated: formula !== undefined,
    };
  });
  const limit = reportLimit(book, found.part);
  // The cast is sound as long as fieldHere reads nothing of the session but these three.
  const here = fieldHere({ book, sheet, selection } as SheetSession, found.part);
  // Limit and here are left out when there is nothing to say, so a test for undefined is enough
  // for readers.
  return {
    name: definition.name,
    fields,
    source: sourceText(cache.source),
    arrangement: arrangementOf(definition, cache),
    look: definition.style,
    form: formOf(definition),
    totalRow: definition.hasRowTotals,
    totalColumn: definition.hasColumnTotals,
    hasDetails: detailsAt(book, found, selection.active) !== undefined,
    ...(limit !== undefined && { limit }),
    ...(here !== undefined && { here }),
  };
}

/**
 * Conditions come before top filters, each group in the order of the definition.
 */
function filtersOf(definition: PivotDefinition, at: number): readonly FieldFilter[] {
  const { topFilters, conditionFilters, values } = definition;
  // Filters refer to values by number, and the window shows names. A number without a value
  // becomes an empty name.
  const names = values.map(({ name }) => name);
  return [
    ...conditionFilters.filter(({ field }) => field === at).map(each => askedFilter(each, names)),
    ...topFilters
      .filter(({ field }) => field === at)
      .map(({ kind, amount, isTop, value }) => ({
        about: 'top' as const,
        by: names[value] ?? '',
        kind,
        amount,
        isTop,
      })),
  ];
}

function sourceText(source: PivotSource): string {
  // A cache without a source in the workbook shows an empty text.
  if (!source) return '';
  // A source with a name is shown by that alone, and any other as sheet, exclamation mark and
  // range.
  return 'name' in source ? source.name : `${sheetPrefixText(source.sheet)}!${source.ref}`;
}

/** The innermost field that leads to the active cell. */
function fieldHere({ book, sheet, selection }: SheetSession, part: string): string | undefined {
  const { row, column } = selection.active;
  const { range, pages, fields, rows } = definitionOf(book, part);
  const cache = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!);
  // The caption goes before the name in the cache, as commands look for the field by its caption.
  // The placeholder for values is no field and gives undefined.
  const nameOf = (at: number | undefined) =>
    at === undefined || at === valuesField ? undefined : (fields[at]?.caption ?? cache.fields[at]?.name);
  // Report filters end one empty row above the report. With range.top 5 and two filters, row 2
  // gives the first and row 3 the second, while row 4 lies past the end and gives undefined.
  if (row < range.top) return nameOf(pages[row - (range.top - 1 - pages.length)]?.field);
  const layout = pivotLayouts(book, sheet).find(
    ({ area }) => area.top === range.top && area.left === range.left,
  );
  if (!layout) return undefined;
  // Among the results it is the name of the value that counts, not a field.
  if (row >= layout.firstRow && column >= layout.firstColumn)
    return pivotValue(layout, row, column)?.names[1];
  // The length of a line's path is its depth: a path of 2 gives the second row field. A line
  // without a path, or none at all, falls back to the first.
  if (row >= layout.firstRow)
    return nameOf(rows[Math.max((layout.rows.lines[row - layout.firstRow]?.path.length ?? 1) - 1, 0)]);
  // In the headers an arrow names the field exactly, but only if it serves a single one. A shared
  // arrow leaves the choice to the position below.
  const arrow = pivotButtons(book, sheet).get(cellKey(row, column));
  if (arrow?.kind === 'arrow' && arrow.fields.length === 1) return nameOf(arrow.fields[0]);
  if (column < layout.firstColumn) return nameOf(rows[0]);
  // The row tells the depth of the column field. The report's top row and the one below both give
  // the first field, and the next one gives the second.
  return nameOf(layout.columns.fields[Math.max(row - range.top - 1, 0)]);
}
