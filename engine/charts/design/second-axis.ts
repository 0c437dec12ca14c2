// Moves a series to a second pair of axes, and back: numbers of another size can then be read beside the others.

import { followFormats, isLinked, linkedFormats } from '#charts/data/linked-formats.ts';
import { axisIdsOf, dropUnusedAxes, groupsOf, plotOf, seriesOf } from '#charts/data/series-sources.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';

/**
 * Category, date, series and value axes alike, as in c:catAx or c:valAx; groups such as c:barChart
 * don't match.
 */
const isAxis = (node: LosslessNode) => /^(?:cat|val|date|ser)Ax$/.test(localName(node));

/** The axes of the first group are the main ones. */
const isOnSecondAxis = (root: LosslessNode, group: LosslessNode): boolean => {
  const [main] = groupsOf(root);
  return main !== undefined && axisIdsOf(main).join() !== axisIdsOf(group).join();
};

/**
 * Moves the series whose stored c:idx is the position, not the one at that place in the list. An
 * unknown number, or a series that is already there, changes nothing.
 */
export function moveToAxes(root: LosslessNode, position: number, toSecond: boolean): void {
  const plot = plotOf(root)!;
  const found = seriesOf(root).find(({ series }) => valueIn(series, 'idx') === String(position));
  if (!found || isOnSecondAxis(root, found.group) === toSecond) return;
  const { group, series } = found;
  // Read while the series still stands in its old group, and handed to followFormats once it has
  // moved.
  const formats = linkedFormats(root);
  if (!/^(?:bar|line|area|scatter)Chart$/.test(localName(group)))
    throw new ChartEditError(tr('This kind of chart has no secondary axis.'));
  const others = seriesOf(root).filter(each => each.series !== series);
  // The main axes need a series of their own.
  if (toSecond && !others.some(each => !isOnSecondAxis(root, each.group)))
    throw new ChartEditError(tr('One series has to stay on the main axes.'));
  // On the way back the ids are those of the first group, which is why that group has to stay one
  // of the main axes.
  const ids = toSecond ? secondAxes(root, plot, group) : axisIdsOf(groupsOf(root)[0]!);
  const isSame = (each: LosslessNode) =>
    localName(each) === localName(group) && axisIdsOf(each).join() === ids.join();
  let target = groupsOf(root).find(isSame);
  if (!target) {
    // The copy takes along the settings of the group, such as its gap width, but neither its
    // series nor its axes.
    target = cloneTree(group);
    removeChildren(target, 'ser', 'axId');
    target.children = target.children.filter(
      child => typeof child === 'string' || !/^(?:ser|axId)$/.test(localName(child)),
    );
    for (const val of ids) insertInOrder(target, create('c:axId', { val }));
    // Behind the last group, so that the first one still tells which axes are the main ones.
    const last = groupsOf(root).at(-1)!;
    plot.children.splice(plot.children.indexOf(last) + 1, 0, target);
  }
  group.children.splice(group.children.indexOf(series), 1);
  insertInOrder(target, series);
  // An emptied group goes before dropUnusedAxes looks at the plot, or its ids would still stand
  // there as used.
  if (walk(group, 'ser').length === 0) plot.children.splice(plot.children.indexOf(group), 1);
  dropUnusedAxes(plot);
  followFormats(root, formats);
}

/** Those that are there, or new ones at the other sides; names of categories aren't told twice. */
function secondAxes(root: LosslessNode, plot: LosslessNode, group: LosslessNode): readonly string[] {
  const known = groupsOf(root).find(each => each !== group && isOnSecondAxis(root, each));
  if (known && axisIdsOf(known).length >= 2) return axisIdsOf(known);
  const axes = elements(plot).filter(isAxis);
  const [across, values] = axisIdsOf(group).map(id => axes.find(axis => valueIn(axis, 'axId') === id));
  if (!across || !values) return axisIdsOf(group);
  // Above every id in use: beside 111111111 and 111111112 the new ones are 111111113 and
  // 111111114. Ids that aren't numbers count as 0.
  const free = Math.max(111_111_110, ...axes.map(axis => Number(valueIn(axis, 'axId')) || 0)) + 1;
  const ids = [free, free + 1];
  const opposite: Readonly<Record<string, string>> = { l: 'r', r: 'l', t: 'b', b: 't' };
  for (const [at, axis] of [across, values].entries()) {
    const copy = cloneTree(axis);
    removeChildren(copy, 'title', 'majorGridlines');
    removeChildren(copy, 'minorGridlines');
    writeValue(copy, 'axId', ids[at]!);
    // Each copy crosses the other copy, not the axis that it was made from.
    writeValue(copy, 'crossAx', ids[1 - at]!);
    writeValue(copy, 'delete', at === 0);
    // Only the axis of values changes sides, from left to right or from bottom to top; one without
    // a side counts as left.
    if (at === 1) writeValue(copy, 'axPos', opposite[valueIn(copy, 'axPos') ?? 'l']!);
    setChild(copy, create('c:crosses', { val: at === 1 ? 'max' : 'autoZero' }));
    const format = first(copy, 'numFmt');
    if (isLinked(format)) setAttribute(format, 'formatCode', 'General');
    const scaling = first(copy, 'scaling');
    // Bounds and a logarithmic base were meant for the numbers on the main axis, and could put
    // those of another size out of sight.
    if (scaling) for (const bound of ['min', 'max', 'logBase']) removeChildren(scaling, bound);
    insertInOrder(plot, copy);
  }
  return ids.map(String);
}
