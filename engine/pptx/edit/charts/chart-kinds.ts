// The operations on charts.
import { addCarriedChart, type CarriedChart } from '#charts/create/carried-chart.ts';
import type { DataTable } from '#charts/create/default-data.ts';
import { addEmbeddedChart, editEmbeddedChart } from '#charts/create/embedded-chart.ts';
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { type ChartEdit, chartEditChecks } from '#charts/edit/chart-edit.ts';
import { fromBase64 } from '#core/bytes/base64.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  must,
  oneOf,
  optional,
  optionalString,
  orNull,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { pictureRegister } from '#pptx/edit/pictures/register-picture.ts';
import { colorNames } from '#pptx/edit/shapes/color-names.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { type ChartBox, chartFrame, ownChartPart, showChart } from './chart-frame.ts';

export interface ChartInsert extends ChartBox {
  readonly form: ChartFormName;
  readonly name?: string | null;
  /** Row by row; the first row names the series, the first column the categories. */
  readonly data?: DataTable | null;
  /** One that was copied elsewhere, in the place of a new one. */
  readonly carried?: CarriedChart | null;
}

const dataCell = must(
  value => value === null || typeof value === 'string' || Number.isFinite(value),
  'must be a text, a number or null',
);

const chartInsert = record({
  form: oneOf(...chartFormNames),
  left: requireNumber,
  top: requireNumber,
  width: requirePositive,
  height: requirePositive,
  name: stringOrNull,
  data: orNull(listOf(listOf(dataCell))),
  carried: orNull(
    record({ xml: requireString, sheet: optionalString, table: optional(listOf(listOf(dataCell))) }),
  ),
});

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
      const link = changeDeckParts(scope.parts, parts =>
        chart.carried
          ? addCarriedChart(parts, part.slice(1), chart.carried)
          : addEmbeddedChart(parts, part.slice(1), chart),
      );
      const emu = (length: number) => toEmu(length, unit);
      const box = {
        left: emu(chart.left),
        top: emu(chart.top),
        width: emu(chart.width),
        height: emu(chart.height),
      };
      const place = { asked, name: chart.name, usualName: 'Chart', placeholderShapeId };
      insertFrame(scope, part, place, (id, name, ph) => chartFrame({ id, name, link }, box, ph));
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
