// The axes of a newer chart part. They state less than those of others: which one crosses which, and where they stand,
// follows from the kind of the chart.

import type { ChartAxis, TickMark } from '#charts/model/axis.ts';
import { type ReadContext, readLineLook, readLook, stated } from '#charts/read/looks.ts';
import { readFormat } from '#charts/read/read-axis.ts';
import { readFont, readRotation } from '#charts/read/texts.ts';
import { attrIfAny, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { readNewerTitle } from './read-newer-title.ts';
import type { StyleOf } from './style-part.ts';

/**
 * The ids are fixed by readNewerAxes: '0' for across, '1' for values, '2' for second. groupOf and
 * readGroups in read-newer.ts point groups at axes through them, so each of the three is there
 * even when the part has fewer.
 */
export interface NewerAxes {
  readonly across: ChartAxis;
  readonly values: ChartAxis;
  /** On the other side, for shares beside sums. */
  readonly second: ChartAxis;
  /**
   * In percent, though the part states a fraction: 0.5 there becomes 50 here. Without it groupOf
   * takes 50.
   */
  readonly gapWidth?: number;
}

/** Those that the part lacks are hidden. */
export function readNewerAxes(
  plot: XmlNode,
  isLevel: boolean,
  styleOf: StyleOf,
  context: ReadContext,
): NewerAxes {
  const nodes = children(plot, 'axis');
  // The axis of names is known by its scaling, not by its place. Value axes go by their order
  // instead: the first is for sums, the next for shares.
  const named = nodes.find(node => child(node, 'catScaling'));
  const [first, second] = nodes.filter(node => child(node, 'valScaling'));
  const read = (
    node: XmlNode | undefined,
    own: Pick<ChartAxis, 'id' | 'crossAxisId' | 'kind' | 'position'>,
  ) => readNewerAxis(node, own, styleOf, context);
  const gap = numberAttr(child(named, 'catScaling'), 'gapWidth');
  const across = read(named, { id: '0', crossAxisId: '1', kind: 'category', position: isLevel ? 'l' : 'b' });
  // The spreads depend on their order: limits that the part states for the second axis replace 0
  // and 1, while `crosses` comes last because readNewerAxis sets 'autoZero'.
  return {
    across: isLevel ? { ...across, reversed: true } : across,
    values: read(first, { id: '1', crossAxisId: '0', kind: 'value', position: isLevel ? 'b' : 'l' }),
    // It tells shares of the whole.
    second: {
      min: 0,
      max: 1,
      ...read(second, { id: '2', crossAxisId: '0', kind: 'value', position: 'r' }),
      crosses: 'max',
    },
    ...(gap !== undefined && { gapWidth: gap * 100 }),
  };
}

/**
 * Takes a missing node too: the result is then a full axis with `deleted` set, no labels and no
 * ticks, so callers need no check.
 */
function readNewerAxis(
  node: XmlNode | undefined,
  own: Pick<ChartAxis, 'id' | 'crossAxisId' | 'kind' | 'position'>,
  styleOf: StyleOf,
  context: ReadContext,
): ChartAxis {
  const { look: usual, font: below } = styleOf(own.kind === 'category' ? 'categoryAxis' : 'valueAxis');
  const font = readFont(child(node, 'txPr'), below, context);
  const scaling = child(node, 'valScaling');
  const gridlines = (name: string, style: string) => {
    const lines = child(node, name);
    // Lines are there because the part has the element; the style alone says how they look and
    // never adds them.
    return lines && readLineLook(lines, context, styleOf(style).look);
  };
  const ticks = (name: string): TickMark => {
    const type = attrIfAny(child(node, name), 'type');
    return type === 'cross' || type === 'in' || type === 'out' ? type : 'none';
  };
  // The line is taken out of the look, since an axis holds it in a field of its own. If neither
  // the node nor the style gives one, it is stated as none.
  const { line = { none: true }, ...look } = readLook(node, context, usual);
  return {
    ...own,
    deleted: !node || booleanAttr(node, 'hidden') === true,
    reversed: false,
    crosses: 'autoZero',
    // Names stay at the edge, also where bars go below zero.
    labels: !child(node, 'tickLabels') ? 'none' : own.kind === 'category' ? 'low' : 'nextTo',
    labelDistance: 100,
    isSingleLevel: true,
    isDate: false,
    between: true,
    line,
    look,
    font,
    ticks: ticks('majorTickMarks'),
    minorTicks: ticks('minorTickMarks'),
    ...stated({
      labelRotation: readRotation(child(node, 'txPr')),
      // "auto" is no number.
      min: numberAttr(scaling, 'min'),
      max: numberAttr(scaling, 'max'),
      majorUnit: numberAttr(scaling, 'majorUnit'),
      minorUnit: numberAttr(scaling, 'minorUnit'),
      format: readFormat(node),
      gridlines: gridlines('majorGridlines', 'gridlineMajor'),
      minorGridlines: gridlines('minorGridlines', 'gridlineMinor'),
      title: readNewerTitle(
        child(node, 'title'),
        { text: tr('Axis Title'), font: styleOf('axisTitle').font },
        context,
      ),
    }),
  };
}
