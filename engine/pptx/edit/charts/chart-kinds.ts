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
    run(scope, operation) {
      const { frameId: asked, chart, unit, placeholderShapeId } = operation;
      const part = scope.partOf(operation);
      const place = { asked, name: chart.name, usualName: 'Chart', placeholderShapeId };
      insertFrame(scope, part, place, newChartFrame(scope, part, chart, unit));
    },
  }),
  'chart.data': kind<{
    readonly frameId: string;
    readonly change?: ChartEdit | null;
    /** The chart's workbook after its cells were edited, in Base64. */
    readonly sourcePackage?: string | null;
  }>({
    fields: {
      frameId: requireString,
      change: orNull(record(chartEditChecks)),
      sourcePackage: stringOrNull,
    },
    run(scope, operation) {
      const { frameId, change, sourcePackage } = operation;
      const slide = scope.partOf(operation);
      const part = ownChartPart(scope, slide, frameId);
      const named = change && withColorNames(change, colorNames(scope.parts, slide));
      const picture = pictureRegister(scope.parts, `/${part}`);
      const workbook = sourcePackage ? fromBase64(sourcePackage) : undefined;
      const edit = { change: named ?? null, ...(workbook && { workbook }) };
      const link = changeDeckParts(scope.parts, parts =>
        editEmbeddedChart({ parts, owner: slide.slice(1), part }, edit, { picture }),
      );
      if (link) showChart(scope, slide, frameId, link);
    },
  }),
};
