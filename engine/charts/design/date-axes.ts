// Axes for names and axes for dates are stored in two ways. One that may follow its data has that of its data: other
// programs put dates at their true distances only then.
import { axisIdsOf, isGroup, plotOf } from '#charts/data/series-sources.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { insertInOrder, removeChildren } from '#core/lossless/child-order.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { isCalendarFormat } from '#formats/number-format/format-number.ts';

export const axisTypes = ['automatic', 'names', 'dates'] as const;
export type AxisType = (typeof axisTypes)[number];

/**
 * Only for these groups can dates make a date axis; scatter, bubble and radar charts never count.
 */
const isFlatOrSolid = /^(?:bar|line|area|stock)(?:3D)?Chart$/;

const isForCategories = (axis: LosslessNode) => /^(?:cat|date)Ax$/.test(localName(axis));

/** By what its part keeps of the cells. */
function showsDates(group: LosslessNode): boolean {
  // Only the first series of the group is asked, and only names that come from numeric cells:
  // typed literals and text have no such cache.
  const cache = first(first(first(first(group, 'ser'), 'cat'), 'numRef'), 'numCache');
  const format = textContent(first(cache, 'formatCode') ?? '');
  return (
    isFlatOrSolid.test(localName(group)) &&
    format !== '' &&
    isCalendarFormat(format) &&
    first(cache, 'pt') !== undefined
  );
}

/** What a person says of an axis for categories. */
export function writeAxisType(root: LosslessNode, axis: LosslessNode, type: AxisType): void {
  // Axes for values or rows are refused before anything is written.
  if (!isForCategories(axis)) throw cannotChange();
  // Must be written before fitDateAxes runs, which passes over axes without this flag. For names
  // and dates it is off, so later changes of the data leave the choice alone.
  writeValue(axis, 'auto', type === 'automatic');
  const plot = plotOf(root)!;
  const isForDates = localName(axis) === 'dateAx';
  if (type === 'automatic') fitDateAxes(root);
  else if (isForDates !== (type === 'dates'))
    plot.children.splice(plot.children.indexOf(axis), 1, isForDates ? forNames(axis) : forDates(axis));
}

/** After its data or its kind have changed. */
export function fitDateAxes(root: LosslessNode): void {
  const plot = plotOf(root);
  if (!plot) return;
  plot.children = plot.children.map(axis => {
    if (typeof axis === 'string' || !isForCategories(axis)) return axis;
    // A missing flag counts as off, so such an axis keeps its type.
    if (!/^(?:1|true)$/.test(valueIn(axis, 'auto') ?? '')) return axis;
    const id = valueIn(axis, 'axId') ?? '';
    const groups = elements(plot).filter(each => isGroup(each) && axisIdsOf(each).includes(id));
    // All groups on the axis must show dates; one with plain names is enough for a catAx. The
    // check of the length matters because every is true for an empty list.
    const hasDates = groups.length > 0 && groups.every(showsDates);
    if (hasDates === (localName(axis) === 'dateAx')) return axis;
    return hasDates ? forDates(axis) : forNames(axis);
  });
}

/**
 * Takes away what only an axis for names may hold; a dateAx with these children would not fit the
 * schema.
 */
function forDates(axis: LosslessNode): LosslessNode {
  const made = renamed(axis, 'dateAx');
  removeChildren(made, 'lblAlgn', 'noMultiLvlLbl');
  removeChildren(made, 'tickLblSkip', 'tickMarkSkip');
  return made;
}

/**
 * The way back: units of time go, and the two children that forDates removed return with their
 * usual values. Skips of labels and marks that it removed don't come back.
 */
function forNames(axis: LosslessNode): LosslessNode {
  const made = renamed(axis, 'catAx');
  for (const name of ['baseTimeUnit', 'majorUnit', 'majorTimeUnit', 'minorUnit', 'minorTimeUnit'])
    removeChildren(made, name);
  for (const [name, val] of [
    ['lblAlgn', 'ctr'],
    ['noMultiLvlLbl', 0],
  ] as const)
    insertInOrder(made, create(sameNamespace(made, name), { val }));
  return made;
}
