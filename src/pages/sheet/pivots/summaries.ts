// The ways to sum up values, with their names, as PivotTables, subtotals and Consolidate offer them.
import { tr } from '#types/tr.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';

export const summaries: readonly (readonly [SummaryKind, string])[] = [
  ['sum', tr('Sum')],
  ['count', tr('Count')],
  ['average', tr('Average')],
  ['max', tr('Max')],
  ['min', tr('Min')],
  ['product', tr('Product')],
  ['countNums', tr('Count Numbers')],
  ['stdDev', tr('StdDev')],
  ['stdDevp', tr('StdDevp')],
  ['var', tr('Var')],
  ['varp', tr('Varp')],
];
