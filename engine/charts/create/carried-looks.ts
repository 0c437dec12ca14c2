// What a chart takes along when it becomes one of the other form: titles of its axes, the side of its legend, its colors, its
// letters, and how its series are filled.
import { isNewerRoot, newerSeries } from '#charts/data/newer-data.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { groupsOf, plotOf, readSources, seriesOf } from '#charts/data/series-sources.ts';
import { newerFormOf } from '#charts/design/forms.ts';
import { slice } from '#charts/design/recolor.ts';
import { hasUsualColor } from '#charts/design/series-paint.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import { isAxis } from '#charts/edit/axes.ts';
import { carryLetters } from '#charts/edit/carried-letters.ts';
import type { EditHost } from '#charts/edit/edit-host.ts';
import { sumsOf } from '#charts/newer/bins.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { insertInOrder, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, textContent, valueIn, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';

const seriesIn = (root: LosslessNode): readonly LosslessNode[] =>
  isNewerRoot(root) ? newerSeries(root) : seriesOf(root).map(({ series }) => series);

const axesIn = (root: LosslessNode): readonly LosslessNode[] =>
  elements(plotOf(root)!).filter(each => (isNewerRoot(root) ? hasLocalName(each, 'axis') : isAxis(each)));

function legendSide(root: LosslessNode): string | undefined {
  const legend = first(first(root, 'chart'), 'legend');
  return isNewerRoot(root) ? attribute(legend, 'pos') : valueIn(legend, 'legendPos');
}

export function carryLooks(from: LosslessNode, to: LosslessNode, host: EditHost): void {
  const made = seriesIn(to);
  const sources = readSources(from);
  for (const [at, series] of seriesIn(from).entries()) {
    const look = first(series, 'spPr');
    // Lines of one kind mean nothing to the bars of another.
    const isFilled = look && elements(look).some(({ name }) => /:(?:solid|grad|patt)Fill$/.test(name));
    // The color that it has by its place says nothing about the bars of a waterfall.
    const isUsual = isNewerRoot(to) && !isNewerRoot(from) && hasUsualColor(series, at);
    if (isFilled && !isUsual && made[at])
      setChild(made[at], create(sameNamespace(made[at], 'spPr'), {}, cloneTree(look).children));
    const marks = made[at] && tellsPoints(from) ? marksIn(to, sources[at], host.cells) : undefined;
    if (marks) carryPoints(series, made[at]!, marks);
  }
  const colorMap = first(from, 'clrMapOvr');
  if (colorMap)
    setChild(to, create(sameNamespace(to, 'clrMapOvr'), Object.fromEntries(attributeEntries(colorMap))));
  const [before, after] = [axesIn(from), axesIn(to)];
  const titles = before.slice(0, after.length).flatMap((axis, at) => {
    const title = first(axis, 'title');
    const text = titleText(title);
    const isSame = first(after[at], 'title') !== undefined && titleText(first(after[at], 'title')) === text;
    return title && !isSame ? [[`axis:${at}/title`, { text: text || null }] as const] : [];
  });
  const position = legendSide(from);
  const side = legendSide(to);
  const legend = position && side && side !== position ? [['legend', { position }] as const] : [];
  applyChartEdit(to, { elements: Object.fromEntries([...titles, ...legend]) }, host);
  carryLetters(from, to);
}

/** Whether each of its marks stands for one number, so that a color can go with that. */
export const tellsPoints = (root: LosslessNode): boolean =>
  isNewerRoot(root)
    ? newerSeries(root).every(series =>
        /^(?:waterfall|funnel|treemap|sunburst|regionMap)$/.test(attribute(series, 'layoutId') ?? ''),
      )
    : groupsOf(root).every(group => /^(?:bar|bar3D|pie|pie3D|ofPie|doughnut)Chart$/.test(localName(group)));

/**
 * Which mark stands for a number of the series. Where several share one, there is nothing to tell; else boxes stand as the
 * numbers do, and the bars of a Pareto chart by their size.
 */
function marksIn(
  to: LosslessNode,
  source: SeriesSource | undefined,
  cells: ReadCells,
): ((index: number) => number) | undefined {
  if (tellsPoints(to)) return index => index;
  const form = isNewerRoot(to) ? newerFormOf(to) : undefined;
  if ((form !== 'pareto' && form !== 'boxWhisker') || !source?.categories) return undefined;
  const read = (text: string) => (text.startsWith('=') ? cells(text.slice(1)) : undefined);
  const names = read(source.categories)?.map(({ text }) => text) ?? [];
  if (names.length === 0 || new Set(names).size < names.length) return undefined;
  if (form === 'boxWhisker') return index => index;
  const numbers = read(source.values)?.map(({ value }) => (typeof value === 'number' ? value : undefined));
  const sums = sumsOf(names, numbers ?? []);
  return index => sums.findIndex(({ name }) => name === names[index]);
}

/** Those that a person gave a color; others have theirs by their place. */
function carryPoints(from: LosslessNode, to: LosslessNode, markOf: (index: number) => number): void {
  for (const point of elements(from).filter(each => /^(?:dPt|dataPt)$/.test(localName(each)))) {
    const index = Number(attribute(point, 'idx') ?? valueIn(point, 'idx'));
    const look = first(point, 'spPr');
    if (!look || !first(look, 'solidFill') || hasUsualColor(point, index)) continue;
    const isNewer = first(to, 'dataId') !== undefined;
    const mark = markOf(index);
    if (mark < 0) continue;
    const next = isNewer ? create(sameNamespace(to, 'dataPt'), { idx: mark }) : slice(to, mark);
    setChild(next, create(sameNamespace(to, 'spPr'), {}, cloneTree(look).children));
    if (isNewer) insertInOrder(to, next);
  }
}

/** The text that a person gave a title, in its lines. */
export function titleText(title: LosslessNode | undefined): string {
  const text = first(title, 'tx');
  if (!text) return '';
  const rich = first(text, 'rich');
  if (!rich) return walk(text, 'v').map(textContent).join(' ');
  return elements(rich, 'p')
    .map(paragraph => walk(paragraph, 't').map(textContent).join(''))
    .join('\n');
}
