// What the bars of a waterfall look like, by what they tell.
import type { MarkLook } from '#charts/model/looks.ts';
import { tr } from '#types/tr.ts';
import type { SeriesLooks } from './series-look.ts';

export const fallKinds = ['Increase', 'Decrease', 'Total'] as const;

export const fallNames: Readonly<Record<(typeof fallKinds)[number], string>> = {
  Increase: tr('Increase ¦of a number'),
  Decrease: tr('Decrease ¦of a number'),
  Total: tr('Total ¦of numbers'),
};

export const fallLook = (looks: SeriesLooks, kind: (typeof fallKinds)[number]): MarkLook =>
  looks.lookAt(fallKinds.indexOf(kind), fallKinds.length);
