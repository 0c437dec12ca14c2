// Makes a chart, or some of its series, another kind. Data, titles and looks go on; what the kind can't have goes.

import {
  axisIdsOf,
  dropUnusedAxes,
  groupsOf,
  isGroup,
  plotOf,
  seriesOf,
} from '#charts/data/series-sources.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, renamed } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { placeAxes } from './axes-for-form.ts';
import { type ChartForm, type ClassicFormName, classicForms, groupFormNames } from './kinds.ts';
import { isRound } from './recolor.ts';
import { keptColor, paintPoints, paintSeries } from './series-paint.ts';
import { finishStock } from './stock.ts';

const isBuiltAs = (group: LosslessNode, { element, head }: ChartForm): boolean =>
  element === localName(group) &&
  head.every(
    ([key, expected]) =>
      key === 'varyColors' ||
      key === 'scatterStyle' ||
      (valueIn(group, key) ?? 'standard') === String(expected),
  );

/** Whether nothing would have to change but what a person chose. */
export function isOfForm(root: LosslessNode, name: ClassicFormName): boolean {
  const [group, second] = groupsOf(root);
  if (!group || second || !first(group, 'ser')) return false;
  const form = classicForms[name];
  const isSmooth = /^(?:1|true)$/.test(valueIn(first(group, 'ser')!, 'smooth') ?? '');
  return (
    !form.others &&
    isBuiltAs(group, form) &&
    form.shows === showsOf(group) &&
    (form.element !== 'scatterChart' || isSmooth === (form.isSmooth ?? false))
  );
}

/** The kind of a group of series, as people call it; nothing for one that the gallery doesn't have. */
function formOfGroup(group: LosslessNode): ClassicFormName | undefined {
  const candidates = groupFormNames.filter(name => classicForms[name].element === localName(group));
  const alike = candidates.filter(name => isBuiltAs(group, classicForms[name]));
  return alike.find(name => classicForms[name].shows === showsOf(group)) ?? alike[0] ?? candidates[0];
}

/** Whether series that say nothing of their markers have some. */
export function marksPoints(group: LosslessNode): boolean {
  const flag = localName(group) === 'lineChart' ? first(group, 'marker') : undefined;
  if (flag) return !/^(?:0|false)$/.test(attribute(flag, 'val') ?? '');
  return localName(group) === 'scatterChart' || valueIn(group, 'radarStyle') === 'marker';
}

function showsOf(group: LosslessNode): ChartForm['shows'] {
  const series = first(group, 'ser');
  if (!series || !/^(?:line|scatter|radar)Chart$/.test(localName(group))) return 'fill';
  if (valueIn(group, 'radarStyle') === 'filled') return 'fill';
  const symbol = attribute(first(first(series, 'marker'), 'symbol'), 'val');
  const isMarked = symbol ? symbol !== 'none' : marksPoints(group);
  const hasLine = !first(first(first(series, 'spPr'), 'ln'), 'noFill');
  return hasLine ? (isMarked ? 'markedLine' : 'line') : 'markers';
}

/** The kind of a whole chart; nothing where its series are of several. */
export function formOf(root: LosslessNode): ClassicFormName | undefined {
  const groups = groupsOf(root);
  return groups.length === 1 ? formOfGroup(groups[0]!) : undefined;
}

/** `only` names series by their places among all; the others stay what they are. */
export function changeForm(root: LosslessNode, name: ClassicFormName, only?: readonly number[]): void {
  const plot = plotOf(root);
  if (!plot) throw new Error('The part holds no chart');
  const all = seriesOf(root);
  const chosen = only ? all.filter((_, at) => only.includes(at)) : all;
  const [firstGroup] = groupsOf(root);
  if (!firstGroup || (only && chosen.length === 0)) return;
  const form = classicForms[name];
  const isWhole = chosen.length === all.length;
  // A chart that waits for its data has a kind, too.
  const before = chosen.length > 0 ? chosen.map(({ group }) => group) : [firstGroup];
  const made = newGroup(form, first(before[0]!, 'dLbls'));
  for (const [at, { group, series }] of chosen.entries()) {
    group.children.splice(group.children.indexOf(series), 1);
    const isSameKind = localName(group) === form.element && showsOf(made) === form.shows && !isWhole;
    const index = Number(valueIn(series, 'idx') ?? at);
    const look = { form, index, color: keptColor(series, group), wereSlices: isRound(group) };
    insertInOrder(made, isSameKind ? series : fitted(series, look));
  }
  if (form.element === 'stockChart') finishStock(made);
  plot.children.splice(plot.children.indexOf(firstGroup), 0, made);
  // Groups may keep series that don't show.
  const isEmpty = (child: LosslessNode | string) =>
    typeof child !== 'string' && child !== made && isGroup(child) && walk(child, 'ser').length === 0;
  plot.children = plot.children.filter(child => !isEmpty(child));
  placeAxes(plot, made, form, axisIdsOf(before[0]!));
  dropUnusedAxes(plot);
  joinAlike(plot, made, form);
  sortGroups(plot);
  writeSpace(first(root, 'chart')!, form);
}

/** Series of one kind on the same axes stand beside each other, or pile up, only within one group. */
function joinAlike(plot: LosslessNode, made: LosslessNode, { head }: ChartForm): void {
  const isAlike = (group: LosslessNode) =>
    group !== made &&
    localName(group) === localName(made) &&
    axisIdsOf(group).join() === axisIdsOf(made).join() &&
    head.every(([name]) => name === 'varyColors' || valueIn(group, name) === valueIn(made, name));
  const other = elements(plot).find(isAlike);
  if (!other) return;
  const order = (series: LosslessNode) => Number(valueIn(series, 'order') ?? 0);
  for (const series of elements(made, 'ser')) {
    const next = elements(other, 'ser').find(each => order(each) > order(series));
    if (next) other.children.splice(other.children.indexOf(next), 0, series);
    else insertInOrder(other, series);
  }
  plot.children.splice(plot.children.indexOf(made), 1);
}

/** Series that lie in front of others stand behind them in the part. */
function sortGroups(plot: LosslessNode): void {
  const rank = (group: LosslessNode) =>
    ['area', 'bar', 'line', 'stock', 'scatter'].findIndex(kind => localName(group).startsWith(kind));
  const groups = elements(plot).filter(isGroup);
  const sorted = groups.toSorted((one, other) => rank(one) - rank(other));
  let next = 0;
  plot.children = plot.children.map(child =>
    typeof child !== 'string' && isGroup(child) ? sorted[next++]! : child,
  );
}

function newGroup({ element, head, tail = [] }: ChartForm, labels: LosslessNode | undefined): LosslessNode {
  const made = create(`c:${element}`, {}, []);
  for (const [name, val] of [...head, ...tail]) insertInOrder(made, create(`c:${name}`, { val }));
  const kept = labels && cloneTree(labels);
  if (kept && !element.startsWith('surface')) {
    fitLabels(kept, element);
    insertInOrder(made, kept);
  }
  return made;
}

const seriesChildren = {
  common: 'idx order tx spPr dPt dLbls extLst',
  barChart: 'invertIfNegative pictureOptions trendline errBars cat val',
  bar3DChart: 'invertIfNegative pictureOptions cat val shape',
  lineChart: 'marker trendline errBars cat val smooth',
  line3DChart: 'marker cat val smooth',
  stockChart: 'marker errBars cat val smooth',
  areaChart: 'pictureOptions trendline errBars cat val',
  pieChart: 'explosion cat val',
  scatterChart: 'marker trendline errBars xVal yVal smooth',
  bubbleChart: 'invertIfNegative trendline errBars xVal yVal bubbleSize bubble3D',
  radarChart: 'marker cat val',
} as const;

const childrenOf = (element: string): ReadonlySet<string> => {
  // The series of a surface are one body without points.
  if (element.startsWith('surface')) return new Set('idx order tx spPr cat val extLst'.split(' '));
  const own = /^(?:pie|pie3D|doughnut|ofPie)Chart$/.test(element) ? 'pieChart' : element;
  const more = seriesChildren[own as keyof typeof seriesChildren] ?? 'cat val';
  return new Set(`${seriesChildren.common} ${more}`.split(' '));
};

const otherNames: Readonly<Record<string, string>> = { cat: 'xVal', val: 'yVal', xVal: 'cat', yVal: 'val' };

interface SeriesLook {
  readonly form: ChartForm;
  /** The number by which the series gets a color where it has none. */
  readonly index: number;
  readonly color: LosslessNode | undefined;
  readonly wereSlices: boolean;
}

/** The series as that kind has it. */
function fitted(series: LosslessNode, { form, index, color, wereSlices }: SeriesLook): LosslessNode {
  const allowed = childrenOf(form.element);
  const next = cloneTree(series);
  next.children = next.children.flatMap(child => {
    if (typeof child === 'string') return child;
    const name = localName(child);
    if (allowed.has(name)) return child;
    const other = otherNames[name];
    return other && allowed.has(other) ? renamed(child, other) : [];
  });
  // Only points with places across have error bars along both axes.
  if (form.axes !== 'placed')
    next.children = next.children.filter(
      child =>
        typeof child === 'string' || localName(child) !== 'errBars' || valueIn(child, 'errDir') !== 'x',
    );
  paintSeries(next, form, index, color);
  paintPoints(next, form, wereSlices);
  for (const labels of walk(next, 'dLbls')) fitLabels(labels, form.element);
  if (form.element === 'bubbleChart' && !first(next, 'bubbleSize')) insertInOrder(next, equalSizes());
  if (form.element === 'barChart') setChild(next, create('c:invertIfNegative', { val: 0 }));
  if (allowed.has('smooth')) setChild(next, create('c:smooth', { val: form.isSmooth ? 1 : 0 }));
  return next;
}

/** Bubbles without sizes are alike. */
const equalSizes = () =>
  create('c:bubbleSize', {}, [
    create('c:numLit', {}, [
      create('c:formatCode', {}, ['General']),
      create('c:ptCount', { val: 1 }),
      create('c:pt', { idx: 0 }, [create('c:v', {}, ['1'])]),
    ]),
  ]);

const around = ['t', 'b', 'l', 'r', 'ctr'];
const positions: Readonly<Record<string, readonly string[]>> = {
  barChart: ['ctr', 'inEnd', 'inBase', 'outEnd'],
  lineChart: around,
  scatterChart: around,
  bubbleChart: around,
  pieChart: ['bestFit', 'ctr', 'inEnd', 'outEnd'],
  pie3DChart: ['bestFit', 'ctr', 'inEnd', 'outEnd'],
  ofPieChart: ['bestFit', 'ctr', 'inEnd', 'outEnd'],
};

/** Where labels of a kind may stand: a file that says another place doesn't open in every program. */
export const labelPositions = (element: string, grouping?: string): readonly string[] =>
  (positions[element] ?? []).filter(each => each !== 'outEnd' || !/stacked/i.test(grouping ?? ''));

function fitLabels(labels: LosslessNode, element: string): void {
  for (const each of [labels, ...elements(labels, 'dLbl')]) {
    if (first(each, 'dLblPos')) removeChildren(each, 'dLblPos');
  }
  if (!/^(?:pie|pie3D|ofPie|doughnut)Chart$/.test(element))
    removeChildren(labels, 'showLeaderLines', 'leaderLines');
}

/** Solid charts say from where one looks at them. */
function writeSpace(chart: LosslessNode, form: ChartForm): void {
  const has = first(chart, 'view3D') !== undefined;
  const isPie = form.axes === 'none';
  const usual = isPie ? [30, 0] : [15, 20];
  const [tilt, turn] = form.view ?? usual;
  // Contours are seen from straight above, and nothing else is.
  const isFromAbove = valueIn(first(chart, 'view3D'), 'rotX') === '90';
  if (has && (!form.isSolid || isFromAbove !== (tilt === 90))) removeChildren(chart, 'view3D');
  if (!form.isSolid) removeChildren(chart, 'floor', 'sideWall', 'backWall');
  if (!form.isSolid || first(chart, 'view3D')) return;
  setChild(
    chart,
    create('c:view3D', {}, [
      create('c:rotX', { val: tilt }),
      create('c:rotY', { val: turn }),
      create('c:depthPercent', { val: 100 }),
      create('c:rAngAx', { val: Number(!isPie && !form.hasRows) }),
    ]),
  );
}
