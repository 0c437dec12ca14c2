// Makes the part of a chart of a younger kind: a waterfall, a funnel, a histogram, a treemap, a map …

import { refreshCaches } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { writeSources } from '#charts/data/series-sources.ts';
import { type NewerFormName, newerForms } from '#charts/model/newer-kinds.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { newGuid } from '#core/bytes/new-guid.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';

export const newerChartNamespace = 'http://schemas.microsoft.com/office/drawing/2014/chartex';

/**
 * The root declares just these prefixes, so markup written below can use no others.
 */
export const newerPrefixes = {
  cx: newerChartNamespace,
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};

/**
 * Labels with the number, the category name or both; the series name stays off.
 */
const shows = (value: 0 | 1, category: 0 | 1, position: string) =>
  `<cx:dataLabels pos="${position}"><cx:visibility seriesName="0" categoryName="${category}" value="${value}"/></cx:dataLabels>`;

/**
 * A gap of 0, as histogram and pareto pass, lets the bars touch.
 */
const names = (gap: string) => `<cx:axis id="0"><cx:catScaling gapWidth="${gap}"/><cx:tickLabels/></cx:axis>`;
const values = '<cx:axis id="1"><cx:valScaling/><cx:majorGridlines/><cx:tickLabels/></cx:axis>';
/**
 * Runs from 0 to 1 and counts in percent, for the line of a pareto, which names this axis by its
 * id 2.
 */
const shares =
  '<cx:axis id="2"><cx:valScaling max="1" min="0"/><cx:units unit="percentage"/><cx:tickLabels/></cx:axis>';

/**
 * The pieces in which the kinds differ; a piece left out adds nothing to the part.
 */
interface Markup {
  readonly labels?: string;
  /** What is said of how the kind is drawn. */
  readonly layout?: string;
  readonly axes?: string;
  readonly hasLegend?: true;
}

/**
 * The record type demands an entry for each form, so a new form without one fails to compile.
 * Treemap, sunburst and regionMap state no axes.
 */
const markup: Readonly<Record<NewerFormName, Markup>> = {
  waterfall: {
    labels: shows(1, 0, 'outEnd'),
    layout: '<cx:visibility connectorLines="1"/><cx:subtotals/>',
    axes: names('0.5') + values,
    hasLegend: true,
  },
  funnel: { labels: shows(1, 0, 'ctr'), axes: names('0.06') },
  histogram: { layout: '<cx:binning intervalClosed="r"/>', axes: names('0') + values },
  pareto: { layout: '<cx:aggregation/>', axes: names('0') + values + shares },
  boxWhisker: {
    layout:
      '<cx:visibility meanLine="0" meanMarker="1" nonoutliers="0" outliers="1"/><cx:statistics quartileMethod="exclusive"/>',
    axes: names('1') + values,
    hasLegend: true,
  },
  treemap: {
    labels: shows(0, 1, 'inEnd'),
    layout: '<cx:parentLabelLayout val="overlapping"/>',
    hasLegend: true,
  },
  sunburst: { labels: shows(0, 1, 'ctr') },
  regionMap: {
    layout: '<cx:geography cultureLanguage="en-US" cultureRegion="US" attribution=""/>',
    hasLegend: true,
  },
};

export interface NewNewerChart {
  readonly form: NewerFormName;
  readonly series: readonly SeriesSource[];
  readonly cells: ReadCells;
}

/** The root of the part, with what it keeps of its cells. */
export function newerChart({ form, series, cells }: NewNewerChart): LosslessNode {
  // The empty defaults keep the word "undefined" out of the markup for kinds without labels or
  // axes; a missing layout is handled on the next line.
  const { labels = '', layout, axes = '', hasLegend } = markup[form];
  const drawn = layout ? `<cx:layoutPr>${layout}</cx:layoutPr>` : '';
  const isPareto = form === 'pareto';
  // `more` is set directly after a closing quote, so it must bring its own leading space. Each
  // call takes a new id, so the bars and the line of a pareto differ in theirs.
  const own = (kind: string, more: string, content: string) =>
    `<cx:series layoutId="${kind}"${more} uniqueId="${newGuid()}">${content}</cx:series>`;
  // The order of these children matters to the format: labels, data id, layout, then axis. Only a
  // pareto names its axis here, as its two series use different ones.
  const bars = own(
    newerForms[form].layout,
    '',
    `${labels}<cx:dataId val="0"/>${drawn}${isPareto ? '<cx:axisId val="1"/>' : ''}`,
  );
  // The line has no data of its own: `ownerIdx` 0 points to the bars, which stand first in the
  // region.
  const line = isPareto ? own('paretoLine', ' ownerIdx="0"', '<cx:axisId val="2"/>') : '';
  const legend = hasLegend ? '<cx:legend pos="t" align="ctr" overlay="0"/>' : '';
  const declared = Object.entries(newerPrefixes)
    .map(([prefix, address]) => `xmlns:${prefix}="${address}"`)
    .join(' ');
  // Starts with a single empty data block whose id 0 is the one that the bars name; the sources
  // are written into this frame afterwards.
  const tree = parseLossless(
    `<cx:chartSpace ${declared}><cx:chartData><cx:data id="0"></cx:data></cx:chartData><cx:chart><cx:title pos="t" align="ctr" overlay="0"/><cx:plotArea><cx:plotAreaRegion>${bars}${line}</cx:plotAreaRegion>${axes}</cx:plotArea>${legend}</cx:chart></cx:chartSpace>`,
  );
  const root = first(tree)!;
  // Any `from` of the caller is dropped, as this root has no series it could mean, and sizes go
  // too. The first source then gets `from: 0` to take over the series in the markup with its
  // labels and layout. Two sources thus become one with `from: 0` and one without `from`, which
  // counts as new.
  const sources = series.map(({ from: _, sizes: __, ...source }, at) => ({
    ...source,
    ...(at === 0 && { from: 0 }),
  }));
  writeSources(root, sources);
  // Comes after the sources are written, since what the part keeps of its cells depends on them.
  refreshCaches(root, cells);
  return root;
}
