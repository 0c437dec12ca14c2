// Stock charts: lines from the highest to the lowest price, and the close, or bars from the open to it.
import { insertInOrder, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ChartFormName } from './forms.ts';

/** No program opens stock charts with other numbers of series. */
export class StockSeriesError extends UserFacingError {
  override name = 'StockSeriesError';

  constructor(hasVolume = false) {
    super(
      hasVolume
        ? tr('A stock chart with volumes needs four or five series: these first, then the prices.')
        : tr('A stock chart needs three or four series.'),
    );
  }
}

export const isStockCount = (count: number): boolean => count === 3 || count === 4;

/** Whether that many series make a chart of the kind. */
export const takesCount = (form: ChartFormName, count: number): boolean =>
  form === 'stock' ? isStockCount(count) : form !== 'volumeStock' || isStockCount(count - 1);

const marker = (symbol: string) =>
  create('c:marker', {}, [
    create('c:symbol', { val: symbol }),
    ...(symbol === 'none' ? [] : [create('c:size', { val: 7 })]),
  ]);

/** What stands between the series of a group that became one of stocks. */
export function finishStock(group: LosslessNode): void {
  const series = elements(group, 'ser');
  if (!isStockCount(series.length)) throw new StockSeriesError();
  const hasOpen = series.length === 4;
  for (const each of series) setChild(each, marker(!hasOpen && each === series.at(-1) ? 'dash' : 'none'));
  insertInOrder(group, create('c:hiLowLines'));
  if (!hasOpen) return;
  const gap = create('c:gapWidth', { val: 100 });
  insertInOrder(group, create('c:upDownBars', {}, [gap, create('c:upBars'), create('c:downBars')]));
}
