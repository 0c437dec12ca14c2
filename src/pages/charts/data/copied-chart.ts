// Charts on the clipboard as documents of all kinds read them.
import type { CarriedChart } from '#charts/create/carried-chart.ts';

export const packChart = (chart: CarriedChart): Uint8Array => new TextEncoder().encode(JSON.stringify(chart));

/** Nothing where the clipboard has none, or something else under its name. */
export function unpackChart(bytes: Uint8Array | undefined): CarriedChart | undefined {
  if (!bytes) return undefined;
  const chart: Partial<CarriedChart> = JSON.parse(new TextDecoder().decode(bytes));
  const isSound = typeof chart.xml === 'string' && Number(chart.width) > 0 && Number(chart.height) > 0;
  return isSound ? (chart as CarriedChart) : undefined;
}
