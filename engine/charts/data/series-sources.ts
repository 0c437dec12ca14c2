// Where the series of a chart take their names and numbers from, as Select Data shows and changes it.
import { mostPoints } from '#charts/read/chart-data.ts';
import { totalsExtension } from '#charts/read/stack-totals.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { ownBook, referenceOf } from './caches.ts';
import { isNewerRoot, readNewerSources } from './newer-data.ts';
import { writeNewerSources } from './newer-sources.ts';
import { NoSeriesError, type SeriesSource } from './series-source.ts';
import { typedNumbers, typedText, typedValues } from './typed-values.ts';

/**
 * The ending needs its capital C: barChart and lineChart match, while axes such as catAx and the
 * layout don't.
 */
export const isGroup = (node: LosslessNode): boolean => localName(node).endsWith('Chart');

export const plotOf = (root: LosslessNode): LosslessNode | undefined =>
  first(first(root, 'chart'), 'plotArea');

/** Its series only stand there so that other programs show something of the chart's own (`edit/piled-texts.ts`). */
export const isHelper = (group: LosslessNode): boolean =>
  isGroup(group) &&
  elements(first(group, 'extLst') ?? group, 'ext').some(
    each => attribute(each, 'uri') === totalsExtension.uri,
  );

/**
 * Helper groups are left out here, so their series get no place among the numbers that `from`
 * refers to, and `writeSources` doesn't touch them. Without a plot area, the children of the root
 * itself are looked through.
 */
export const groupsOf = (root: LosslessNode): readonly LosslessNode[] =>
  elements(plotOf(root) ?? root).filter(node => isGroup(node) && !isHelper(node));

/**
 * A missing node, child or value counts as 0, so series without an order sort to the front and
 * keep their sequence there.
 */
const numberIn = (node: LosslessNode | undefined, name: string) =>
  Number(attribute(node && first(node, name), 'val') ?? 0);

/**
 * The group is the direct parent of the series; `writeSources` relies on that when it cuts a
 * series out of the group's children.
 */
export interface StoredSeries {
  readonly group: LosslessNode;
  readonly series: LosslessNode;
}

/** In the order in which the legend names them. */
export const seriesOf = (root: LosslessNode): readonly StoredSeries[] =>
  groupsOf(root)
    .flatMap(group => elements(group, 'ser').map(series => ({ group, series })))
    .toSorted((one, other) => numberIn(one.series, 'order') - numberIn(other.series, 'order'));

/** Those that a chart keeps out of sight, group by group (`edit/series/filtered-series.ts`). */
export const hiddenSeries = (root: LosslessNode): readonly LosslessNode[] =>
  groupsOf(root).flatMap(group => {
    const shown = new Set(elements(group, 'ser'));
    // The walk goes to any depth, so what it finds beyond the direct children is what lies nested
    // further down.
    return walk(group, 'ser').filter(series => !shown.has(series));
  });

/**
 * `from` is the place after sorting by order, not the place in the document. `writeSources` sorts
 * in the same way to find the series again, so the order of the chart must not change between
 * reading and writing.
 */
export const readSources = (root: LosslessNode): readonly SeriesSource[] =>
  isNewerRoot(root)
    ? readNewerSources(root)
    : seriesOf(root).map(({ series }, from) => ({ from, ...sourceOf(series) }));

/** What `readSources` gives, and hidden series behind these. */
export const readAllSources = (root: LosslessNode): readonly SeriesSource[] => [
  ...readSources(root),
  ...(isNewerRoot(root) ? [] : hiddenSeries(root).map(sourceOf)),
];

function sourceOf(series: LosslessNode): SeriesSource {
  // The first element that yields a text wins, so one reader serves groups with cat and val as
  // well as those with xVal and yVal.
  const of = (...names: readonly string[]) =>
    names.map(name => sourceText(first(series, name))).find(text => text !== undefined);
  const [name, categories, sizes] = [of('tx'), of('cat', 'xVal'), of('bubbleSize')];
  return {
    values: of('val', 'yVal') ?? '',
    ...(name !== undefined && { name }),
    ...(categories !== undefined && { categories }),
    ...(sizes !== undefined && { sizes }),
  };
}

/**
 * A name like Sales_1 fits; Sheet1!$B$2 doesn't, as neither the exclamation mark nor the dollar
 * sign is allowed.
 */
const isName = (reference: string) => /^[\p{L}_\\][\p{L}\p{N}_.\\]*$/u.test(reference);

function sourceText(node: LosslessNode | undefined): string | undefined {
  const source = node && first(node);
  if (!source) return undefined;
  const reference = referenceOf(source);
  if (reference) return `=${reference}`;
  if (localName(source) === 'v') return textContent(source);
  return typedText(typedPoints(source), localName(source) === 'strLit');
}

/** Points that were left out keep their places. */
function typedPoints(source: LosslessNode): readonly (string | undefined)[] {
  // The cap keeps a huge stated count from reserving memory. With a count of 4 and points at 0 and
  // 3, places 1 and 2 stay empty.
  const points: (string | undefined)[] = new Array(Math.min(numberIn(source, 'ptCount'), mostPoints));
  for (const [place, point] of elements(source, 'pt').entries()) {
    const at = Number(attribute(point, 'idx') ?? place);
    if (at < mostPoints) points[at] = textContent(first(point, 'v') ?? '');
  }
  // Turns holes into real undefined entries, which `map` and its like would otherwise skip.
  return Array.from(points);
}

/**
 * Gives a chart these series in this order. Those that come from one of its series keep all but their data; the caches
 * are to be written next.
 */
export function writeSources(root: LosslessNode, sources: readonly SeriesSource[]): void {
  if (isNewerRoot(root)) {
    writeNewerSources(root, sources);
    return;
  }
  const stored = seriesOf(root);
  const last = stored.at(-1) ?? { group: groupsOf(root)[0], series: undefined };
  // Thrown before anything is changed. A chart that lost all its series can still take new ones,
  // as long as a group is left to hold them.
  if (!last.group || sources.length === 0) throw new NoSeriesError();
  // With sources from 2 and 0 of three series, the one at 1 goes. `stored` itself stays as it was,
  // so `from` still finds the right series after the removal.
  const kept = new Set(sources.flatMap(({ from }) => (from === undefined ? [] : [from])));
  for (const [at, { group, series }] of stored.entries()) {
    if (!kept.has(at)) group.children.splice(group.children.indexOf(series), 1);
  }
  // Some programs leave out what tells several series apart.
  for (const [at, { series }] of stored.entries())
    for (const name of ['idx', 'order']) if (!first(series, name)) setChild(series, number(series, name, at));
  // Hidden series keep their numbers, too; with all others gone, colors begin anew.
  const numbers = walk(plotOf(root)!, 'ser');
  // One above the highest idx in use, hidden series included: 0, 1 and a hidden 4 give 5. With
  // none left, the -1 makes it start at 0.
  let free = Math.max(-1, ...numbers.map(series => numberIn(series, 'idx'))) + 1;
  // Moves along with the loop: a new series joins the group of the source before it, or at the
  // very start the group of the first stored series.
  let { group } = stored[0] ?? last;
  // Where all stay in their order, the numbers of hidden series go on telling between which of them these belong.
  const staysInOrder = sources.every(({ from }, at) => (from ?? -1) > (at > 0 ? sources[at - 1]!.from! : -1));
  for (const [order, source] of sources.entries()) {
    const known = source.from === undefined ? undefined : stored[source.from];
    group = known?.group ?? group;
    const series = known?.series ?? create(sameNamespace(group, 'ser'), {}, [number(group, 'idx', free++)]);
    // A new series makes `staysInOrder` false, so the known ones are renumbered along with it and
    // the shown series don't share an order. Sources from 0 and 2 alone keep their orders; from 2
    // and 0 they become 0 and 1.
    if (!known) setChild(series, number(group, 'order', order));
    else if (!staysInOrder && numberIn(series, 'order') !== order)
      setChild(series, number(group, 'order', order));
    if (!known) insertSeries(group, series);
    writeSource(series, localName(group), source);
  }
  for (const each of groupsOf(root)) sortSeries(each);
  // Has to wait until here, as a new series may have filled a group that the removal above had
  // emptied.
  dropEmptyGroups(root);
}

/** Several programs take series as they stand, whatever their numbers say. */
function sortSeries(group: LosslessNode): void {
  // Only the slots that hold series are refilled, so settings, text and axis ids between them
  // don't move. Slots 3 and 5 with orders 1 and 0 simply swap.
  const places = elements(group, 'ser').map(series => group.children.indexOf(series));
  const sorted = elements(group, 'ser').toSorted(
    (one, other) => numberIn(one, 'order') - numberIn(other, 'order'),
  );
  for (const [at, place] of places.entries()) group.children[place] = sorted[at]!;
}

const number = (beside: LosslessNode, name: string, val: number) =>
  create(sameNamespace(beside, name), { val });

/** Behind the others of its group. */
function insertSeries(group: LosslessNode, series: LosslessNode): void {
  // These are the elements that stand before or among the series; labels, gap width and axis ids
  // have to follow. Where none is found, the index of -1 puts the series first.
  const isBefore = (child: LosslessNode | string) =>
    typeof child !== 'string' &&
    /^(?:ser|barDir|grouping|varyColors|scatterStyle|radarStyle|wireframe|ofPieType)$/.test(localName(child));
  group.children.splice(group.children.findLastIndex(isBefore) + 1, 0, series);
}

/** A group without series is no chart, and its axes go when no other one has them. */
export function dropEmptyGroups(root: LosslessNode): void {
  const plot = plotOf(root)!;
  const groups = groupsOf(root);
  // The walk counts hidden series too, so a group whose series are all filtered out stays.
  const empty = groups.filter(group => walk(group, 'ser').length === 0);
  if (empty.length === 0 || empty.length === groups.length) return;
  // Must be read before the groups go, since it depends on which group is first.
  const names = namesAxis(root);
  plot.children = plot.children.filter(child => typeof child === 'string' || !empty.includes(child));
  dropUnusedAxes(plot);
  // Second axes leave the names of categories to the main ones.
  const left = namesAxis(root);
  // When the first group is dropped, the axis that takes over gets the visibility of the old one,
  // or is shown if nothing was stated. Otherwise a hidden second axis would leave the chart
  // without category names.
  const hides = first(names, 'delete');
  if (left && left !== names) setChild(left, hides ?? create(sameNamespace(left, 'delete'), { val: 0 }));
}

/**
 * Gives nothing for scatter and bubble charts, whose axes are both value axes. At least one group
 * must exist.
 */
const namesAxis = (root: LosslessNode): LosslessNode | undefined => {
  const [id] = axisIdsOf(groupsOf(root)[0]!);
  return elements(plotOf(root)!).find(
    axis => /^(?:cat|date)Ax$/.test(localName(axis)) && attribute(first(axis, 'axId'), 'val') === id,
  );
};

export const axisIdsOf = (group: LosslessNode): readonly string[] =>
  elements(group, 'axId').map(id => attribute(id, 'val') ?? '');

export function dropUnusedAxes(plot: LosslessNode): void {
  // Goes through `isGroup` rather than `groupsOf`, so helper groups hold on to their axes as well.
  const used = new Set(elements(plot).filter(isGroup).flatMap(axisIdsOf));
  plot.children = plot.children.filter(
    child =>
      typeof child === 'string' ||
      !/^(?:cat|val|date|ser)Ax$/.test(localName(child)) ||
      used.has(attribute(first(child, 'axId'), 'val') ?? ''),
  );
}

const isPlaced = (group: string) => group === 'scatterChart' || group === 'bubbleChart';

function writeSource(series: LosslessNode, group: string, source: SeriesSource): void {
  const { name, categories, values, sizes } = source;
  setSource(series, 'tx', name, 'strRef');
  setSource(series, isPlaced(group) ? 'xVal' : 'cat', categories, 'numRef');
  setSource(series, isPlaced(group) ? 'yVal' : 'val', values, 'numRef');
  // Without sizes a bubble chart gets a typed 1; in other groups sizes are ignored.
  if (group === 'bubbleChart') setSource(series, 'bubbleSize', sizes ?? '1', 'numRef');
}

/** Leaves what says the same already, with its kind of reference. */
export function setSource(
  series: LosslessNode,
  name: string,
  text: string | null | undefined,
  usual: 'strRef' | 'numRef',
): void {
  const old = first(series, name);
  // Null, undefined and an empty text all take the element away.
  if (!text) {
    if (old) removeChildren(series, name);
    return;
  }
  // An equal text leaves the whole element in place, cached values included.
  if (sourceText(old) === text) return;
  const c = (local: string) => sameNamespace(series, local);
  if (text.startsWith('=')) {
    const stated = text.slice(1).trim();
    // An existing strRef or numRef keeps its kind; typed values that become a reference take the
    // usual one.
    const kind = old && first(old) ? localName(first(old)!) : usual;
    const isReference = kind === 'strRef' || kind === 'numRef';
    const reference = create(c(isReference ? kind : usual), {}, [
      create(c('f'), {}, [escapeText(isName(stated) ? `${ownBook}${stated}` : stated)]),
    ]);
    setChild(series, create(c(name), {}, [reference]));
    return;
  }
  // A typed series name is stored as it stands, commas included, while the others are split into
  // points.
  const values = name === 'tx' ? textOf(c, text) : typed(c, text, name === 'cat' || name === 'xVal');
  setChild(series, create(c(name), {}, [values]));
}

const textOf = (c: (name: string) => string, text: string) => create(c('v'), {}, [escapeText(text)]);

function typed(c: (name: string) => string, text: string, mayBeNames: boolean): LosslessNode {
  const values = mayBeNames ? typedValues(text) : typedNumbers(text);
  // One text among numbers turns the whole list into names; blanks don't count.
  const areNames = values.some(value => value.text !== '' && !value.isNumber);
  // Blanks write no point but still count: 4, blank, 6 gives a ptCount of 3 with points at 0 and
  // 2, which `typedPoints` reads back with the gap.
  const points = values.flatMap(({ text: value }, idx) =>
    value === '' ? [] : [create(c('pt'), { idx }, [textOf(c, value)])],
  );
  return create(c(areNames ? 'strLit' : 'numLit'), {}, [
    ...(areNames ? [] : [create(c('formatCode'), {}, ['General'])]),
    create(c('ptCount'), { val: values.length }),
    ...points,
  ]);
}
