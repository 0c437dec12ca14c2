// Axes: their scale, names, ticks and gridlines.
import { paleLine } from '#charts/design/axes-for-form.ts';
import { ChartEditError, cannotChange, notThere } from '#charts/stored/refused.ts';
import { writeFormatCode, writeValue } from '#charts/stored/values.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { tr } from '#types/tr.ts';
import type { AxisChange, ElementLook, TitleChange } from './element-change.ts';
import { type LookWriting, writeFont, writeLook, writePlace, writeRotation } from './looks.ts';
import { writeTextOrLink } from './titles.ts';

/**
 * The pattern is anchored at both ends, so only these four element names count, not longer names
 * that contain one of them.
 */
export const isAxis = (node: LosslessNode): boolean => /^(?:cat|val|date|ser)Ax$/.test(localName(node));

/**
 * The index counts axes alone, from zero and in the order of the plot's children; groups of series
 * between them are passed over. An index without an axis is refused, so callers get a real node.
 */
export function axisAt(plot: LosslessNode, index: number): LosslessNode {
  const axis = elements(plot).filter(isAxis)[index];
  if (!axis) throw notThere();
  return axis;
}

/**
 * An axis that doesn't state its side counts as one at the bottom, and so as level.
 */
export const isUpright = (axis: LosslessNode): boolean => /^[lr]$/.test(valueIn(axis, 'axPos') ?? 'b');

/**
 * Names outside this set are taken for custom units by `writeUnits` and must then be numbers.
 */
const builtInUnits = new Set(
  'hundreds thousands tenThousands hundredThousands millions tenMillions hundredMillions billions trillions'.split(
    ' ',
  ),
);

/**
 * Null only marks the axis as deleted; its scale, font and look stay in the tree, so an empty
 * change later brings it back as it was. Other changes run through the writers in turn. Some of
 * them can refuse after earlier fields have been written, and nothing is undone here.
 */
export function changeAxis(
  plot: LosslessNode,
  axis: LosslessNode,
  change: AxisChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    writeValue(axis, 'delete', true);
    return;
  }
  // Asked for again, it shows.
  writeValue(axis, 'delete', change.hidden ?? (Object.keys(change).length === 0 ? false : undefined));
  writeScale(axis, change);
  writeValue(axis, 'majorTickMark', change.majorTicks);
  writeValue(axis, 'minorTickMark', change.minorTicks);
  writeValue(axis, 'tickLblPos', change.labels);
  writeFormatCode(axis, change.numberFormat);
  writeUnits(axis, change.displayUnits);
  // This has to follow `writeUnits`, because `changeUnitLabel` throws where the axis has no units.
  // With `displayUnits: 'millions'` and `showsUnit: false` in one change, the units come with a
  // label, which is then taken away.
  if (change.showsUnit !== undefined) changeUnitLabel(axis, change.showsUnit ? {} : null, writing);
  writeCrossing(plot, axis, change.crossing);
  writeNames(plot, axis, change);
  writeFont(axis, change.font);
  writeRotation(axis, change.rotation);
  writeLook(axis, change, writing);
}

/** Bounds that would leave nothing to show are refused; programs don't open such files. */
function writeScale(axis: LosslessNode, change: AxisChange): void {
  const scaling = ensureChild(axis, 'scaling');
  writeValue(scaling, 'logBase', change.logBase);
  if (change.reversed !== undefined)
    writeValue(scaling, 'orientation', change.reversed ? 'maxMin' : 'minMax');
  writeValue(scaling, 'max', change.max);
  writeValue(scaling, 'min', change.min);
  const isLog = valueIn(scaling, 'logBase') !== undefined;
  // The bounds are read back after writing, so a new bound is checked against one that was there
  // before. With a stored max of 50, a change that only sets min to 60 is refused.
  assertScale(change, { min: valueIn(scaling, 'min'), max: valueIn(scaling, 'max'), isLog });
  // Null passes the check of the axis kind, so taking a unit away is never refused; only a number
  // is.
  for (const unit of ['majorUnit', 'minorUnit'] as const) {
    // Names have no units: programs refuse files that give them some.
    if (change[unit] != null && !/^(?:val|date)Ax$/.test(localName(axis))) throw cannotChange();
    writeValue(axis, unit, change[unit]);
  }
}

/**
 * Bounds are the texts that the tree holds, hence the `Number` calls; undefined means that none is
 * set.
 */
interface Scale {
  readonly min: string | undefined;
  readonly max: string | undefined;
  readonly isLog?: boolean;
}

/** The scale as it is after the change. */
export function assertScale(change: AxisChange, { min, max, isLog }: Scale): void {
  // Equal bounds are refused too. Where one of them is missing there is nothing to compare, and
  // the change passes.
  if (min !== undefined && max !== undefined && Number(min) >= Number(max))
    throw new ChartEditError(tr('The smallest number of an axis must be below its largest.'));
  if (isLog && min !== undefined && Number(min) <= 0)
    throw new ChartEditError(tr('A logarithmic axis can’t begin at zero or below.'));
  // Units are checked as asked for, not as stored: null and undefined pass, while 0 and −1 are
  // refused.
  for (const unit of ['majorUnit', 'minorUnit'] as const) {
    const value = change[unit];
    if (typeof value === 'number' && value <= 0)
      throw new ChartEditError(tr('The distance between ticks must be above zero.'));
  }
}

function writeUnits(axis: LosslessNode, units: string | null | undefined): void {
  if (units === undefined) return;
  // Units asked for on another kind of axis are removed without an error, unlike ticks in
  // `writeScale`, which are refused there.
  if (units === null || localName(axis) !== 'valAx') {
    removeChildren(axis, 'dispUnits');
    return;
  }
  const name = builtInUnits.has(units) ? 'builtInUnit' : 'custUnit';
  // The negated comparison also catches what isn't a number: 'dozens' becomes NaN, which is not
  // above zero. '2500' passes and is written as a custom unit.
  if (name === 'custUnit' && !(Number(units) > 0)) throw new ChartEditError(tr('Units must be above zero.'));
  const c = (local: string) => sameNamespace(axis, local);
  const known = first(axis, 'dispUnits');
  // Other units are told as those before were, or not at all.
  const label = known ? first(known, 'dispUnitsLbl') : create(c('dispUnitsLbl'), {}, [create(c('layout'))]);
  // The element is built anew instead of changed, so a named unit and a custom one can't stand
  // side by side. The former label goes along with its text and look.
  setChild(axis, create(c('dispUnits'), {}, [create(c(name), { val: units }), ...(label ? [label] : [])]));
}

/** The text that tells the units; null takes it away. */
export function changeUnitLabel(axis: LosslessNode, change: TitleChange | null, writing: LookWriting): void {
  const units = first(axis, 'dispUnits');
  if (!units) throw notThere();
  if (change === null) {
    removeChildren(units, 'dispUnitsLbl');
    return;
  }
  const label = ensureChild(units, 'dispUnitsLbl');
  writeTextOrLink(label, change.text);
  writeFont(label, change.font);
  writeRotation(label, change.rotation);
  writeLook(label, change, writing);
  writePlace(label, change.place);
}

/**
 * Axes point at each other by number: the `crossAx` of one is the `axId` of its partner. Both
 * callers do nothing when no partner is found.
 */
function crossed(plot: LosslessNode, axis: LosslessNode): LosslessNode | undefined {
  const id = valueIn(axis, 'crossAx');
  return elements(plot).find(each => isAxis(each) && valueIn(each, 'axId') === id);
}

/** The crossing is stored with the axis that crosses. */
function writeCrossing(plot: LosslessNode, axis: LosslessNode, crossing: AxisChange['crossing']): void {
  if (crossing === undefined) return;
  const other = crossed(plot, axis);
  if (!other) return;
  // A number such as 5 becomes `crossesAt`, a word becomes `crosses`.
  const name = typeof crossing === 'number' ? 'crossesAt' : 'crosses';
  setChild(other, create(sameNamespace(other, name), { val: crossing }));
}

const isNamed = (axis: LosslessNode) => localName(axis) === 'catAx';

/** How names stand at their axis, or what an axis for dates counts. */
function writeNames(plot: LosslessNode, axis: LosslessNode, change: AxisChange): void {
  const steps = [change.labelStep, change.tickStep, change.multiLevel];
  const units = [change.baseUnit, change.majorTimeUnit, change.minorTimeUnit];
  // False and 0 count as asked for, so even `multiLevel: false` is refused on an axis that isn't
  // `catAx`.
  const isAsked = (value: unknown) => value != null;
  if ((steps.some(isAsked) && !isNamed(axis)) || (units.some(isAsked) && localName(axis) !== 'dateAx'))
    throw cannotChange();
  writeValue(axis, 'tickLblSkip', change.labelStep);
  writeValue(axis, 'tickMarkSkip', change.tickStep);
  // The file states the opposite, so the flag is turned round.
  if (change.multiLevel !== undefined) writeValue(axis, 'noMultiLvlLbl', !change.multiLevel);
  if (change.labelDistance !== undefined) {
    if (!/^(?:cat|date)Ax$/.test(localName(axis))) throw cannotChange();
    writeValue(axis, 'lblOffset', change.labelDistance);
  }
  writeValue(axis, 'baseTimeUnit', change.baseUnit);
  // `writeScale` has already run, so a `majorUnit` from the same change is found here and kept.
  // Only where there is none does a time unit such as months get the number 1.
  for (const rank of ['major', 'minor'] as const) {
    // A unit means nothing without its number.
    if (change[`${rank}TimeUnit`] && !first(axis, `${rank}Unit`)) writeValue(axis, `${rank}Unit`, 1);
  }
  writeValue(axis, 'majorTimeUnit', change.majorTimeUnit);
  writeValue(axis, 'minorTimeUnit', change.minorTimeUnit);
  // The axis of the numbers tells it.
  const other = change.between === undefined ? undefined : crossed(plot, axis);
  if (other && localName(other) === 'valAx')
    writeValue(other, 'crossBetween', change.between ? 'between' : 'midCat');
}

export function changeGridlines(
  axis: LosslessNode,
  name: 'majorGridlines' | 'minorGridlines',
  change: ElementLook | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(axis, name);
    return;
  }
  // New gridlines start with the pale line, over which the asked look is written; those already
  // there keep what the change doesn't mention.
  if (!first(axis, name)) setChild(axis, parseElement(`<c:${name}>${paleLine}</c:${name}>`));
  writeLook(first(axis, name)!, change, writing);
}
