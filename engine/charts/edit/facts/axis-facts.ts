// What is told of the axes of a chart: those that show, with their titles, units and gridlines.
import type { AxisType } from '#charts/design/date-axes.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import { type LineLook, lookOfLine } from '#charts/model/looks.ts';
import type { ElementName } from '#charts/model/places.ts';
import { tr } from '#types/tr.ts';
import { type ElementFacts, elementFacts, fontOf, titleFacts } from './element-facts.ts';

/** An axis that the chart has, whether it shows or not. */
export interface KnownAxis {
  /**
   * Counts the place in the chart's list of axes, hidden ones included, so it equals the name that
   * axisFacts gives the same axis.
   */
  readonly name: ElementName;
  /**
   * Follows from the side where the axis stands, not from its kind: a value axis can lie flat.
   */
  readonly isUpright: boolean;
  readonly isValue: boolean;
  /** Beside the main ones, for some of the series. */
  readonly isSecond: boolean;
}

/** Tiles, rings and regions of the younger kinds. */
export const hasNoAxes = ({ kind }: ChartGroup): boolean =>
  ['treemap', 'sunburst', 'regionMap'].includes(kind);

/**
 * Any position other than left or right counts as horizontal.
 */
const isUpright = ({ position }: ChartAxis) => position === 'l' || position === 'r';

/**
 * The first group decides which axes are the main ones. If it uses axes 1 and 2, axis 3 is
 * secondary. Without the test for length, a first group that names no axes would make every axis
 * secondary.
 */
const isSecond = ({ id }: ChartAxis, [first]: readonly ChartGroup[]) =>
  first !== undefined && first.axisIds.length > 0 && !first.axisIds.includes(id);

/**
 * One group without axes empties the list for the whole chart. Deleted axes stay in it, so that
 * they can be offered again.
 */
export const knownAxes = ({ groups, axes }: Chart): readonly KnownAxis[] =>
  groups.some(hasNoAxes)
    ? []
    : axes.map((axis, at) => ({
        name: `axis:${at}`,
        isUpright: isUpright(axis),
        isValue: axis.kind === 'value',
        isSecond: isSecond(axis, groups),
      }));

/** Axes of the younger kinds have labels or none: the side follows from the kind. */
const withPlainLabels = (axis: ChartAxis): ChartAxis =>
  axis.labels === 'low' ? { ...axis, labels: 'nextTo' } : axis;

/**
 * Only groups that use this axis count: a line group passes, a radar group on the same axis rules
 * dates out, and one on other axes changes nothing.
 */
const canHaveDates = ({ id, kind }: ChartAxis, groups: readonly ChartGroup[]) =>
  kind === 'category' &&
  groups.every(group => !group.axisIds.includes(id) || ['bar', 'line', 'area'].includes(group.kind));

/**
 * isDate has three states, so undefined must be told apart from false: it means automatic, not
 * names.
 */
const axisTypeOf = ({ isDate }: ChartAxis): AxisType =>
  isDate === undefined ? 'automatic' : isDate ? 'dates' : 'names';

/**
 * Depth is asked first, so a depth axis is never called secondary, even if the first group does
 * not list it.
 */
function labelOf(axis: ChartAxis, groups: readonly ChartGroup[]): string {
  if (axis.kind === 'depth') return tr('Depth Axis');
  if (isSecond(axis, groups))
    return isUpright(axis) ? tr('Secondary Vertical Axis') : tr('Secondary Horizontal Axis');
  return isUpright(axis) ? tr('Vertical Axis') : tr('Horizontal Axis');
}

/**
 * Names use the index in the full list: with axis:1 deleted, the next one is still axis:2. flatMap
 * lets an axis give several elements or none.
 */
export function axisFacts({ axes, groups, newerForm }: Chart): readonly ElementFacts[] {
  return axes.flatMap((stored, at) => {
    const name = `axis:${at}`;
    const label = labelOf(stored, groups);
    const { title, unitTitle, gridlines, minorGridlines } = stored;
    // Gives a list of one or none, so that missing gridlines simply vanish when spread.
    const lines = (line: LineLook | undefined, part: string, of: string) =>
      line ? [elementFacts(`${name}/${part}`, 'gridlines', of, lookOfLine(line))] : [];
    const texts = [
      ...(title ? [titleFacts(`${name}/title`, tr('{axis}: Title', { axis: label }), title)] : []),
      ...(unitTitle ? [titleFacts(`${name}/unit`, tr('{axis}: Units', { axis: label }), unitTitle)] : []),
    ];
    // A deleted axis loses its own entry, title and units, but its gridlines are still told, as
    // they can show without it.
    return [
      ...(stored.deleted ? [] : [ownFacts(name, label, stored, { axes, groups, newerForm }), ...texts]),
      ...lines(gridlines, 'gridlines', tr('{axis}: Gridlines', { axis: label })),
      ...lines(minorGridlines, 'minorGridlines', tr('{axis}: Minor Gridlines', { axis: label })),
    ];
  });
}

/** How names stand at their axis, or what an axis for dates counts. */
function nameFacts(axis: ChartAxis, other: ChartAxis | undefined, groups: readonly ChartGroup[]): AnyChange {
  // An axis that no group uses leaves this empty, and then the test with every below holds.
  const own = groups.filter(({ axisIds }) => axisIds.includes(axis.id));
  // Webs have their names around them.
  if (own.some(({ kind }) => kind === 'radar')) return {};
  const { baseUnit, majorStep, minorStep } = axis;
  // between is read from the crossing axis, not from this one. Dates tell units of time, names
  // tell steps, never both. multiLevel is the reverse of what is stored, so an unset isSingleLevel
  // tells true.
  return {
    labelDistance: axis.labelDistance,
    // Bars always stand between ticks.
    ...(other && own.every(({ kind }) => kind === 'line' || kind === 'area') && { between: other.between }),
    ...(axis.isForDates
      ? {
          baseUnit: baseUnit ?? null,
          majorTimeUnit: majorStep?.unit ?? 'days',
          minorTimeUnit: minorStep?.unit ?? 'days',
        }
      : {
          labelStep: axis.labelStep ?? null,
          tickStep: axis.tickStep ?? null,
          multiLevel: !axis.isSingleLevel,
        }),
  };
}

function ownFacts(
  name: ElementName,
  label: string,
  stored: ChartAxis,
  { axes, groups, newerForm }: Pick<Chart, 'axes' | 'groups' | 'newerForm'>,
): ElementFacts {
  // Only what is told changes; the stored axis keeps its labels.
  const axis = newerForm ? withPlainLabels(stored) : stored;
  const mayBeDated = !newerForm && canHaveDates(axis, groups);
  // May find nothing; crossing is then left out, because the point where this axis crosses is held
  // by the other one.
  const other = axes.find(({ id }) => id === axis.crossAxisId);
  // Null says that a setting exists but is unset, while a key left out says that it does not
  // apply: majorUnit is missing for an axis of names, and showsUnit without a display unit. The
  // axis line comes after the look in the spread, so it wins over any line there.
  return elementFacts(
    name,
    'axis',
    label,
    { ...axis.look, line: axis.line },
    {
      min: axis.min ?? null,
      max: axis.max ?? null,
      ...((axis.kind === 'value' || axis.isForDates) && {
        majorUnit: axis.majorUnit ?? null,
        minorUnit: axis.minorUnit ?? null,
      }),
      logBase: axis.logBase ?? null,
      reversed: axis.reversed,
      labels: axis.labels,
      majorTicks: axis.ticks,
      minorTicks: axis.minorTicks,
      numberFormat: axis.format ?? null,
      rotation: axis.labelRotation ?? null,
      ...(other && { crossing: other.crosses }),
      ...(mayBeDated && { axisType: axisTypeOf(axis) }),
      ...(!newerForm && axis.kind === 'category' && nameFacts(axis, other, groups)),
      displayUnits: axis.displayUnit === undefined ? null : String(axis.displayUnit),
      ...(axis.displayUnit !== undefined && { showsUnit: axis.unitTitle !== undefined }),
      font: fontOf(axis.font),
    },
  );
}
