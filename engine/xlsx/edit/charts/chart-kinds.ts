// The edits of charts on worksheets. A chart is meant by its name, as the Selection Pane shows it.
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { type ChartEdit, chartEditChecks } from '#charts/edit/chart-edit.ts';
import { record } from '#core/checks/list-checks.ts';
import { oneOf, requireString } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { geometryOf, idNamed } from '#xlsx/edit/objects/object-named.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { editCharts } from './chart-of-object.ts';
import { insertChart, usualSize } from './insert-chart.ts';

export const chartKinds = {
  insert_chart: kind<{ readonly form: ChartFormName }>({
    fields: { form: oneOf(...chartFormNames) },
    help: `Makes a chart of the cells of “at”, with their names, and puts it beside them. \`form\`: ${chartFormNames.join(', ')}.`,
    step: () => tr('Insert Chart'),
    run(editor, { sheet, ranges }, { form }) {
      const geometry = geometryOf(editor, sheet);
      const { columns, rows } = geometry;
      const right = Math.max(...ranges.map(range => range.right));
      const box = { x: columns.start(right + 2), y: rows.start(ranges[0]!.top), ...usualSize };
      insertChart(editor, sheet, { form, ranges, box }, geometry);
    },
  }),
  edit_chart: kind<{ readonly chart: string; readonly change: ChartEdit }>({
    fields: { chart: requireString, change: record(chartEditChecks) },
    help: 'Changes a chart, by its name: `change` may hold form, series ([{ name, categories, values }] as "=Sheet1!$B$2:$B$9"), switched, colors, and elements by their names: title ({ text }), legend ({ position } or null), axis:0 ({ min, max, numberFormat }), series:0 ({ fill }), series:0/labels, series:0/point:2, series:0/trendline:0 …',
    step: () => tr('Format Chart'),
    run(editor, { sheet }, { chart, change }) {
      editCharts(editor, sheet, [idNamed(editor, sheet, geometryOf(editor, sheet), chart)], change);
    },
    anywhere: always,
  }),
};
