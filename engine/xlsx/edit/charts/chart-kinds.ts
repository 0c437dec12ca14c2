// The edits of charts on worksheets. A chart is meant by its name, as the Selection Pane shows it.
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { type ChartEdit, chartEditChecks } from '#charts/edit/chart-edit.ts';
import { record } from '#core/checks/list-checks.ts';
import { oneOf, optional, optionalString, requireString } from '#core/checks/value-checks.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { boxOver, cellsToCover, freeBox } from '#xlsx/edit/objects/anchors/record-box.ts';
import { geometryOf, idNamed } from '#xlsx/edit/objects/object-named.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { editCharts } from './chart-of-object.ts';
import { insertChart, usualSize } from './insert-chart.ts';

/** Where neither cells with content nor other objects stand. */
function besideCells(editor: WorkbookEditor, sheet: Sheet, ranges: readonly Range[]): Box {
  const { columns, rows } = geometryOf(editor, sheet);
  const used = sheet.cells.usedBounds();
  // The chart starts two columns after `right`, so one column stays empty between: cells that end
  // in column 4 put it at the start of column 6.
  const placed = (right: number): Box => ({
    x: columns.start(right + 2),
    y: rows.start(ranges[0]!.top),
    ...usualSize,
  });
  // A selection can reach far past the content, as whole rows do; the used bounds keep the chart
  // from starting out there.
  const beside = Math.min(Math.max(...ranges.map(range => range.right)), used.columns);
  const last = columns.at(placed(beside).x + usualSize.width);
  let isFree = true;
  // Below, too: the chart may have to make way for others.
  sheet.cells.forEachValue(
    { top: 1, left: beside + 1, bottom: used.rows, right: last },
    (_row, _column, value) => {
      // Empty texts don't count as content. One value is enough to move the chart to the right of
      // everything used: with cells used up to column 9, it starts in column 11.
      if (value !== null && value !== '') isFree = false;
    },
  );
  // Cells settle only the starting place; making way for other objects is left to freeBox.
  return freeBox(editor, sheet, placed(isFree ? beside : used.columns));
}

export const chartKinds = {
  insert_chart: kind<{ readonly form: ChartFormName; readonly title?: string; readonly to?: string }>({
    fields: { form: oneOf(...chartFormNames), title: optionalString, to: optional(cellsToCover) },
    help: `Makes a chart of the cells of “at”, with their names, and puts it beside them, or \`to\` a cell or area such as E2:K18 or Dashboard!B2. \`form\`: ${chartFormNames.join(', ')}.`,
    step: () => tr('Insert Chart'),
    run(editor, { sheet, ranges }, { form, title, to }) {
      const place = to === undefined ? undefined : boxOver(editor, sheet, to, usualSize);
      // The chart may stand on another sheet than its cells, as with Dashboard!B2: `sheet` stays
      // the one with the data, while geometry and title go by `over`.
      const over = place?.sheet ?? sheet;
      const box = place?.box ?? besideCells(editor, sheet, ranges);
      const id = insertChart(editor, sheet, { form, ranges, box, over }, geometryOf(editor, over));
      // The title is a second edit, since editCharts needs the id that insertChart gives. An empty
      // title is passed on, too; only a missing one is skipped.
      if (title !== undefined) editCharts(editor, over, [id], { elements: { title: { text: title } } });
    },
  }),
  edit_chart: kind<{ readonly chart: string; readonly change: ChartEdit }>({
    fields: { chart: requireString, change: record(chartEditChecks) },
    help: 'Changes a chart, by its name: `change` may hold form, series ([{ name, categories, values }] as "=Sheet1!$B$2:$B$9"), switched, colors, and elements by their names: title ({ text }), legend ({ position } or null), axis:0 ({ min, max, numberFormat }), series:0 ({ fill }), series:0/labels ({ showPercent: true }), series:0/point:2, series:0/trendline:0 …',
    step: () => tr('Format Chart'),
    run(editor, { sheet, chartSheet = sheet }, { chart, change }) {
      // Without a chart sheet, `chartSheet` is the worksheet itself. The name becomes an id here,
      // as editCharts takes ids alone.
      const id = idNamed(editor, chartSheet, geometryOf(editor, sheet), chart);
      editCharts(editor, chartSheet, [id], change);
    },
    anywhere: always,
    takesChartSheets: true,
  }),
};
