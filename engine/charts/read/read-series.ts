// One series of a chart part.

import type { ChartKind, ChartPoint, ChartSeries, ChartStyle, DataLabels, Marker } from '#charts/chart.ts';
import { child, children, textContent, type XmlNode } from '#core/xml/node.ts';
import type { SceneFont } from '#types/scene.ts';
import { readNumbers, readTexts } from './chart-data.ts';
import {
  flagOf,
  numberOf,
  type ReadContext,
  readFont,
  readLook,
  readPlace,
  richText,
  textOf,
} from './looks.ts';

/** Symbols in the order in which series get them. */
const symbols = ['diamond', 'square', 'triangle', 'x', 'star', 'circle', 'plus', 'dot', 'dash'];

export interface SeriesRules {
  readonly kind: ChartKind;
  readonly position: number;
  /** Points are marked unless the series says otherwise. */
  readonly marked: boolean;
  /** What the group says of all its labels. */
  readonly labels: XmlNode | undefined;
  readonly font: SceneFont;
  readonly style: ChartStyle;
}

export function readSeries(node: XmlNode, rules: SeriesRules, context: ReadContext): ChartSeries {
  const { cells } = context;
  const { kind, position } = rules;
  const isPlaced = kind === 'scatter' || kind === 'bubble';
  const numbers = readNumbers(child(node, isPlaced ? 'yVal' : 'val'), cells);
  const x = isPlaced ? readNumbers(child(node, 'xVal'), cells) : undefined;
  const sizes = readNumbers(child(node, 'bubbleSize'), cells)?.values;
  const name = readTexts(child(node, 'tx'), cells)?.join(' ') ?? textContent(child(child(node, 'tx'), 'v'));
  const marker = readMarker(child(node, 'marker'), rules, context);
  const explosion = numberOf(node, 'explosion');
  const labels = readLabels(child(node, 'dLbls') ?? rules.labels, rules.font, context);
  // Numbers that no point has stand for the places of the points.
  const xValues = x?.values.some(value => value !== undefined) ? x.values : undefined;
  return {
    position,
    name: name.trim() || `Series${position + 1}`,
    categories: readTexts(child(node, 'cat'), cells) ?? [],
    values: numbers?.values ?? [],
    ...(numbers?.format && { valueFormat: numbers.format }),
    ...(xValues && { xValues }),
    ...(sizes && { sizes }),
    look: readLook(node, context),
    points: Object.fromEntries(
      children(node, 'dPt').map(point => [numberOf(point, 'idx') ?? 0, readPoint(point, rules, context)]),
    ),
    ...(explosion && { explosion }),
    ...(marker && { marker }),
    smooth: flagOf(node, 'smooth'),
    ...(labels && { labels }),
    pointLabels: pointLabels(child(node, 'dLbls'), labels, rules.font, context),
  };
}

function readPoint(node: XmlNode, rules: SeriesRules, context: ReadContext): ChartPoint {
  const explosion = numberOf(node, 'explosion');
  const marker = child(node, 'marker') && readMarker(child(node, 'marker'), rules, context);
  const look = child(node, 'spPr') && readLook(node, context);
  return { ...(look && { look }), ...(explosion !== undefined && { explosion }), ...(marker && { marker }) };
}

function readMarker(node: XmlNode | undefined, rules: SeriesRules, context: ReadContext): Marker | undefined {
  const stated = textOf(node, 'symbol');
  if (stated === 'none' || (!stated && !rules.marked)) return undefined;
  const symbol = !stated || stated === 'auto' ? symbols[rules.position % symbols.length] : stated;
  return { symbol, size: numberOf(node, 'size') ?? rules.style.markerSize, look: readLook(node, context) };
}

/** Nothing for labels that show nothing. */
function readLabels(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
  below?: DataLabels,
): DataLabels | undefined {
  if (!node || flagOf(node, 'delete')) return undefined;
  const position = textOf(node, 'dLblPos') ?? below?.position;
  const format = child(node, 'numFmt')?.attributes.formatCode ?? below?.format;
  const rich = child(child(node, 'tx'), 'rich');
  const place = readPlace(node);
  const labels = {
    value: flagOf(node, 'showVal', below?.value),
    category: flagOf(node, 'showCatName', below?.category),
    series: flagOf(node, 'showSerName', below?.series),
    percent: flagOf(node, 'showPercent', below?.percent),
    separator: textContent(child(node, 'separator')) || below?.separator || ', ',
    font: readFont(rich, readFont(child(node, 'txPr'), below?.font ?? font, context), context),
    ...(position && { position }),
    ...(format && format !== 'General' && { format }),
    ...(rich && { text: richText(rich) }),
    ...(place && { place }),
  };
  const shows = labels.value || labels.category || labels.series || labels.percent || rich;
  return shows ? labels : undefined;
}

function pointLabels(
  node: XmlNode | undefined,
  labels: DataLabels | undefined,
  font: SceneFont,
  context: ReadContext,
): ChartSeries['pointLabels'] {
  return Object.fromEntries(
    children(node, 'dLbl').map(each => [
      numberOf(each, 'idx') ?? 0,
      readLabels(each, font, context, labels) ?? null,
    ]),
  );
}
