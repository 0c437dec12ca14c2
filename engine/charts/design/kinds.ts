// The kinds of charts that people choose from, and what each of them is in a chart part.
import { tr } from '#types/tr.ts';

/** What the axes of a kind tell: names and values, places in both directions, or nothing. */
export type AxisKind = 'category' | 'placed' | 'none';

/**
 * One entry is the whole recipe for a kind. changeForm builds the group from element, head and
 * tail, placeAxes reads axes, isLevel and hasRows, and writeSpace reads isSolid and view. Head
 * also serves to recognize a kind in a stored chart, so what stands there must be what such a
 * group really holds.
 */
export interface ChartForm {
  readonly label: string;
  readonly family: string;
  /**
   * The local name; newGroup adds the prefix.
   */
  readonly element: string;
  readonly axes: AxisKind;
  /** What stands before the series: element and value. */
  readonly head: readonly (readonly [name: string, value: string | number])[];
  /** What stands behind them. */
  readonly tail?: readonly (readonly [name: string, value: string | number])[];
  /** How series show: as areas in their color, as lines, or as markers alone. */
  readonly shows: 'fill' | 'line' | 'markedLine' | 'markers';
  /**
   * Either true or absent, like the other flags here, so readers must treat undefined as no.
   */
  readonly isSmooth?: true;
  /** Bars run from left to right. */
  readonly isLevel?: true;
  /**
   * Decides whether the chart keeps or gets a view3D, and whether floor and walls may stay.
   */
  readonly isSolid?: true;
  /** Series stand behind each other, along an axis of their own. */
  readonly hasRows?: true;
  /** From where one looks at it, where that isn't usual for solid charts: tilt and turn in degrees. */
  readonly view?: readonly [tilt: number, turn: number];
  /** What the second half of its series is, or all from one on. */
  readonly others?: {
    /**
     * Also a key of the forms below: combinedForm compares it with the kind of the second group.
     */
    readonly form: 'line' | 'column' | 'stock';
    readonly isOnSecondAxis?: true;
    /**
     * Counted from 0: with 1, the first series stays what the base is and all after it are the
     * others. Without it, the second half is.
     */
    readonly from?: number;
  };
}

const column = tr('Column');
/**
 * The function bars compares the family with this word to find the direction, so it must differ
 * from the word for columns.
 */
const bar = tr('Bar');
const line = tr('Line');
const area = tr('Area');
const pie = tr('Pie');
const scatter = tr('X Y (Scatter)');
const radar = tr('Radar');

/**
 * Stacked pieces need an overlap of 100 to lie exactly above each other; clustered bars have none
 * and stand side by side. The gap is 100 for clustered bars and 60 for stacked ones.
 */
const bars = (
  family: string,
  label: string,
  grouping: 'clustered' | 'stacked' | 'percentStacked',
): ChartForm => ({
  family,
  label,
  element: 'barChart',
  axes: 'category',
  head: [
    ['barDir', family === bar ? 'bar' : 'col'],
    ['grouping', grouping],
    ['varyColors', 0],
  ],
  tail: [
    ['gapWidth', grouping === 'clustered' ? 100 : 60],
    ...(grouping === 'clustered' ? [] : [['overlap', 100] as const]),
  ],
  shows: 'fill',
  ...(family === bar && { isLevel: true }),
});

/**
 * Lines with and without markers have the same head and tail, since the markers belong to the
 * series. Only shows tells the two apart, both when series are painted and when showsOf reads them
 * back.
 */
const lines = (label: string, grouping: string, isMarked: boolean): ChartForm => ({
  family: line,
  label,
  element: 'lineChart',
  axes: 'category',
  head: [
    ['grouping', grouping],
    ['varyColors', 0],
  ],
  tail: [['marker', 1]],
  shows: isMarked ? 'markedLine' : 'line',
});

const areas = (label: string, grouping: string): ChartForm => ({
  family: area,
  label,
  element: 'areaChart',
  axes: 'category',
  head: [
    ['grouping', grouping],
    ['varyColors', 0],
  ],
  shows: 'fill',
});

/**
 * What is in more replaces whole fields and isn't merged into them: a kind with another tail has
 * to repeat firstSliceAng if it wants it, as the doughnut does.
 */
const pies = (label: string, element: string, more: Partial<ChartForm> = {}): ChartForm => ({
  family: pie,
  label,
  element,
  axes: 'none',
  head: [['varyColors', 1]],
  tail: [['firstSliceAng', 0]],
  shows: 'fill',
  ...more,
});

/**
 * Both head and tail are replaced, because an ofPieChart has no firstSliceAng and needs its type
 * before varyColors.
 */
const secondPlot = (label: string, type: 'pie' | 'bar') =>
  pies(label, 'ofPieChart', {
    head: [
      ['ofPieType', type],
      ['varyColors', 1],
    ],
    tail: [
      ['gapWidth', 100],
      ['secondPieSize', 75],
    ],
  });

/**
 * isBuiltAs passes over scatterStyle, so the scatter kinds are told apart by shows and, in
 * isOfForm, by the smooth flag of the first series.
 */
const points = (label: string, shows: ChartForm['shows'], isSmooth = false): ChartForm => ({
  family: scatter,
  label,
  element: 'scatterChart',
  axes: 'placed',
  head: [
    ['scatterStyle', isSmooth ? 'smoothMarker' : 'lineMarker'],
    ['varyColors', 0],
  ],
  shows,
  ...(isSmooth && { isSmooth }),
});

/**
 * The style is marker even for a radar without markers; there the series themselves say that they
 * have none.
 */
const radars = (label: string, style: string, shows: ChartForm['shows']): ChartForm => ({
  family: radar,
  label,
  element: 'radarChart',
  axes: 'category',
  head: [
    ['radarStyle', style],
    ['varyColors', 0],
  ],
  shows,
});

/**
 * Element, head and tail stay those of the base, which is the kind of the first series; only
 * others says what the rest become.
 */
const combined = (of: ChartForm, label: string, others: ChartForm['others']): ChartForm => ({
  ...of,
  family: tr('Combo'),
  label,
  ...(others && { others }),
});

/**
 * Only gapWidth survives from the tail, as solid groups have no overlap, group marker or
 * firstSliceAng. Stacked columns go from a gapWidth of 60 with an overlap of 100 to the gapWidth
 * alone. A flag such as isLevel is kept from the flat kind.
 */
const solid = (of: ChartForm, label: string, element: string): ChartForm => ({
  ...of,
  label,
  element,
  tail: (of.tail ?? []).filter(([name]) => name === 'gapWidth'),
  isSolid: true,
});

/**
 * Whatever grouping the base has becomes standard, which is why some bases below are made with an
 * empty one. Clustered columns and rowed columns thus differ in their head though both are a
 * bar3DChart.
 */
const rowed = (of: ChartForm, label: string, element: string): ChartForm => ({
  ...solid(of, label, element),
  head: of.head.map(([name, value]) => [name, name === 'grouping' ? 'standard' : value]),
  hasRows: true,
});

/**
 * A surfaceChart is the flat contour, seen from straight above with a tilt of 90; a surface3DChart
 * is seen from 15 and 20 degrees. writeSpace compares the tilt with 90 to see whether a stored
 * view still fits.
 */
const surface = (label: string, element: string, wireframe: 0 | 1): ChartForm => ({
  family: tr('Surface'),
  label,
  element,
  axes: 'category',
  head: [['wireframe', wireframe]],
  shows: 'fill',
  isSolid: true,
  hasRows: true,
  view: element === 'surfaceChart' ? [90, 0] : [15, 20],
});

/**
 * Shared by the solid, rowed and combined kinds, so their heads follow it. combinedForm relies on
 * a combination having the same head as its base.
 */
const clusteredColumn = bars(column, tr('Clustered Column'), 'clustered');

const stackedColumn = bars(column, tr('Stacked Column'), 'stacked');
/**
 * The value percentStacked is also what makes writeShares give the value axis a format of 0%.
 */
const fullColumn = bars(column, tr('100% Stacked Column'), 'percentStacked');
const clusteredBar = bars(bar, tr('Clustered Bar'), 'clustered');
const stackedBar = bars(bar, tr('Stacked Bar'), 'stacked');
const fullBar = bars(bar, tr('100% Stacked Bar'), 'percentStacked');
const stackedArea = areas(tr('Stacked Area'), 'stacked');
const fullArea = areas(tr('100% Stacked Area'), 'percentStacked');

/**
 * The order counts: classicFormNames follows it, and formOfGroup takes the first kind that fits
 * when none shows its series in the same way. A standard line group with markers alone is thus
 * called line, not markedLine.
 */
const forms = {
  column: clusteredColumn,
  stackedColumn,
  fullColumn,
  solidColumn: solid(clusteredColumn, tr('3-D Clustered Column'), 'bar3DChart'),
  solidStackedColumn: solid(stackedColumn, tr('3-D Stacked Column'), 'bar3DChart'),
  solidFullColumn: solid(fullColumn, tr('3-D 100% Stacked Column'), 'bar3DChart'),
  rowedColumn: rowed(clusteredColumn, tr('3-D Column'), 'bar3DChart'),
  bar: clusteredBar,
  stackedBar,
  fullBar,
  solidBar: solid(clusteredBar, tr('3-D Clustered Bar'), 'bar3DChart'),
  solidStackedBar: solid(stackedBar, tr('3-D Stacked Bar'), 'bar3DChart'),
  solidFullBar: solid(fullBar, tr('3-D 100% Stacked Bar'), 'bar3DChart'),
  line: lines(tr('Line'), 'standard', false),
  markedLine: lines(tr('Line with Markers'), 'standard', true),
  stackedLine: lines(tr('Stacked Line'), 'stacked', false),
  stackedMarkedLine: lines(tr('Stacked Line with Markers'), 'stacked', true),
  fullLine: lines(tr('100% Stacked Line'), 'percentStacked', false),
  fullMarkedLine: lines(tr('100% Stacked Line with Markers'), 'percentStacked', true),
  rowedLine: { ...rowed(lines('', '', false), tr('3-D Line'), 'line3DChart'), shows: 'fill' },
  area: areas(tr('Area'), 'standard'),
  stackedArea,
  fullArea,
  rowedArea: rowed(areas('', ''), tr('3-D Area'), 'area3DChart'),
  solidStackedArea: solid(stackedArea, tr('3-D Stacked Area'), 'area3DChart'),
  solidFullArea: solid(fullArea, tr('3-D 100% Stacked Area'), 'area3DChart'),
  pie: pies(tr('Pie'), 'pieChart'),
  doughnut: pies(tr('Doughnut'), 'doughnutChart', {
    tail: [
      ['firstSliceAng', 0],
      ['holeSize', 60],
    ],
  }),
  pieOfPie: secondPlot(tr('Pie of Pie'), 'pie'),
  barOfPie: secondPlot(tr('Bar of Pie'), 'bar'),
  solidPie: solid(pies('', ''), tr('3-D Pie'), 'pie3DChart'),
  scatter: points(tr('Scatter'), 'markers'),
  scatterLines: points(tr('Scatter with Straight Lines and Markers'), 'markedLine'),
  scatterSmooth: points(tr('Scatter with Smooth Lines'), 'line', true),
  bubble: {
    family: scatter,
    label: tr('Bubble'),
    element: 'bubbleChart',
    axes: 'placed',
    head: [['varyColors', 0]],
    tail: [
      ['bubbleScale', 100],
      ['showNegBubbles', 0],
    ],
    shows: 'fill',
  },
  stock: {
    family: tr('Stock'),
    // No program opens stock charts with other numbers of series.
    label: tr('High-Low-Close, or with Open: three or four series'),
    element: 'stockChart',
    axes: 'category',
    head: [],
    shows: 'markers',
  },
  volumeStock: {
    ...clusteredColumn,
    family: tr('Stock'),
    label: tr('Volume-High-Low-Close, or with Open: four or five series'),
    others: { form: 'stock', isOnSecondAxis: true, from: 1 },
  },
  surface: surface(tr('3-D Surface'), 'surface3DChart', 0),
  wireframeSurface: surface(tr('Wireframe 3-D Surface'), 'surface3DChart', 1),
  contour: surface(tr('Contour'), 'surfaceChart', 0),
  wireframeContour: surface(tr('Wireframe Contour'), 'surfaceChart', 1),
  radar: radars(tr('Radar'), 'marker', 'line'),
  markedRadar: radars(tr('Radar with Markers'), 'marker', 'markedLine'),
  filledRadar: radars(tr('Filled Radar'), 'filled', 'fill'),
  columnLine: combined(clusteredColumn, tr('Clustered Column – Line'), { form: 'line' }),
  columnSecondLine: combined(clusteredColumn, tr('Clustered Column – Line on Secondary Axis'), {
    form: 'line',
    isOnSecondAxis: true,
  }),
  areaColumn: combined(areas('', 'stacked'), tr('Stacked Area – Clustered Column'), { form: 'column' }),
} satisfies Record<string, ChartForm>;

/**
 * Follows from the keys above, so a new entry is a new name at once; satisfies checks each entry
 * without widening the keys.
 */
export type ClassicFormName = keyof typeof forms;

/**
 * The wider type lets optional fields such as others or view be read for any name, which the exact
 * type of forms would not allow.
 */
export const classicForms: Readonly<Record<ClassicFormName, ChartForm>> = forms;

export const classicFormNames = Object.keys(forms) as readonly ClassicFormName[];

/** Those of groups of series; the others combine these. */
export const groupFormNames: readonly ClassicFormName[] = classicFormNames.filter(
  name => !classicForms[name].others,
);

/** What a series may be beside others that are something else. */
export const combinableForms: readonly ClassicFormName[] = groupFormNames.filter(name => {
  // The pattern leaves out solid kinds, as bar3DChart doesn't match. Level bars are left out
  // because they need their axes turned, and other series on those axes would not fit.
  const { element, isLevel } = classicForms[name];
  return /^(?:bar|line|area)Chart$/.test(element) && !isLevel;
});

/** The kind of a chart with two groups of series; nothing for one that the gallery doesn't have. */
export const combinedForm = (
  first: ClassicFormName | undefined,
  second: ClassicFormName | undefined,
  isOnSecondAxis: boolean,
): ClassicFormName | undefined =>
  classicFormNames.find(name => {
    // The element has to be compared as well as the head, since stacked lines and stacked areas
    // have equal heads. Column and line give columnLine, or columnSecondLine on a second axis;
    // stacked columns and line give nothing, because no combination has that head.
    const { others, element, head } = classicForms[name];
    const base = first && classicForms[first];
    return (
      others?.form === second &&
      (others?.isOnSecondAxis === true) === isOnSecondAxis &&
      base?.element === element &&
      JSON.stringify(base.head) === JSON.stringify(head)
    );
  });

/** How a kind takes its columns, for `rangeToPlot`. */
export function pointsOfForm(name: ClassicFormName): 'scatter' | 'bubble' | undefined {
  const { axes, element } = classicForms[name];
  // Kinds with categories, and pies, get undefined; of the placed ones, only bubbles are told
  // apart, as they take sizes too.
  if (axes !== 'placed') return undefined;
  return element === 'bubbleChart' ? 'bubble' : 'scatter';
}
