// The edits of slicers and timelines. They are meant by their names.
import { listOf } from '#core/checks/list-checks.ts';
import {
  nullOr,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { namedItems } from '#xlsx/edit/data/named-items.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import { definitionOf, reportAt } from '#xlsx/pivots/reports.ts';
import { parseDay, periodAt, type TimeLevel, timeLevels } from '#xlsx/slicers/periods.ts';
import { slicerItems, slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { timelineNamed } from '#xlsx/slicers/read-timelines.ts';
import { choosingItems } from './choose-items.ts';
import { choosePeriod } from './choose-periods.ts';
import { connectReports, possibleConnections } from './connect-reports.ts';
import {
  changeSlicer,
  changeTimeline,
  frameNamed,
  type SlicerChange,
  type TimelineChange,
} from './frame-settings.ts';
import { insertPivotSlicer, insertTableSlicer, usualSlicer } from './insert-slicer.ts';
import { insertTimeline, usualTimeline } from './insert-timeline.ts';

/** Beside the cells that it filters. */
function boxBeside(
  editor: WorkbookEditor,
  { sheet }: EditPlace,
  { top, right }: Range,
  size: { readonly width: number; readonly height: number },
) {
  const geometry = geometryOf(editor, sheet);
  // Leaves one column free: if the range ends in column 3, the box starts at the left edge of
  // column 5. Its top is level with the range's first row.
  return { x: geometry.columns.start(right + 2), y: geometry.rows.start(top), ...size };
}

/**
 * Shared by choosing a period and changing the settings, so both accept the same names of levels.
 */
const level = optional(oneOf(...timeLevels));

/**
 * Maps the name of each edit to the checks of its fields, the title of its step, what it runs and
 * a help text. The two that insert go by the active cell, because they need a table or PivotTable
 * there. The others find their slicer or timeline by name on the sheet, so they may run anywhere.
 */
export const slicerKinds = {
  insert_slicer: kind<{ readonly field: string }>({
    fields: { field: requireString },
    step: () => tr('Insert Slicer'),
    run(editor, place, { field }) {
      const { sheet, active } = place;
      const geometry = geometryOf(editor, sheet);
      // Tables are tried first; a PivotTable is only looked for where the cell is in no table.
      const table = tableAt(sheet, active.row, active.column);
      if (table) {
        // Finds the column whatever its case, and passes on the table's own spelling, which
        // insertTableSlicer needs for its exact search.
        const column = table.columns.find(name => name.toLowerCase() === field.toLowerCase());
        if (!column) throw new UserFacingError(tr('The table has no column “{name}”.', { name: field }));
        const box = boxBeside(editor, place, table.range, usualSlicer);
        insertTableSlicer(editor, sheet, table, column, box, geometry);
        return;
      }
      const report = reportAt(editor.book, sheet, active.row, active.column);
      if (!report) throw new UserFacingError(tr('Select a cell of a table or a PivotTable first.'));
      // The box stands beside the whole PivotTable, not beside the active cell.
      const box = boxBeside(editor, place, definitionOf(editor.book, report.part).range, usualSlicer);
      insertPivotSlicer(editor, sheet, report, field, box, geometry);
    },
    help: 'Puts a slicer with buttons for the items of “field” beside the table or PivotTable at “at”.',
  }),
  insert_timeline: kind<{ readonly field: string }>({
    fields: { field: requireString },
    step: () => tr('Insert Timeline'),
    run(editor, place, { field }) {
      const { sheet, active } = place;
      // Tables aren't tried here: a timeline's cache can only refer to PivotTables.
      const report = reportAt(editor.book, sheet, active.row, active.column);
      if (!report) throw new UserFacingError(tr('There is no PivotTable here. Select a cell of one first.'));
      const box = boxBeside(editor, place, definitionOf(editor.book, report.part).range, usualTimeline);
      insertTimeline(editor, sheet, report, field, box, geometryOf(editor, sheet));
    },
    help: 'Puts a timeline for a field of dates beside the PivotTable at “at”.',
  }),
  choose_slicer: kind<{ readonly slicer: string; readonly items: readonly string[] | null }>({
    fields: { slicer: requireString, items: nullOr(listOf(requireString)) },
    step: () => tr('Slicer Operation'),
    doing: () => tr('Filtering…'),
    // A generator, unlike the other edits here: it hands on the steps of choosingItems, so long
    // filtering can be done in pieces.
    *run(editor, { sheet }, { slicer: name, items }) {
      // frameNamed comes first for its error on an unknown name and for the stored spelling. A
      // slicer that exists but has lost what it filtered passes that and fails on the next line.
      const slicer = slicerNamed(editor.book, sheet, frameNamed(editor, sheet, 'slicer', name).name);
      if (!slicer) throw new UserFacingError(tr('This slicer filters nothing in this workbook.'));
      const { locale } = editor.options;
      const labels = slicerItems(editor.book, slicer, locale).map(({ label }) => label);
      // The labels asked for are matched against those that the slicer has. With null there is no
      // set, so choosingItems gets undefined instead of a test and all items count again.
      const wanted = items && new Set(namedItems(labels, items, name, locale));
      yield* choosingItems(editor, slicer, wanted ? ({ label }) => wanted.has(label) : undefined);
    },
    anywhere: always,
    help: 'Chooses items in a slicer of the sheet by their labels; null lets all count again.',
  }),
  choose_timeline: kind<{
    readonly timeline: string;
    /**
     * Null lifts the filter, and then `to` and `level` aren't looked at.
     */
    readonly from: string | null;
    /**
     * Left out, it is the same day as `from`, which chooses the one period around that day.
     */
    readonly to?: string;
    /**
     * Left out, the level that the timeline has now is used.
     */
    readonly level?: TimeLevel;
  }>({
    fields: { timeline: requireString, from: nullOr(requireString), to: optionalString, level },
    step: () => tr('Timeline Operation'),
    // The empty string only stands in where `from` is null, and that case returns before any day
    // is read.
    run(editor, { sheet }, { timeline: name, from, to = from ?? '', level: wanted }) {
      const timeline = timelineNamed(editor.book, sheet, frameNamed(editor, sheet, 'timeline', name).name)!;
      if (from === null) {
        choosePeriod(editor, timeline, undefined);
        return;
      }
      const [first, last] = [parseDay(from), parseDay(to)];
      // Two equal days are fine; only a last day before the first is refused.
      if (first === undefined || last === undefined || last < first)
        throw new UserFacingError(tr('Enter days such as 2026-01-31, the first one first.'));
      const unit = wanted ?? timeline.level;
      // Widens the days to whole periods. By months, 2026-01-15 to 2026-03-02 runs from the start
      // of January to the end of March.
      const period = { start: periodAt(first, unit).start, end: periodAt(last, unit).end };
      // The unit goes along with the period, so that both fit together.
      choosePeriod(editor, timeline, period, unit);
    },
    anywhere: always,
    help: 'Lets PivotTables count only the periods from one day to another, such as 2026-01-01; null counts all.',
  }),
  change_slicer: kind<{ readonly slicer: string } & SlicerChange>({
    fields: {
      slicer: requireString,
      caption: optionalString,
      showsCaption: optionalBoolean,
      columns: optional(requirePositive),
      rowHeight: optional(requirePositive),
      style: optionalString,
      descending: optionalBoolean,
      byLists: optionalBoolean,
      emptyItems: optional(oneOf('hidden', 'last', 'marked', 'plain')),
    },
    step: () => tr('Slicer Settings'),
    // What remains besides the name is handed over as the change, so the checked fields must keep
    // the names that SlicerChange has.
    run: (editor, { sheet }, { slicer, ...change }) => changeSlicer(editor, sheet, slicer, change),
    anywhere: always,
    help: 'Changes how a slicer looks and lists its items: caption, columns, rowHeight in points, a style such as SlicerStyleDark2.',
  }),
  change_timeline: kind<{ readonly timeline: string } & TimelineChange>({
    fields: {
      timeline: requireString,
      caption: optionalString,
      level,
      style: optionalString,
      showsHeader: optionalBoolean,
      showsSelection: optionalBoolean,
      showsLevel: optionalBoolean,
      showsScrollBar: optionalBoolean,
    },
    step: () => tr('Timeline Settings'),
    // As with slicers, the remaining fields are the TimelineChange itself; a setting missing from
    // `fields` or from that type wouldn't arrive.
    run: (editor, { sheet }, { timeline, ...change }) => changeTimeline(editor, sheet, timeline, change),
    anywhere: always,
    help: 'Changes how a timeline looks: caption, level (years, quarters, months, days), a style such as TimeSlicerStyleDark2.',
  }),
  connect_reports: kind<{ readonly slicer: string; readonly reports: readonly string[] }>({
    fields: { slicer: requireString, reports: listOf(requireString) },
    step: () => tr('Report Connections'),
    run(editor, { sheet }, { slicer, reports }) {
      // A timeline wins if one is found by this name. For a name that fits neither kind,
      // frameNamed looks for a slicer and throws the error for slicers.
      const isTimeline = timelineNamed(editor.book, sheet, slicer) !== undefined;
      const frame = frameNamed(editor, sheet, isTimeline ? 'timeline' : 'slicer', slicer);
      // Matching only against these makes sure that no PivotTable on other data gets connected.
      const possible = possibleConnections(editor.book, frame);
      const wanted = reports.map(text => {
        // Names are compared exactly, and the first match counts. If two sheets each have a
        // PivotTable1, only “Sales!PivotTable1” says which one is meant.
        const found = possible.find(each => each.name === text || `${each.sheet}!${each.name}` === text);
        if (!found)
          throw new UserFacingError(
            tr('The PivotTable “{name}” doesn’t have the same data.', { name: text }),
          );
        return found.report;
      });
      // Runs once every name has been found, so a wrong name changes nothing. The list is the
      // whole new set: connected PivotTables that it doesn't name are disconnected, and an empty
      // list disconnects them all.
      connectReports(editor, frame, wanted);
    },
    anywhere: always,
    help: 'Lets a slicer or timeline filter just these PivotTables, such as Sales!PivotTable1.',
  }),
};
