/*
 * Defines two chart operations: one puts a new chart on a slide, the other changes a chart that a
 * frame on the slide shows. Each entry pairs the checks for its fields with a `run` that works
 * through the scope. Inserting stores the chart first and then places a frame linked to it.
 * Changing goes the other way: from the frame to the chart's part, then back to the frame if the
 * edit gives a new link. Both find their slide with `scope.partOf`, and stored parts are changed
 * inside `changeDeckParts`, here or in `newChartFrame`.
 */
import { type DataTable, dataTable } from '#charts/create/default-data.ts';
import { editEmbeddedChart } from '#charts/create/embedded-chart.ts';
import { type ChartEdit, chartEditChecks } from '#charts/edit/chart-edit.ts';
import { fromBase64 } from '#core/bytes/base64.ts';
import { record } from '#core/checks/list-checks.ts';
import { orNull, requireString, stringOrNull } from '#core/checks/value-checks.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { pictureRegister } from '#pptx/edit/pictures/register-picture.ts';
import { colorNames } from '#pptx/edit/shapes/color-names.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { tr } from '#types/tr.ts';
import { ownChartPart, showChart } from './chart-frame.ts';
import { type ChartInsert, chartInsert, newChartFrame } from './new-chart.ts';

export const chartKinds = {
  'chart.insert': kind<{
    readonly frameId?: string | null;
    readonly chart: ChartInsert;
    /** An empty placeholder that the chart takes the place of. */
    readonly placeholderShapeId?: string | null;
  }>({
    fields: { frameId: stringOrNull, chart: chartInsert, placeholderShapeId: stringOrNull },
    creates: ({ frameId }) => [frameId],
    step: () => tr('Insert Chart'),
    run(scope, operation) {
      const { frameId: asked, chart, unit, placeholderShapeId } = operation;
      const part = scope.partOf(operation);
      const place = { asked, name: chart.name, usualName: 'Chart', placeholderShapeId };
      // The chart is stored while the arguments are evaluated, so its link exists before
      // `insertFrame` starts. What is passed on is a function that builds the frame once its id
      // and name are settled.
      insertFrame(scope, part, place, newChartFrame(scope, part, chart, unit));
    },
    help: 'Adds a chart with data of its own; “form” is column, stackedColumn, bar, line, pie, doughnut, area, scatter …',
    example: {
      frameId: 'growth',
      chart: {
        form: 'column',
        title: 'Sales by quarter',
        left: 60,
        top: 290,
        width: 400,
        height: 200,
        data: [
          ['', 'Sales'],
          ['Q1', 12],
          ['Q2', 15],
        ],
      },
    },
  }),
  'chart.data': kind<{
    readonly frameId: string;
    readonly change?: ChartEdit | null;
    /** New numbers for the chart, as a new one takes them. */
    readonly data?: DataTable | null;
    /** The chart's workbook after its cells were edited, in Base64. */
    readonly sourcePackage?: string | null;
  }>({
    fields: {
      frameId: requireString,
      change: orNull(record(chartEditChecks)),
      data: orNull(dataTable),
      sourcePackage: stringOrNull,
    },
    step: () => tr('Format Chart'),
    run(scope, operation) {
      const { frameId, change, data, sourcePackage } = operation;
      const slide = scope.partOf(operation);
      const part = ownChartPart(scope, slide, frameId);
      // Done before the edit because the names depend on the slide; a null or absent `change`
      // skips it.
      const named = change && withColorNames(change, colorNames(scope.parts, slide));
      const picture = pictureRegister(scope.parts, `/${part}`);
      // An empty string counts as no workbook, just like null.
      const workbook = sourcePackage ? fromBase64(sourcePackage) : undefined;
      // `data` and `workbook` are left out entirely when not given, while `change` is then null: a
      // call with new numbers alone yields `{ change: null, data }`.
      const edit = { change: named ?? null, ...(data && { data }), ...(workbook && { workbook }) };
      // The owner goes in without its leading slash, so `/ppt/slides/slide1.xml` becomes
      // `ppt/slides/slide1.xml`; `part` has none to begin with, which is why the picture register
      // gets one added.
      const link = changeDeckParts(scope.parts, parts =>
        editEmbeddedChart({ parts, owner: slide.slice(1), part }, edit, { picture }),
      );
      if (link) showChart(scope, slide, frameId, link);
    },
    help: 'Changes a chart. `data` are new numbers for it, row by row as chart.insert takes them; its series keep their looks. `change` may hold form, switched, colors, and elements by their names: title ({ text }), legend ({ position } or null), axis:0 ({ min, max }), series:0 ({ fill }), series:0/labels ({ showPercent: true }), series:0/point:2 …',
    example: { frameId: 'growth', change: { elements: { title: { text: 'Growth' } } } },
  }),
};
