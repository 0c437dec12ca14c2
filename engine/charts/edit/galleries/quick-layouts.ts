// Quick layouts: which elements a chart shows, and where.

import { newerSeries } from '#charts/data/newer-data.ts';
import { groupsOf, plotOf, seriesOf } from '#charts/data/series-sources.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import { newerAxes } from '#charts/edit/newer/newer-axes.ts';
import { elements, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

/**
 * What a layout leaves out counts as not shown. Title and gridlines have to be stated in each.
 */
export interface QuickLayout {
  readonly title: boolean;
  readonly legend?: 'r' | 'b' | 't';
  readonly axisTitles?: true;
  readonly labels?: 'values' | 'shares';
  readonly dataTable?: true;
  readonly hidesValues?: true;
  readonly gridlines: boolean;
}

/**
 * Layouts are picked by their place in the list, counted from 0, so the order here is what a
 * stored or passed number means.
 */
const flat: readonly QuickLayout[] = [
  { title: true, legend: 'r', gridlines: true },
  { title: true, legend: 't', labels: 'values', hidesValues: true, gridlines: false },
  { title: true, legend: 'b', gridlines: true },
  { title: false, legend: 'b', labels: 'values', gridlines: false },
  { title: true, dataTable: true, gridlines: true },
  { title: true, legend: 'r', axisTitles: true, gridlines: true },
  { title: false, legend: 'r', axisTitles: true, gridlines: true },
  { title: true, axisTitles: true, gridlines: false },
];

const round: readonly QuickLayout[] = [
  { title: true, labels: 'shares', gridlines: false },
  { title: true, legend: 't', labels: 'shares', gridlines: false },
  { title: false, legend: 'b', gridlines: false },
  { title: true, legend: 'r', labels: 'values', gridlines: false },
];

/**
 * Each group must be round; a pie together with any other group is treated as flat.
 */
const isRound = (root: LosslessNode) =>
  groupsOf(root).every(group => /^(?:pie|pie3D|doughnut|ofPie)Chart$/.test(localName(group)));

/** The younger kinds have no table of their numbers. */
const newer = flat.filter(({ dataTable }) => !dataTable);

/**
 * Younger kinds are asked for first, so a sunburst gets the newer list whether or not it counts as
 * round.
 */
export const layoutsFor = ({
  isRound,
  isNewer,
}: Pick<ChartFacts, 'isRound' | 'isNewer'>): readonly QuickLayout[] =>
  isNewer ? newer : isRound ? round : flat;

/**
 * The larger of both lengths, 8 here. The newer list is a part of the flat one and can't be
 * longer.
 */
export const mostLayouts: number = Math.max(flat.length, round.length);

/**
 * Null takes an element away; an empty change asks for it without setting anything on it.
 */
type Changes = readonly (readonly [element: string, change: AnyChange | null])[];

/** As `applyLayout`, for a chart of a younger kind. */
export function newerLayout(root: LosslessNode, number: number): Changes {
  // The number wraps round the list: the newer one has 7 layouts, so 7 picks the first again. It
  // must be a whole number that isn't negative, or no layout is found.
  const { title, legend, axisTitles, labels, hidesValues, gridlines } = newer[number % newer.length]!;
  // Either axis may be missing, and then no change is made for it, as there would be no element of
  // that name.
  const [across, values] = newerAxes(root);
  // Labels show values here whichever sort the layout asks for, as the flat layouts know no
  // shares.
  return [
    ['title', title ? {} : null],
    ['legend', legend ? { position: legend } : null],
    ...(across ? ([['axis:0/title', axisTitles ? {} : null]] as const) : []),
    ...(values
      ? ([
          ['axis:1/title', axisTitles ? {} : null],
          ['axis:1/gridlines', gridlines ? {} : null],
          ['axis:1', { hidden: hidesValues ?? false }],
        ] as const)
      : []),
    ...newerSeries(root).map(
      (_, at) => [`series:${at}/labels`, labels ? { showValue: true } : null] as const,
    ),
  ];
}

/** What a layout changes, element by element. */
export function applyLayout(root: LosslessNode, number: number): Changes {
  // The list is chosen from the stored groups, and the number wraps as in newerLayout: 5 picks the
  // sixth flat layout but the second round one.
  const layouts = isRound(root) ? round : flat;
  const layout = layouts[number % layouts.length]!;
  // The index counts these three kinds of axes in the order in which they are stored, and it
  // becomes part of the name of the axis. Axes of other kinds must be filtered out before
  // counting.
  const axes = elements(plotOf(root)!)
    .filter(each => /^(?:cat|val|date)Ax$/.test(localName(each)))
    .map((axis, index) => ({ axis, index }));
  const { title, legend, axisTitles, labels, dataTable, hidesValues, gridlines } = layout;
  return [
    ['title', title ? {} : null],
    ['legend', legend ? { position: legend } : null],
    ['dataTable', dataTable ? {} : null],
    ...axes.flatMap(({ axis, index }) => {
      const isValue = localName(axis) === 'valAx';
      // An axis that is stored as deleted gets no title, which would otherwise stand beside
      // nothing.
      const isHidden = /^(?:1|true)$/.test(valueIn(axis, 'delete') ?? '');
      // The first two axes are the main ones. Later ones lose their titles under any layout, but
      // their gridlines and visibility aren't touched.
      const isMain = index < 2;
      return [
        [`axis:${index}/title`, axisTitles && isMain && !isHidden ? {} : null] as const,
        ...(isValue && isMain
          ? [
              [`axis:${index}/gridlines`, gridlines ? {} : null] as const,
              [`axis:${index}`, { hidden: hidesValues ?? false }] as const,
            ]
          : []),
      ];
    }),
    ...seriesOf(root).flatMap(({ group, series }) => {
      // Series of surfaces are skipped, so no change is asked for labels that they can't have.
      if (localName(group).startsWith('surface')) return [];
      // For shares the value is switched off by name, or the labels would show both the number and
      // the percentage.
      const shown = labels === 'shares' ? { showValue: false, showPercent: true } : { showValue: true };
      // Series are named by their stored idx here, not by their place as in newerLayout. The two
      // can differ once series were removed or moved.
      return [[`series:${valueIn(series, 'idx')}/labels`, labels ? shown : null] as const];
    }),
  ];
}
