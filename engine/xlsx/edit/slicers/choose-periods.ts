// What is selected in a timeline: a filter by dates in each PivotTable that it is connected to.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFilters, type NewFilter } from '#xlsx/edit/pivots/filters/stored-filters.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { criterionElement } from '#xlsx/filters/column-filter.ts';
import { cacheOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { dayLength, isoDay, type Period, type TimeLevel, timeLevels } from '#xlsx/slicers/periods.ts';
import type { Timeline } from '#xlsx/slicers/read-timelines.ts';
import { newest } from './add-frame.ts';

/**
 * The uri of the extension in which dateFilter puts its whole-day mark.
 */
const wholeDays = '{0605FD5F-26C8-4aeb-8148-2DB25E43C511}';

/** Without a period, all of them count. Call it within a step. */
export function choosePeriod(
  editor: WorkbookEditor,
  timeline: Timeline,
  period: Period | undefined,
  level: TimeLevel = timeline.level,
): void {
  // Both checks come before the first write, and all reports are checked before one is filtered,
  // so a refusal doesn't leave the timeline and its PivotTables telling different things.
  if (timeline.reports.length === 0)
    throw new UserFacingError(tr('The timeline isn’t connected to any PivotTable.'));
  for (const { part } of timeline.reports) assertEditable(editor.book, part);
  writeSelection(editor, timeline, period, level);
  for (const report of timeline.reports) filterByDates(editor, report, timeline, period);
}

/** The selection as the timeline itself shows it; PivotTables stay as they are. */
export function writeSelection(
  editor: WorkbookEditor,
  { name, part, cachePart }: Timeline,
  period: Period | undefined,
  level: TimeLevel,
): void {
  // A part can hold several timelines, so the right one is found by name. The level is stored as
  // its position in timeLevels, which makes the order of that list part of the file format.
  editPart(editor, part, root => {
    const own = walk(root, 'timeline').find(each => attribute(each, 'name') === name);
    if (own) setAttribute(own, 'selectionLevel', timeLevels.indexOf(level));
    return own !== undefined;
  });
  editPart(editor, cachePart, root => {
    const [state] = walk(root, 'state');
    if (!state) return false;
    setAttribute(state, 'filterType', period ? 'dateBetween' : 'unknown');
    // The old selection goes in either case, so there is never a second one beside the new; other
    // children of the state stay.
    keepChildren(state, each => localName(each) !== 'selection');
    if (period) {
      // The end of a period is the first moment after it, while the file names the last day:
      // January 2024 ends at 1 February and is written with 31 January as its endDate.
      const days = { startDate: isoDay(period.start), endDate: isoDay(period.end - dayLength) };
      state.children.unshift(create(sameNamespace(state, 'selection'), days));
    }
    return true;
  });
}

/** Takes the timeline's filter out of the PivotTable, and puts the new one in. */
export function filterByDates(
  editor: WorkbookEditor,
  { sheet, part, cache }: ReportPlace,
  { source, cacheName }: Pick<Timeline, 'source' | 'cacheName'>,
  period: Period | undefined,
): void {
  const { book } = editor;
  // Filters refer to a field by its index in the cache. A report whose cache lacks the source
  // field is left as it is.
  const field = cacheOf(book, cache!).fields.findIndex(({ name }) => name === source);
  if (field < 0) return;
  // Has to be taken before the markup changes, since writeReport needs the state from before the
  // filter.
  const before = formerReport(book, sheet, part);
  editPart(editor, part, root => {
    // Filters on other fields stay. On this field, those under the cache's name go, and so does a
    // dateBetween filter under another name, which would otherwise narrow the new period further.
    const isKept = (element: LosslessNode) =>
      attribute(element, 'fld') !== String(field) ||
      (attribute(element, 'name') !== cacheName && attribute(element, 'type') !== 'dateBetween');
    changeFilters(root, isKept, period && dateFilter(root, field, cacheName, period, book.date1904));
    return true;
  });
  writeReport(editor, sheet, part, before);
}

function dateFilter(
  root: LosslessNode,
  field: number,
  name: string,
  { start, end }: Period,
  is1904: boolean,
): NewFilter {
  // Turns a time counted from 1970 into a sheet's day number: 1 January 2024 is day 19,723, which
  // gives 45292, or 43830 in a workbook with the 1904 date system.
  const serial = (time: number) => String(time / dayLength + (is1904 ? 24_107 : 25_569));
  // Both bounds are inclusive, so the upper one is the last day: January 2024 becomes at least
  // 45292 and at most 45322.
  const criterion = criterionElement(
    {
      kind: 'custom',
      and: true,
      conditions: [
        { operator: 'greaterThanOrEqual', value: serial(start) },
        { operator: 'lessThanOrEqual', value: serial(end - dayLength) },
      ],
    },
    local => sameNamespace(root, local),
  );
  // Marks the bounds as whole days, as a time on the last day, such as 45322.5, is a larger number
  // than the upper bound.
  const extensions = create(sameNamespace(root, 'extLst'), {}, [
    create(sameNamespace(root, 'ext'), { uri: wholeDays, 'xmlns:x15': newest }, [
      create('x15:pivotFilter', { useWholeDay: 1 }),
    ]),
  ]);
  // The filter bears the cache's name, by which filterByDates finds and replaces it at the next
  // choice.
  return { field, type: 'dateBetween', name, criterion, extensions };
}
