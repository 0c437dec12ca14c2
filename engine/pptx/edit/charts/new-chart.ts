// New charts, as operations describe them.
import { addCarriedChart, type CarriedChart } from '#charts/create/carried-chart.ts';
import { type DataTable, dataTable } from '#charts/create/default-data.ts';
import { addEmbeddedChart } from '#charts/create/embedded-chart.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { type ChartFormName, chartFormNames } from '#charts/design/forms.ts';
import { seriesSource } from '#charts/edit/chart-edit.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { type ChartBox, chartFrame } from './chart-frame.ts';
import { inkOfMaster } from './text-ink.ts';

export interface ChartInsert extends ChartBox {
  readonly form: ChartFormName;
  readonly name?: string | null;
  readonly title?: string | null;
  /** Row by row; the first row names the series, the first column the categories. */
  readonly data?: DataTable | null;
  /** Of charts whose series have places of their own: from which cells of `data` each comes. */
  readonly series?: readonly SeriesSource[] | null;
  /** One that was copied elsewhere, in the place of a new one. */
  readonly carried?: CarriedChart | null;
}

export const chartInsert = record({
  form: oneOf(...chartFormNames),
  left: requireNumber,
  top: requireNumber,
  width: requirePositive,
  height: requirePositive,
  name: stringOrNull,
  title: stringOrNull,
  data: orNull(dataTable),
  series: orNull(listOf(seriesSource)),
  carried: orNull(
    record({
      xml: requireString,
      sheet: optionalString,
      table: optional(dataTable),
      formats: optional(dataTable),
      hidden: optional(record({ rows: listOf(requireNumber), columns: listOf(requireNumber) })),
      file: optionalString,
      link: optionalString,
      colors: optional(record(Object.fromEntries(themeColorSlots.map(slot => [slot, optionalString])))),
      keepsColors: optionalBoolean,
      width: requirePositive,
      height: requirePositive,
    }),
  ),
});

/** Stores a chart with a slide, and gives what makes the frame that shows it. */
export function newChartFrame(
  scope: EditScope,
  part: string,
  chart: ChartInsert,
  unit: LengthUnit | undefined,
): (id: string, name: string, placeholder?: LosslessNode) => LosslessNode {
  const ink = inkOfMaster(scope.parts, part);
  const link = changeDeckParts(scope.parts, parts =>
    chart.carried
      ? addCarriedChart(parts, part.slice(1), chart.carried)
      : addEmbeddedChart(parts, part.slice(1), { ...chart, ink }),
  );
  const emu = (length: number) => toEmu(length, unit);
  const box = {
    left: emu(chart.left),
    top: emu(chart.top),
    width: emu(chart.width),
    height: emu(chart.height),
  };
  return (id, name, placeholder) => chartFrame({ id, name, link }, box, placeholder);
}
