// Makes a whole chart another kind, also one whose series are of two kinds, such as bars with a line over them.

import { seriesOf } from '#charts/data/series-sources.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { changeForm } from './change-form.ts';
import { type ClassicFormName, classicForms } from './kinds.ts';
import { moveToAxes } from './second-axis.ts';
import { isStockCount, StockSeriesError } from './stock.ts';

export function takeForm(root: LosslessNode, name: ClassicFormName): void {
  // One row has no slopes, and no program draws it.
  if (classicForms[name].element.startsWith('surface') && seriesOf(root).length === 1)
    throw new ChartEditError(tr('A surface needs at least two series.'));
  changeForm(root, name);
  const { others } = classicForms[name];
  const all = seriesOf(root);
  if (others?.form === 'stock' && !isStockCount(all.length - 1)) throw new StockSeriesError(true);
  const first = others?.from ?? Math.ceil(all.length / 2);
  if (!others || first >= all.length) return;
  const positions = all.map(({ series }, at) => Number(valueIn(series, 'idx') ?? at));
  // They become what they are on the axes where they stay.
  if (others.isOnSecondAxis) for (const position of positions.slice(first)) moveToAxes(root, position, true);
  changeForm(
    root,
    others.form,
    all.slice(first).map((_, at) => first + at),
  );
}
