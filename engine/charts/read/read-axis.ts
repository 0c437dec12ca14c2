// One axis of a chart part.

import type { ChartAxis, TickMark, TimeStep, TimeUnit } from '#charts/model/axis.ts';
import type { ChartStyle } from '#charts/model/chart.ts';
import type { ChartTitle } from '#charts/model/looks.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import {
  choiceOf,
  flagOf,
  numberOf,
  type ReadContext,
  readLineLook,
  readLook,
  stated,
  textOf,
} from './looks.ts';
import { readFont, readRotation, readTitle } from './texts.ts';

/**
 * Being listed here is also what makes an element an axis, as `isAxis` looks names up in this
 * table. Category and date axes share a kind; `isDate` and `isForDates` keep them apart.
 */
const kinds: Readonly<Record<string, ChartAxis['kind']>> = {
  catAx: 'category',
  dateAx: 'category',
  valAx: 'value',
  serAx: 'depth',
};

export const isAxis = ({ name }: XmlNode): boolean => name in kinds;

const tickMarks: readonly TickMark[] = ['cross', 'in', 'out', 'none'];

export interface AxisRules {
  readonly font: SceneFont;
  readonly style: ChartStyle;
}

export function readAxis(node: XmlNode, { font: below, style }: AxisRules, context: ReadContext): ChartAxis {
  const usualLine: Outline = { color: style.lineColor, widthPt: style.axisLinePt };
  const scaling = child(node, 'scaling');
  // Read before the titles and display units, whose fonts start from this one.
  const font = readFont(child(node, 'txPr'), below, context);
  const gridlines = (name: string) => {
    const lines = child(node, name);
    // Undefined without the element, so that `stated` drops the gridlines; an element without a
    // look of its own gets the usual line.
    return lines && readLineLook(lines, context, { line: usualLine });
  };
  const rotation = readRotation(child(node, 'txPr'));
  const units = readDisplayUnits(child(node, 'dispUnits'), font, context);
  // The usual look has a line, so `readLook` returns one too, and `line!` below holds.
  const { line, ...look } = readLook(node, context, { line: usualLine });
  // The fields up to `look` are present on each axis, with defaults where the part is silent;
  // those within `stated` exist only where there is something to keep. `crossesAt`, a number, goes
  // before the named `crosses`.
  return {
    id: textOf(node, 'axId') ?? '',
    crossAxisId: textOf(node, 'crossAx') ?? '',
    kind: kinds[node.name] ?? 'value',
    position: choiceOf(node, 'axPos', ['b', 't', 'l', 'r'], 'b'),
    deleted: flagOf(node, 'delete'),
    reversed: textOf(scaling, 'orientation') === 'maxMin',
    crosses: numberOf(node, 'crossesAt') ?? choiceOf(node, 'crosses', ['autoZero', 'min', 'max'], 'autoZero'),
    labels: choiceOf(node, 'tickLblPos', ['nextTo', 'high', 'low', 'none'], 'nextTo'),
    labelDistance: numberOf(node, 'lblOffset') ?? 100,
    isSingleLevel: flagOf(node, 'noMultiLvlLbl'),
    between: textOf(node, 'crossBetween') !== 'midCat',
    line: line!,
    ticks: choiceOf(node, 'majorTickMark', tickMarks, 'out'),
    minorTicks: choiceOf(node, 'minorTickMark', tickMarks, 'none'),
    font,
    look,
    ...stated({
      isDate: readDateChoice(node),
      isForDates: node.name === 'dateAx' || undefined,
      min: numberOf(scaling, 'min'),
      max: numberOf(scaling, 'max'),
      logBase: readLogBase(scaling),
      majorUnit: positive(numberOf(node, 'majorUnit')),
      minorUnit: positive(numberOf(node, 'minorUnit')),
      baseUnit: timeUnit(node, 'baseTimeUnit'),
      majorStep: readStep(node, 'major'),
      minorStep: readStep(node, 'minor'),
      labelStep: positive(numberOf(node, 'tickLblSkip')),
      tickStep: positive(numberOf(node, 'tickMarkSkip')),
      labelRotation: rotation,
      format: readFormat(node),
      gridlines: gridlines('majorGridlines'),
      minorGridlines: gridlines('minorGridlines'),
      title: readTitle(
        child(node, 'title'),
        { text: tr('Axis Title'), font: { ...font, bold: true } },
        context,
      ),
      displayUnit: units?.value,
      unitTitle: units?.title,
    }),
  };
}

/**
 * Zero, negative numbers and NaN count as unstated, as steps of that size would never get along an
 * axis.
 */
const positive = (value: number | undefined) => (value !== undefined && value > 0 ? value : undefined);

/** Nothing for bases that make no scale. */
function readLogBase(scaling: XmlNode | undefined): number | undefined {
  const base = numberOf(scaling, 'logBase');
  // Both ends are allowed: 2 and 1000 pass, while 1, whose logarithm is 0, and 1001 do not.
  return base !== undefined && base >= 2 && base <= 1000 ? base : undefined;
}

/** The data decide about an axis that the file leaves to the program. */
function readDateChoice(node: XmlNode): boolean | undefined {
  if (node.name === 'valAx' || node.name === 'serAx') return undefined;
  // A `dateAx` without `auto` gives true, a `catAx` without it false, and either with `auto` set
  // gives undefined, which leaves the choice open.
  return flagOf(node, 'auto') ? undefined : node.name === 'dateAx';
}

const timeUnit = (node: XmlNode, name: string): TimeUnit | undefined =>
  (['days', 'months', 'years'] as const).find(unit => unit === textOf(node, name));

function readStep(node: XmlNode, rank: 'major' | 'minor'): TimeStep | undefined {
  // A `majorUnit` of 3 with a `majorTimeUnit` of months makes { count: 3, unit: 'months' };
  // without a known unit it is 3 days. Axes other than `dateAx` get no step, though `majorUnit`
  // itself is kept as a plain number.
  const count = positive(numberOf(node, `${rank}Unit`));
  return count === undefined || node.name !== 'dateAx'
    ? undefined
    : { count, unit: timeUnit(node, `${rank}TimeUnit`) ?? 'days' };
}

/** Nothing where numbers look as their cells do. */
export function readFormat(node: XmlNode | undefined): string | undefined {
  const format = child(node, 'numFmt');
  // A linked format yields undefined even if a code stands beside it, and so does an empty code.
  return attrIfAny(format, 'sourceLinked') === '1' ? undefined : attrIfAny(format, 'formatCode') || undefined;
}

const unitNames: Readonly<Record<string, readonly [value: number, label: string]>> = {
  hundreds: [100, tr('Hundreds')],
  thousands: [1000, tr('Thousands')],
  tenThousands: [10_000, 'x 10000'],
  hundredThousands: [100_000, 'x 100000'],
  millions: [1e6, tr('Millions')],
  tenMillions: [1e7, 'x 10000000'],
  hundredMillions: [1e8, 'x 100000000'],
  billions: [1e9, tr('Billions')],
  trillions: [1e12, tr('Trillions')],
};

function readDisplayUnits(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
): { readonly value: number; readonly title?: ChartTitle | undefined } | undefined {
  // A positive custom unit goes before the built-in one: 500 gets the label 'x 500'. An unknown or
  // missing name yields the empty list, so both parts are undefined and the axis has no unit.
  const custom = positive(numberOf(node, 'custUnit'));
  const [value, name] = custom
    ? [custom, `x ${custom}`]
    : (unitNames[textOf(node, 'builtInUnit') ?? ''] ?? []);
  if (!value || !name) return undefined;
  const usual = { text: name, font: { ...font, bold: true } };
  return { value, title: readTitle(child(node, 'dispUnitsLbl'), usual, context) };
}
