// Lets everything in a PivotTable count again; slicers and timelines that are connected to it follow.

import { filterItems } from '#xlsx/edit/pivots/fields/change-items.ts';
import { choosePeriod } from '#xlsx/edit/slicers/choose-periods.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { connectionsOf } from '#xlsx/slicers/connections.ts';
import { cachedTimeline } from '#xlsx/slicers/read-timelines.ts';
import { filterField } from './filter-field.ts';

/** Of one field, or of all. Call it within a step. */
export function clearFilters(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  field: string | undefined,
  mayCover = false,
): void {
  const { book } = editor;
  const { fields } = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!);
  // Timelines go first and by their own way, because `filterField` keeps filters that carry a
  // name, as those of timelines do.
  for (const { cachePart, field: at } of connectionsOf(book, part, 'timeline')) {
    const timeline =
      field === undefined || fields[at]?.name === field ? cachedTimeline(book, cachePart) : undefined;
    if (timeline?.selection) choosePeriod(editor, timeline, undefined);
  }
  // Read after the timelines were reset, so that the checks below see the definition as it stands
  // then.
  const { fields: own, pages, conditionFilters, topFilters } = definitionOf(editor.book, part);
  fields.forEach(({ name }, at) => {
    if (field !== undefined && name !== field) return;
    const isAsked = [...conditionFilters, ...topFilters].some(each => each.field === at);
    // Hidden items and a page field set to one item both mean that a part is shown. This is judged
    // from the definition read above, so lifting the conditions first doesn't change whether the
    // items are reset as well.
    const isPart =
      own[at]?.items.some(({ isHidden }) => isHidden) ||
      pages.some(page => page.field === at && page.item !== undefined);
    if (isAsked) filterField(editor, ref, part, name, undefined, mayCover);
    if (isPart) filterItems(editor, ref, part, name, null, mayCover);
  });
}
