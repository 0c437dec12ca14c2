// The younger kinds of charts, which have parts of another form. Their series share no groups: each says how it is drawn.
import { tr } from '#types/tr.ts';

export interface NewerForm {
  readonly label: string;
  readonly family: string;
  /** How the part calls what its series show. */
  readonly layout: string;
}

const hierarchy = tr('Hierarchy');
const statistical = tr('Statistical');

const forms = {
  waterfall: { label: tr('Waterfall'), family: tr('Waterfall'), layout: 'waterfall' },
  funnel: { label: tr('Funnel'), family: tr('Funnel'), layout: 'funnel' },
  histogram: { label: tr('Histogram'), family: statistical, layout: 'clusteredColumn' },
  pareto: { label: tr('Pareto'), family: statistical, layout: 'clusteredColumn' },
  boxWhisker: { label: tr('Box and Whisker'), family: statistical, layout: 'boxWhisker' },
  treemap: { label: tr('Treemap'), family: hierarchy, layout: 'treemap' },
  sunburst: { label: tr('Sunburst'), family: hierarchy, layout: 'sunburst' },
  regionMap: { label: tr('Filled Map'), family: tr('Map'), layout: 'regionMap' },
} satisfies Record<string, NewerForm>;

export type NewerFormName = keyof typeof forms;

export const newerForms: Readonly<Record<NewerFormName, NewerForm>> = forms;

export const newerFormNames = Object.keys(forms) as readonly NewerFormName[];

/** What series of these layouts are together; nothing for kinds that can't be made here. */
export function newerFormOfLayouts(layouts: readonly string[]): NewerFormName | undefined {
  if (layouts.includes('paretoLine')) return 'pareto';
  return newerFormNames.find(name => newerForms[name].layout === layouts[0]);
}
