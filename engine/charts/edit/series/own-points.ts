// What a part says of single points of a series, by their numbers: looks, labels, totals of waterfalls, names in the legend,
// slices in a second plot.
import { isNewerRoot, newerSeries } from '#charts/data/newer-data.ts';
import { hiddenSeries, seriesOf } from '#charts/data/series-sources.ts';
import { writeValue } from '#charts/stored/values.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';

/**
 * Charts of slides and pages keep the numbers of cells that show, and count points over these. What they say of hidden ones
 * waits in an extension: such a point goes by a number below zero, one less for each cell before it, hidden or not.
 */
export const hiddenNumber = (place: number): number => -1 - place;

interface OwnPoint {
  readonly parent: LosslessNode;
  readonly node: LosslessNode;
  readonly number: number;
  readonly kind: PointKind;
}

/** Elements of some names below a parent, each with the number of a point. */
interface PointKind {
  readonly parent: LosslessNode | undefined;
  readonly names: readonly string[];
  /** The attribute that tells the number; else a child does. */
  readonly key?: string;
}

/** For each series, in the order of `readAllSources`, the numbers of its points that the part says something of. */
export const ownPoints = (root: LosslessNode): readonly (readonly number[])[] =>
  allSeries(root).map((_, series) => [...new Set(pointsIn(root, series).map(({ number }) => number))]);

/** Points get the numbers that `moves` gives them; what is said of all others goes. */
export function movePoints(root: LosslessNode, series: number, moves: ReadonlyMap<number, number>): void {
  const own = allSeries(root)[series]!;
  for (const { parent, node, number, kind } of pointsIn(root, series)) {
    const next = moves.get(number);
    if (next === number) continue;
    remove(parent, node);
    if (next === undefined) continue;
    writeNumber(node, kind, next < 0 ? hiddenNumber(next) : next);
    if (next < 0) opened(waitingIn(own, true)!).children.push(node);
    else if (kind.parent) insertPoint(kind.parent, node, kind);
  }
  dropEmptyList(own);
}

const allSeries = (root: LosslessNode): readonly LosslessNode[] =>
  isNewerRoot(root)
    ? newerSeries(root)
    : [...seriesOf(root).map(({ series }) => series), ...hiddenSeries(root)];

function pointsIn(root: LosslessNode, place: number): readonly OwnPoint[] {
  const kinds = kindsOf(root, place);
  const shown = kinds.flatMap(kind =>
    (kind.parent ? elements(kind.parent) : [])
      .filter(node => kind.names.includes(localName(node)))
      .map(node => ({ parent: kind.parent!, node, kind, number: numberOf(node, kind) })),
  );
  const waiting = waitingIn(allSeries(root)[place]!);
  const hidden = (waiting ? elements(waiting) : []).flatMap(node => {
    const kind = kinds.find(({ names }) => names.includes(localName(node)));
    return kind ? [{ parent: waiting!, node, kind, number: hiddenNumber(numberOf(node, kind)) }] : [];
  });
  return [...shown, ...hidden];
}

function kindsOf(root: LosslessNode, place: number): readonly PointKind[] {
  if (isNewerRoot(root)) {
    const series = newerSeries(root)[place];
    const layout = first(series, 'layoutPr');
    const totals = first(layout, 'subtotals');
    // Steps of numbers, and boxes of a name, are no cells: they stay where they are.
    const isGathered = first(layout, 'binning') ?? first(layout, 'aggregation');
    if (isGathered || attribute(series, 'layoutId') === 'boxWhisker') return [];
    return [
      { parent: series, names: ['dataPt'], key: 'idx' },
      { parent: first(series, 'dataLabels'), names: ['dataLabel', 'dataLabelHidden'], key: 'idx' },
      { parent: totals, names: ['idx'], key: 'val' },
    ];
  }
  const series = allSeries(root)[place];
  const { group } = seriesOf(root)[place] ?? {};
  const legend = first(first(root, 'chart'), 'legend');
  return [
    { parent: series, names: ['dPt'] },
    { parent: first(series, 'dLbls'), names: ['dLbl'] },
    { parent: group && first(group, 'custSplit'), names: ['secondPiePt'], key: 'val' },
    ...(group && namesPoints(root, group) ? [{ parent: legend, names: ['legendEntry'] }] : []),
  ];
}

/** The legend of a single series whose points differ in color lists these. */
const namesPoints = (root: LosslessNode, group: LosslessNode): boolean =>
  seriesOf(root).length === 1 &&
  /^(?:1|true)$/.test(
    valueIn(group, 'varyColors') ?? (/(?:pie|Pie|doughnut)/.test(localName(group)) ? '1' : '0'),
  );

const numberOf = (node: LosslessNode, { key }: PointKind): number =>
  Number((key ? attribute(node, key) : valueIn(node, 'idx')) ?? 0);

function writeNumber(node: LosslessNode, { key }: PointKind, number: number): void {
  if (key) setAttribute(node, key, String(number));
  else writeValue(node, 'idx', number);
}

/** They stand in their order. */
function insertPoint(parent: LosslessNode, node: LosslessNode, kind: PointKind): void {
  const isAlike = (child: LosslessNode | string): child is LosslessNode =>
    typeof child !== 'string' && kind.names.includes(localName(child));
  const next = parent.children.findIndex(
    child => isAlike(child) && numberOf(child, kind) > numberOf(node, kind),
  );
  if (next < 0) insertInOrder(parent, node);
  else parent.children.splice(next, 0, node);
}

const extension = '{5E0A4C1D-8B27-4F6E-A3D9-6C1B7F20E854}';
const namespace = 'urn:kestro:charts:hidden-points';

const extensionOf = (series: LosslessNode) =>
  elements(first(series, 'extLst') ?? create('none'), 'ext').find(
    each => attribute(each, 'uri') === extension,
  );

/** What is said of hidden points of the series; its list is made where something is to be put there. */
function waitingIn(series: LosslessNode, isNeeded = false): LosslessNode | undefined {
  const known = first(extensionOf(series));
  if (known || !isNeeded) return known;
  const list = create('kehp:hiddenPoints', { 'xmlns:kehp': namespace });
  // A hidden series has another namespace than what it holds.
  const named = (name: string) => sameNamespace(first(series) ?? series, name);
  if (!first(series, 'extLst')) insertInOrder(series, create(named('extLst')));
  const own = create(named('ext'), { uri: extension }, [list]);
  opened(first(series, 'extLst')!).children.push(own);
  return list;
}

function dropEmptyList(series: LosslessNode): void {
  const own = extensionOf(series);
  if (!own || elements(first(own)!).length > 0) return;
  const all = first(series, 'extLst')!;
  remove(all, own);
  if (elements(all).length === 0) remove(series, all);
}
