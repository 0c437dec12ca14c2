// The part of a new chart.

import { refreshCaches } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { writeSources } from '#charts/data/series-sources.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { grayText } from './axes-for-form.ts';
import { fitDateAxes } from './date-axes.ts';
import { freeNames } from './follow-numbers.ts';
import { type ClassicFormName, classicForms } from './kinds.ts';
import { takeForm } from './take-form.ts';

export interface NewChart {
  readonly form: ClassicFormName;
  readonly series: readonly SeriesSource[];
  readonly cells: ReadCells;
  /** A white ground with a thin line, as charts have on worksheets. */
  readonly hasGround: boolean;
}

export const chartType = 'application/vnd.openxmlformats-officedocument.drawingml.chart+xml';
export const chartNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/chart';

export const chartPrefixes = {
  c: chartNamespace,
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};

const declared = Object.entries(chartPrefixes)
  .map(([prefix, address]) => `xmlns:${prefix}="${address}"`)
  .join(' ');

const nothing = '<a:noFill/><a:ln><a:noFill/></a:ln>';
const ground =
  '<a:solidFill><a:schemeClr val="bg1"/></a:solidFill><a:ln w="9525" cap="flat" cmpd="sng" algn="ctr"><a:solidFill><a:schemeClr val="tx1"><a:lumMod val="15000"/><a:lumOff val="85000"/></a:schemeClr></a:solidFill><a:round/></a:ln>';

export const titleMarkup = `<c:title><c:overlay val="0"/><c:spPr>${nothing}</c:spPr>${grayText(14)}</c:title>`;
export const legendMarkup = `<c:legend><c:legendPos val="b"/><c:overlay val="0"/><c:spPr>${nothing}</c:spPr>${grayText(9)}</c:legend>`;

/** Markup whose letters are so many times as large. */
export const withLetters = (xml: string, scale: number): string =>
  scale === 1
    ? xml
    : xml.replace(
        / sz="(\d+)"/g,
        (_, size: string) => ` sz="${Math.round((Number(size) * scale) / 100) * 100}"`,
      );

/** The root of a chart part, with what it keeps of its cells. */
export function newChart({ form, series, cells, hasGround }: NewChart): LosslessNode {
  // One series tells its name in the title, a legend those of several.
  const isRound = classicForms[form].axes === 'none';
  const legend = series.length > 1 || isRound ? legendMarkup : '';
  const tree = parseLossless(
    `<c:chartSpace ${declared}><c:date1904 val="0"/><c:roundedCorners val="0"/><c:chart>${titleMarkup}<c:autoTitleDeleted val="0"/><c:plotArea><c:layout/><c:barChart><c:barDir val="col"/><c:grouping val="clustered"/></c:barChart><c:spPr>${nothing}</c:spPr></c:plotArea>${legend}<c:plotVisOnly val="1"/><c:dispBlanksAs val="gap"/></c:chart><c:spPr>${hasGround ? ground : nothing}</c:spPr><c:txPr><a:bodyPr/><a:lstStyle/><a:p><a:pPr><a:defRPr/></a:pPr><a:endParaRPr lang="en-US"/></a:p></c:txPr></c:chartSpace>`,
  );
  const root = first(tree)!;
  writeSources(root, classicForms[form].axes === 'placed' ? series.map(withoutSizes) : series);
  takeForm(root, form);
  if (form === 'bubble')
    writeSources(
      root,
      series.map((source, from) => ({ ...source, from })),
    );
  refreshCaches(root, cells);
  // How many slices there are is known now.
  if (isRound) takeForm(root, form);
  fitDateAxes(root);
  freeNames(root);
  return root;
}

/** Only bubbles have them. */
const withoutSizes = ({ sizes: _, ...source }: SeriesSource): SeriesSource => source;

/** Names the workbook that holds the chart's data; nothing else keeps it. */
export function linkWorkbook(root: LosslessNode, id: string): void {
  const newer = first(root, 'chartData');
  const data = newer
    ? create(sameNamespace(root, 'externalData'), { 'r:id': id, [sameNamespace(root, 'autoUpdate')]: 0 })
    : create('c:externalData', { 'r:id': id }, [create('c:autoUpdate', { val: 0 })]);
  setChild(newer ?? root, data);
}

/** As a part holds it. */
export const chartText = (root: LosslessNode): string => serialize(root);
