// Series that a chart keeps but doesn't show: newer programs store them behind those of their group, out of sight for
// others.
import { groupsOf, hiddenSeries, seriesOf } from '#charts/data/series-sources.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { ensureChild, insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';

const extension = '{02D57815-91ED-43cb-92C2-25804820EDAC}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2012/chart';

/** Solid bars are kept as bars, and so on. */
const kept: Readonly<Record<string, string>> = {
  barChart: 'Bar',
  bar3DChart: 'Bar',
  lineChart: 'Line',
  line3DChart: 'Line',
  stockChart: 'Line',
  areaChart: 'Area',
  area3DChart: 'Area',
  pieChart: 'Pie',
  pie3DChart: 'Pie',
  ofPieChart: 'Pie',
  doughnutChart: 'Pie',
  radarChart: 'Radar',
  scatterChart: 'Scatter',
  bubbleChart: 'Bubble',
  surfaceChart: 'Surface',
  surface3DChart: 'Surface',
};

const isNumbered = (series: LosslessNode, number: number) => Number(valueIn(series, 'idx')) === number;

/** Shows or hides the series with that number. One of them always shows. */
export function filterSeries(root: LosslessNode, number: number, shows: boolean): void {
  if (shows) {
    for (const group of groupsOf(root)) showAgain(group, number);
    // Others may have taken its place meanwhile.
    for (const [order, { series }] of seriesOf(root).entries()) writeValue(series, 'order', order);
    return;
  }
  const all = seriesOf(root);
  const found = all.find(({ series }) => isNumbered(series, number));
  if (!found || all.length === 1) throw cannotChange();
  const { group, series } = found;
  remove(group, series);
  const hidden = create('c15:ser', {}, series.children);
  const holder = create(`c15:filtered${kept[localName(group)] ?? 'Bar'}Series`, {}, [hidden]);
  const own = create(sameNamespace(group, 'ext'), { uri: extension, 'xmlns:c15': namespace }, [holder]);
  opened(ensureChild(group, 'extLst')).children.push(own);
}

/** The numbers of those that a chart keeps out of sight. */
const filteredNumbers = (root: LosslessNode): readonly number[] =>
  hiddenSeries(root).map(series => Number(valueIn(series, 'idx')));

/** Has `change` see the hidden series among the others. Those that it leaves in the chart are hidden again. */
export function withFiltered(root: LosslessNode, change: () => void): void {
  const hidden = filteredNumbers(root);
  for (const number of hidden) filterSeries(root, number, true);
  change();
  for (const number of hidden) {
    const all = seriesOf(root);
    if (all.length > 1 && all.some(({ series }) => isNumbered(series, number)))
      filterSeries(root, number, false);
  }
}

/** Rows that become series have nothing in common with those that were hidden. */
export function showFiltered(root: LosslessNode): void {
  for (const number of filteredNumbers(root)) filterSeries(root, number, true);
}

/** In its old place among the others. */
function showAgain(group: LosslessNode, number: number): void {
  const list = first(group, 'extLst');
  for (const own of list ? elements(list, 'ext') : []) {
    const holder = elements(own).find(each => /^filtered\w+Series$/.test(localName(each)));
    const hidden = holder && elements(holder, 'ser').find(series => isNumbered(series, number));
    if (!hidden) continue;
    remove(holder, hidden);
    if (elements(holder).length === 0) remove(list!, own);
    if (elements(list!).length === 0) remove(group, list!);
    const order = (series: LosslessNode) => Number(valueIn(series, 'order'));
    const next = elements(group, 'ser').find(each => order(each) > order(hidden));
    const shown = create(sameNamespace(group, 'ser'), {}, hidden.children);
    if (next) group.children.splice(group.children.indexOf(next), 0, shown);
    else insertInOrder(group, shown);
  }
}
