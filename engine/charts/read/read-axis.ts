// One axis of a chart part.

import type { ChartAxis, ChartStyle } from '#charts/chart.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import {
  flagOf,
  numberOf,
  type ReadContext,
  readFont,
  readLook,
  readRotation,
  readTitle,
  textOf,
} from './looks.ts';

const axisNames = new Set(['catAx', 'dateAx', 'valAx', 'serAx']);

export const isAxis = ({ name }: XmlNode): boolean => axisNames.has(name);

function oneOf<Name extends string>(text: string | undefined, names: readonly Name[], usual: Name): Name {
  return names.find(name => name === text) ?? usual;
}

export interface AxisRules {
  readonly font: SceneFont;
  readonly style: ChartStyle;
}

export function readAxis(node: XmlNode, { font: below, style }: AxisRules, context: ReadContext): ChartAxis {
  const usualLine: Outline = { color: '#868686', widthPt: style.axisLinePt };
  const scaling = child(node, 'scaling');
  const font = readFont(child(node, 'txPr'), below, context);
  const title = readTitle(
    child(node, 'title'),
    { text: 'Axis Title', font: { ...font, bold: true } },
    context,
  );
  const crossesAt = numberOf(node, 'crossesAt');
  const format = attrIfAny(child(node, 'numFmt'), 'formatCode');
  const isLinked = attrIfAny(child(node, 'numFmt'), 'sourceLinked') === '1';
  const gridlines = child(node, 'majorGridlines');
  const rotation = readRotation(child(node, 'txPr'));
  const numbers = {
    min: numberOf(scaling, 'min'),
    max: numberOf(scaling, 'max'),
    majorUnit: numberOf(node, 'majorUnit'),
    logBase: numberOf(scaling, 'logBase'),
    labelStep: numberOf(node, 'tickLblSkip'),
    labelRotation: rotation === 0 ? undefined : rotation,
  };
  return {
    id: textOf(node, 'axId') ?? '',
    crossAxisId: textOf(node, 'crossAx') ?? '',
    kind: node.name === 'valAx' ? 'value' : 'category',
    position: oneOf(textOf(node, 'axPos'), ['b', 't', 'l', 'r'], 'b'),
    deleted: flagOf(node, 'delete'),
    reversed: textOf(scaling, 'orientation') === 'maxMin',
    ...Object.fromEntries(Object.entries(numbers).filter(([, value]) => value !== undefined)),
    crosses: crossesAt ?? oneOf(textOf(node, 'crosses'), ['autoZero', 'min', 'max'], 'autoZero'),
    labels: oneOf(textOf(node, 'tickLblPos'), ['nextTo', 'high', 'low', 'none'], 'nextTo'),
    ...(format && !isLinked && { format }),
    between: textOf(node, 'crossBetween') !== 'midCat',
    ...(gridlines && { gridlines: readLook(gridlines, context, { line: usualLine }).line }),
    line: readLook(node, context, { line: usualLine }).line!,
    ticks: oneOf(textOf(node, 'majorTickMark'), ['cross', 'in', 'out', 'none'], 'out'),
    ...(title && { title }),
    font,
  };
}
