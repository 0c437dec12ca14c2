// The functions that a total row offers in each of its cells.
import { tr } from '#types/tr.ts';
import type { TotalFunction } from '#xlsx/edit/tables/total-functions.ts';

export const totalChoices: readonly (readonly [TotalFunction | 'none', string])[] = [
  ['none', tr('None')],
  ['average', tr('Average')],
  ['count', tr('Count')],
  ['countNums', tr('Count Numbers')],
  ['max', tr('Max')],
  ['min', tr('Min')],
  ['sum', tr('Sum')],
  ['stdDev', tr('StdDev')],
  ['var', tr('Var')],
];
