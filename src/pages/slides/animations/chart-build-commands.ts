// Whether a chart comes all at once, or by its series, its categories or their single points.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { ChartBuild } from '#pptx/edit/animations/build-chart.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, effectsOf, type PlacedEffect } from './chosen-effects.ts';
import { previewChosen } from './preview-chosen.ts';

/**
 * What the rows know about the chart whose effect was chosen first.
 */
interface ChartBuildFacts {
  readonly view: SlideEditor;
  readonly chosen: PlacedEffect;
  readonly now: ChartBuild;
  /**
   * Whether the axes and the legend have a part of their own in the build; also true for a chart
   * that comes whole.
   */
  readonly withAxes: boolean;
  readonly enabled: boolean;
}

/**
 * A part with neither series nor category is what stands around the marks: axes and legend.
 */
const isAround = ({ chartPart }: AnimationEffect) =>
  chartPart !== undefined && chartPart.series === undefined && chartPart.category === undefined;

/**
 * Series and categories count from 0 in the file's model and from 1 for the reader: series 0 with
 * category 2 reads 'Series 1, Category 3'.
 */
export function chartPartName({ series, category }: NonNullable<AnimationEffect['chartPart']>): string {
  const names = [
    series === undefined ? [] : tr('Series {number}', { number: series + 1 }),
    category === undefined ? [] : tr('Category {number}', { number: category + 1 }),
  ].flat();
  return names.length > 0 ? names.join(', ') : tr('Axes and Legend');
}

/** Told by the effects about the chart's marks. */
function buildOf(effects: readonly AnimationEffect[]): ChartBuild {
  // The first two marks are enough. Series 0 alone means by series, category 0 alone by category.
  // With both given, series 0 followed by series 1 means that the build goes through a category
  // first; the same series twice, or a single mark, counts as going through a series.
  const [first, second] = effects.flatMap(({ chartPart }) => chartPart ?? []);
  if (!first) return 'whole';
  if (first.category === undefined) return 'series';
  if (first.series === undefined) return 'category';
  return second && second.series !== first.series ? 'categoryElement' : 'seriesElement';
}

/**
 * Gives nothing on masters, without a chosen effect, or when its shape holds no chart.
 */
function effectOnChart(view: SlideEditor): ChartBuildFacts | undefined {
  const [chosen] = view.showsMasters ? [] : chosenEffects(view);
  const shape = view.slide?.shapes.find(({ id }) => id === chosen?.effect.shapeId);
  if (!chosen || !shape?.chartData) return undefined;
  const { shapeId, presetClass } = chosen.effect;
  // A chart can have effects of several classes, each with its own build, so those of another
  // class are kept out.
  const own = effectsOf(view)
    .map(({ effect }) => effect)
    .filter(effect => effect.shapeId === shapeId && effect.presetClass === presetClass);
  // The part for axes and legend would otherwise come first and, having no category, pass for a
  // series.
  const now = buildOf(own.filter(effect => !isAround(effect)));
  // Going from the whole chart to its parts thus starts with the axes.
  const withAxes = now === 'whole' || own.some(isAround);
  return { view, chosen, now, withAxes, enabled: canChangeAnimations(view) };
}

/**
 * The place of the chosen effect tells the edit which build is meant; the preview waits until the
 * edit is done.
 */
async function build({ view, chosen }: ChartBuildFacts, by: ChartBuild, withAxes: boolean): Promise<void> {
  await view.edit([{ type: 'animation.chart', slideIndex: view.current, place: chosen.place, by, withAxes }]);
  await previewChosen(view);
}

/**
 * Rows and ribbon menu are both made from this list, so their ids can't drift apart.
 */
const ways: readonly (readonly [by: ChartBuild, label: string])[] = [
  ['whole', tr('As One Object')],
  ['series', tr('By Series')],
  ['category', tr('By Category')],
  ['seriesElement', tr('By Element in Series')],
  ['categoryElement', tr('By Element in Category')],
];

export const chartBuildTable = commandTable(
  effectOnChart,
  [
    ...ways.map(
      ([by, label]): CommandRow<ChartBuildFacts> => ({
        id: `animation.chart.${by}`,
        label,
        now: ({ now }) => ({ checked: now === by }),
        // Keeps the choice about the axes, while the row for the axes keeps the build.
        run: facts => build(facts, by, facts.withAxes),
      }),
    ),
    {
      id: 'animation.chart.axes',
      label: tr('Start with Axes and Legend'),
      // A chart that comes whole can't leave its axes out, so the mark is set but can't be
      // changed.
      now: ({ now, withAxes, enabled }) => ({ checked: withAxes, enabled: enabled && now !== 'whole' }),
      run: facts => build(facts, facts.now, !facts.withAxes),
    },
  ],
  {
    ribbon: {
      animations: [
        {
          label: tr('Animation'),
          controls: [
            menu(
              tr('Chart Parts'),
              'DataBarVerticalAdd',
              [...ways.map(([by]) => `animation.chart.${by}`), '', 'animation.chart.axes'],
              true,
            ),
          ],
        },
      ],
    },
  },
);
