// The younger kinds of charts, which have parts of another form. Their series share no groups: each says how it is drawn.
import { tr } from '#types/tr.ts';

export interface NewerForm {
  readonly label: string;
  readonly family: string;
  /** How the part calls what its series show. */
  readonly layout: string;
  /** What stands beside the numbers: nothing, a name for each, or branches over leaves. */
  readonly names: 'none' | 'one' | 'levels';
}

const hierarchy = tr('Hierarchy');
const statistical = tr('Statistical');

const forms = {
  waterfall: { label: tr('Waterfall'), family: tr('Waterfall'), layout: 'waterfall', names: 'one' },
  funnel: { label: tr('Funnel'), family: tr('Funnel'), layout: 'funnel', names: 'one' },
  histogram: { label: tr('Histogram'), family: statistical, layout: 'clusteredColumn', names: 'none' },
  pareto: { label: tr('Pareto'), family: statistical, layout: 'clusteredColumn', names: 'one' },
  boxWhisker: { label: tr('Box and Whisker'), family: statistical, layout: 'boxWhisker', names: 'one' },
  treemap: { label: tr('Treemap'), family: hierarchy, layout: 'treemap', names: 'levels' },
  sunburst: { label: tr('Sunburst'), family: hierarchy, layout: 'sunburst', names: 'levels' },
} as const satisfies Record<string, NewerForm>;

export type NewerFormName = keyof typeof forms;

export const newerForms: Readonly<Record<NewerFormName, NewerForm>> = forms;

export const newerFormNames = Object.keys(forms) as readonly NewerFormName[];
