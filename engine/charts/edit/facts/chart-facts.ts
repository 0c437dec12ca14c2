// What panes, tabs and menus show of a chart: its kind, its elements and what is set of each. Small enough to be told after
// each change.
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ClassicFormName } from '#charts/design/kinds.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { Chart, ChartDrawing, ChartGroup } from '#charts/model/chart.ts';
import { lookOfLine } from '#charts/model/looks.ts';
import type { ElementName } from '#charts/model/places.ts';
import { type ChartSeries, numberOfPoint } from '#charts/model/series.ts';
import { characterFont, readFont } from '#charts/read/texts.ts';
import { automaticColor } from '#charts/styles/series-colors.ts';
import { SeriesLooks } from '#charts/styles/series-look.ts';
import {
  attr,
  booleanAttr,
  child,
  childElements,
  children,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readFormat } from '#shapes/format/read-format.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { axisFacts, type KnownAxis, knownAxes } from './axis-facts.ts';
import { type ElementFacts, elementFacts, fontOf, titleFacts } from './element-facts.ts';
import { formOfGroup, formOfGroups } from './form-of-groups.ts';
import { labelsOfPoints, lookingPoints, seriesFacts } from './series-facts.ts';

export interface ChartFacts {
  /** Nothing where its series are of several kinds. */
  readonly form?: ChartFormName;
  /** Those that show. */
  readonly elements: readonly ElementFacts[];
  /** Where axes and labels can be put that don't show. */
  readonly axes: readonly KnownAxis[];
  /** Lines and bars between series that the chart can have, whether they show or not. */
  readonly between: readonly ElementName[];
  readonly series: readonly {
    readonly name: ElementName;
    readonly label: string;
    /** Trendlines and error bars. */
    readonly canHaveTrends: boolean;
    /** The numbers of its points are below that. */
    readonly count: number;
    /** The numbers of those whose label was taken away. */
    readonly unlabeled: readonly number[];
    readonly form?: ClassicFormName;
  }[];
  /** Whether a PivotChart shows the buttons of its fields; nothing for other charts. */
  readonly fieldButtons?: boolean;
  /** Whether sums stand above piled bars; nothing for other charts. */
  readonly stackTotals?: boolean;
  /** Series that a person hid. */
  readonly filtered: readonly { readonly name: ElementName; readonly label: string }[];
  readonly isRound: boolean;
  /** Of a younger kind, which has no trendlines, error bars or table of its numbers. */
  readonly isNewer: boolean;
  /** Of a waterfall: its bars that tell what those before them add up to. */
  readonly totals?: readonly number[];
  /** Shapes that were drawn on it, also those that are no elements. */
  readonly drawings: number;
  readonly date1904?: true;
  /** How blank cells, cells that hold #N/A and those of hidden lines show. */
  readonly gaps: Pick<Chart, 'blanks' | 'naIsBlank' | 'showsHidden'>;
  /** Points, and names in the legend, that look different from the others. */
  readonly points: readonly ElementFacts[];
}

/** What stands above the chart, also where nobody typed it. */
export const shownTitle = (facts: ChartFacts | undefined): string | undefined =>
  facts?.elements.find(({ name }) => name === 'title')?.shown;

export function chartFacts(chart: Chart, colors: Parameters<typeof automaticColor>[2]): ChartFacts {
  const { groups, title, legend, dataTable } = chart;
  const all = groups.flatMap(group => group.series.map(series => ({ group, series })));
  const count = Math.max(1, ...all.map(({ series }) => series.position + 1));
  const colorOf = ({ position }: ChartSeries) =>
    automaticColor(chart.style.number, { position, count }, colors);
  const looks = new SeriesLooks(chart, colors);
  const isNewer = chart.newerForm !== undefined;
  const form = chart.newerForm ?? formOfGroups(groups);
  const isRound = groups.every(({ kind }) => kind === 'pie' || kind === 'doughnut');
  const falls = groups.find(group => group.totals);
  const totals = falls?.totals?.map(place => numberOfPoint(falls.series[0]!, place));
  return {
    ...(form && { form }),
    isRound,
    isNewer,
    ...(totals && { totals }),
    ...(chart.isPivot && { fieldButtons: chart.showsFields === true }),
    ...(groups.some(isPiled) && { stackTotals: chart.stackTotals !== undefined }),
    drawings: childElements(chart.drawing?.root).length,
    ...(chart.date1904 && { date1904: true }),
    gaps: {
      blanks: chart.blanks,
      ...(chart.naIsBlank && { naIsBlank: true }),
      ...(chart.showsHidden && { showsHidden: true }),
    },
    points: [
      ...all.flatMap(({ group, series }) => [
        ...labelsOfPoints(series),
        ...lookingPoints(group, series, isRound, looks),
      ]),
      ...Object.entries(legend?.entryFonts ?? {}).map(([index, font]) =>
        legendEntry(Number(index), fontOf(font)),
      ),
    ],
    axes: knownAxes(chart),
    between: isNewer ? [] : groups.flatMap(betweenSeries),
    series: all.map(({ group, series }) => {
      const own = isNewer ? undefined : formOfGroup(group);
      return {
        name: `series:${series.position}`,
        label: series.name,
        canHaveTrends: group.canHaveTrends === true,
        count: series.values.length && numberOfPoint(series, series.values.length - 1) + 1,
        unlabeled: Object.entries(series.pointLabels).flatMap(([index, labels]) =>
          labels ? [] : [numberOfPoint(series, Number(index))],
        ),
        ...(own && { form: own }),
      };
    }),
    filtered: (chart.filtered ?? []).map(({ position, name }) => ({
      name: `series:${position}`,
      label: name,
    })),
    elements: [
      elementFacts('chart', 'chart', tr('Chart Area'), chart.area, { font: fontOf(chart.font) }),
      elementFacts(
        'plot',
        'plot',
        tr('Plot Area'),
        chart.plot,
        groups.some(group => group.isSolid || group.surface) ? viewFacts(chart) : {},
      ),
      ...(title ? [titleFacts('title', tr('Chart Title'), title, { overlay: title.overlay })] : []),
      ...(legend
        ? [
            elementFacts('legend', 'legend', tr('Legend'), legend.look, {
              position: legend.position,
              overlay: legend.overlay,
              font: fontOf(legend.font),
            }),
          ]
        : []),
      ...(dataTable
        ? [
            elementFacts('dataTable', 'dataTable', tr('Data Table'), dataTable.look, {
              keys: dataTable.keys,
              horizontalLines: dataTable.horizontalLines,
              verticalLines: dataTable.verticalLines,
              frame: dataTable.outline,
              font: fontOf(dataTable.font),
            }),
          ]
        : []),
      ...totalsFacts(chart),
      ...drawnFacts(chart),
      ...wallFacts(chart),
      ...(isNewer ? [] : groups.flatMap((group, at) => groupFacts(group, at))),
      ...axisFacts(chart),
      ...all.flatMap(({ group, series }) => seriesFacts(chart, group, series, colorOf(series))),
    ],
  };
}

/** Those that a group of this kind is drawn with. */
function betweenSeries({ kind, grouping, isSolid, secondPie }: ChartGroup, at: number): readonly string[] {
  const isLine = kind === 'line' && !isSolid;
  const names = [
    ...(isLine || (kind === 'area' && !isSolid) ? ['dropLines'] : []),
    ...(isLine ? ['highLowLines', 'upBars', 'downBars'] : []),
    ...((kind === 'bar' && !isSolid && /stacked/i.test(grouping)) || secondPie ? ['seriesLines'] : []),
  ];
  return names.map(name => `group:${at}/${name}`);
}

function groupFacts(group: ChartGroup, at: number): readonly ElementFacts[] {
  const { dropLines, highLowLines, seriesLines, upDownBars } = group;
  const lines = [
    ['dropLines', tr('Drop Lines'), dropLines],
    ['highLowLines', tr('High-Low Lines'), highLowLines],
    ['seriesLines', tr('Series Lines'), seriesLines],
  ] as const;
  return [
    ...lines.flatMap(([name, label, line]) =>
      line ? [elementFacts(`group:${at}/${name}`, 'gridlines', label, lookOfLine(line))] : [],
    ),
    ...(upDownBars
      ? [
          elementFacts(`group:${at}/upBars`, 'bars', tr('Up Bars'), upDownBars.up, {
            gapWidth: upDownBars.gapWidth,
          }),
          elementFacts(`group:${at}/downBars`, 'bars', tr('Down Bars'), upDownBars.down, {
            gapWidth: upDownBars.gapWidth,
          }),
        ]
      : []),
  ];
}

const totalsFacts = ({ stackTotals: totals, groups }: Chart): readonly ElementFacts[] =>
  totals && groups.some(isPiled)
    ? [
        elementFacts(
          'stackTotals',
          'totals',
          tr('Stack Totals'),
          {},
          {
            font: fontOf(totals.font),
            numberFormat: totals.format ?? null,
          },
        ),
      ]
    : [];

const isPiled = ({ kind, grouping, isSolid }: ChartGroup) =>
  kind === 'bar' && grouping === 'stacked' && !isSolid;

/** Around the bodies of a solid chart. */
const wallFacts = ({ groups, walls }: Chart): readonly ElementFacts[] =>
  groups.some(({ kind, isSolid, surface }) => surface || (isSolid && kind !== 'pie'))
    ? [
        elementFacts('floor', 'wall', tr('Floor ¦of a chart'), walls.floor),
        elementFacts('sideWall', 'wall', tr('Side Wall'), walls.side),
        elementFacts('backWall', 'wall', tr('Back Wall'), walls.back),
      ]
    : [];

export const legendEntry = (index: number, font: NonNullable<AnyChange['font']>): ElementFacts =>
  elementFacts(
    `legend/entry:${index}`,
    'legendEntry',
    tr('Legend: Entry {number}', { number: index + 1 }),
    {},
    { font },
  );

function viewFacts({ view, groups }: Chart): AnyChange {
  const { tilt, turn, perspective, isOblique, depth, height = null } = view;
  // A pie has no corners that could lie elsewhere.
  if (groups.some(({ kind }) => kind === 'pie')) return { tilt, turn, height };
  return { tilt, turn, perspective: perspective / 2, isOblique, depth, height };
}

/** Those of its text, or those that its first letter will have. */
function lettersOf(shape: XmlNode, { theme }: ChartDrawing): SceneFont {
  const body = child(shape, 'txBody');
  const context = { theme, colors: usualColors };
  const usual = { family: theme.fonts.minor.latin, size: 18, color: '#000000' };
  const end = child(child(body, 'p'), 'endParaRPr');
  return readFont(body, characterFont(end, usual, context), context);
}

/** Shapes that were drawn on the chart; groups can only be moved, made larger and deleted. */
const drawnFacts = ({ drawing }: Chart): readonly ElementFacts[] =>
  childElements(drawing?.root).flatMap((anchor, at) => {
    const shape = childElements(anchor).find(each => child(each, 'spPr'));
    const group = child(anchor, 'grpSp');
    const [identity] = descendants(shape ?? group, 'cNvPr');
    if (group && identity) return [elementFacts(`drawing:${at}`, 'drawnGroup', attr(identity, 'name'), {})];
    if (!shape || !identity) return [];
    const { fill, outline = { none: true } } = readFormat(shape, {
      colors: usualColors,
      formats: readFormatScheme(undefined),
    });
    const lines = children(child(shape, 'txBody'), 'p').map(textContent);
    const transform = child(child(shape, 'spPr'), 'xfrm');
    const now = {
      ...(child(shape, 'txBody') && { text: lines.join('\n'), font: fontOf(lettersOf(shape, drawing!)) }),
      flipH: booleanAttr(transform, 'flipH') ?? false,
      flipV: booleanAttr(transform, 'flipV') ?? false,
    };
    const look = { line: outline, ...(fill && { fill }) };
    return [elementFacts(`drawing:${at}`, 'drawing', attr(identity, 'name'), look, now)];
  });
