// Elements look again as the style beside the chart has them. Charts of the older kinds state all of it themselves: without
// a look of their own, they would be black and bold in every program.
import { plotOf, seriesOf } from '#charts/data/series-sources.ts';
import { chartPrefixes } from '#charts/design/new-chart.ts';
import { axisAt, isAxis } from '#charts/edit/axes.ts';
import { textBodies } from '#charts/edit/looks.ts';
import { seriesAt } from '#charts/edit/series/series.ts';
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

/**
 * Gives a named element of a chart the fill, line and letters that the chart's style part states
 * for its kind. matchStyle turns a name such as axis:1/title into a key of places, which yields
 * the element in the chart's tree and the name of its entry in the style. shapeLook and lettersOf
 * build new properties from that entry, and writeLetters puts the letters into each paragraph. The
 * chart's tree is changed in place, while nodes taken from the style are copied.
 */
interface Styled {
  readonly element: LosslessNode | undefined;
  /** How the style names such elements. */
  readonly entry: string;
}

const axisEntries: Readonly<Record<string, string>> = { valAx: 'valueAxis', serAx: 'seriesAxis' };
const chartOf = (root: LosslessNode) => first(root, 'chart');
const axisOf = (root: LosslessNode, index = 0) => axisAt(plotOf(root)!, index);
const partOfChart =
  (name: string, entry: string) =>
  (root: LosslessNode): Styled => ({ element: first(chartOf(root), name), entry });
const partOfAxis =
  (name: string, entry: string) =>
  (root: LosslessNode, index?: number): Styled => ({ element: first(axisOf(root, index), name), entry });

/** By the form of their names, with # for numbers. */
const places: Readonly<Record<string, (root: LosslessNode, index?: number) => Styled>> = {
  chart: root => ({ element: root, entry: 'chartArea' }),
  plot: root => ({
    element: plotOf(root),
    entry: first(chartOf(root), 'view3D') ? 'plotArea3D' : 'plotArea',
  }),
  title: partOfChart('title', 'title'),
  legend: partOfChart('legend', 'legend'),
  floor: partOfChart('floor', 'floor'),
  sideWall: partOfChart('sideWall', 'wall'),
  backWall: partOfChart('backWall', 'wall'),
  dataTable: root => ({ element: first(plotOf(root), 'dTable'), entry: 'dataTable' }),
  'axis:#': (root, index) => {
    const element = axisOf(root, index);
    // Axes of categories and dates have no key in axisEntries, so catAx and dateAx both end up
    // with categoryAxis.
    return { element, entry: axisEntries[localName(element)] ?? 'categoryAxis' };
  },
  'axis:#/title': partOfAxis('title', 'axisTitle'),
  'axis:#/gridlines': partOfAxis('majorGridlines', 'gridlineMajor'),
  'axis:#/minorGridlines': partOfAxis('minorGridlines', 'gridlineMinor'),
  'series:#/labels': (root, index = 0) => ({
    element: first(seriesAt(root, index).series, 'dLbls'),
    entry: 'dataLabel',
  }),
};

/** Nothing happens to charts without such a style, and to elements whose look depends on their series. */
export function matchStyle(parts: StagedParts, chart: string, root: LosslessNode, name: string): void {
  const part = parts.related(chart, 'chartStyle');
  // A relationship may point to a part that isn't in the package, so that is checked before
  // reading.
  const style = part !== undefined && parts.has(part) ? first(parts.read(part)) : undefined;
  if (!style) return;
  // The letters of the whole chart are those of all its elements.
  for (const each of name === 'chart' ? ['chart', ...withLetters(root)] : [name]) {
    // For "axis:12/title" the key is "axis:#/title" and the index 12; names without digits get 0.
    // A name that places doesn't know, such as "series:0", gives undefined and is skipped below.
    const styled = places[each.replace(/\d+/g, '#')]?.(root, Number(/\d+/.exec(each)?.[0] ?? 0));
    const look = styled?.element && first(style, styled.entry);
    if (!look) continue;
    // When the whole chart is named, only its own area gets a new shape; titles, axes and labels
    // keep theirs and take just the letters.
    if (each === name)
      setChild(styled.element, create(sameNamespace(styled.element, 'spPr'), {}, shapeLook(look)));
    const letters = lettersOf(look);
    if (letters) for (const body of textBodies(styled.element)) writeLetters(body, letters);
  }
  declarePrefixes(root, chartPrefixes, {});
}

/**
 * Axes count by their position among the axes of the plot, but series go by their stored idx,
 * which can have gaps: 0 and 3 give series:0/labels and series:3/labels.
 */
const withLetters = (root: LosslessNode): readonly string[] => [
  'title',
  'legend',
  'dataTable',
  ...elements(plotOf(root)!)
    .filter(isAxis)
    .flatMap((_, at) => [`axis:${at}`, `axis:${at}/title`]),
  ...seriesOf(root).map(({ series }, at) => `series:${valueIn(series, 'idx') ?? at}/labels`),
];

const isFill = (node: LosslessNode) => /Fill$/.test(localName(node));
/**
 * phClr stands for the color of whichever series uses the entry, so it means nothing on an element
 * without one.
 */
const dependsOnSeries = (node: LosslessNode) =>
  walk(node, 'schemeClr').some(color => attribute(color, 'val') === 'phClr');

/** What the style leaves to the theme stays automatic. */
function shapeLook(entry: LosslessNode): readonly LosslessNode[] {
  const stated = elements(first(entry, 'spPr') ?? create('none')).filter(node => !dependsOnSeries(node));
  const isNone = (reference: string) => Number(attribute(first(entry, reference)!, 'idx') ?? 0) === 0;
  // An idx of 0 refers to no fill of the theme, so that is written out as noFill. Any other idx
  // leaves the fill unstated.
  const fill = stated.find(isFill) ?? (isNone('fillRef') ? create('a:noFill') : undefined);
  const line =
    stated.find(node => localName(node) === 'ln') ??
    (isNone('lnRef') ? create('a:ln', {}, [create('a:noFill')]) : undefined);
  const rest = stated.filter(node => node !== fill && node !== line);
  // DrawingML wants the fill before the line and effects after both.
  return [fill, line, ...rest].flatMap(node => (node ? [cloneTree(node)] : []));
}

/**
 * Written out because a chart that leaves these unstated may show bold letters.
 */
const usualLetters = { b: '0', i: '0', u: 'none', strike: 'noStrike', baseline: '0' };

/** Nothing for elements without text. */
function lettersOf(entry: LosslessNode): LosslessNode | undefined {
  const stated = first(entry, 'defRPr');
  const font = first(entry, 'fontRef');
  if (!stated) return undefined;
  const color = font && first(font);
  const face = font && attribute(font, 'idx') === 'major' ? 'mj' : 'mn';
  // Attributes of the style come last and win: sz="900" b="1" gives bold letters of 9 points, with
  // i="0" and the other usual values kept.
  return create('a:defRPr', { ...usualLetters, ...Object.fromEntries(attributeEntries(stated)) }, [
    ...(color ? [create('a:solidFill', {}, [cloneTree(color)])] : []),
    create('a:latin', { typeface: `+${face}-lt` }),
    create('a:ea', { typeface: `+${face}-ea` }),
    create('a:cs', { typeface: `+${face}-cs` }),
  ]);
}

function writeLetters(body: LosslessNode, letters: LosslessNode): void {
  // Each paragraph needs a copy of its own, since a node belongs in one place of the tree.
  for (const paragraph of elements(body, 'p')) setChild(ensure(paragraph, 'a:pPr'), cloneTree(letters));
}
