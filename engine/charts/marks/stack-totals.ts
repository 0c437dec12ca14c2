// The sums of piled bars, above them; what lies below zero has a sum of its own.
import { stacks } from '#charts/layout/data-ranges.ts';
import { categoryAt, valueAt } from '#charts/layout/place-axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { lineStep } from '#charts/paint/brush.ts';
import type { GroupFrame, PaintTools } from './group-painter.ts';

/**
 * Writes the sum of each pile beyond its outer end, and needs `chart.stackTotals` to be set. The
 * far ends of all series at one category give the highest and lowest reach: ends of 5, 8 and -2
 * lead to an 8 and a -2. Everything is worked out first, and only the writing is handed to
 * `later`.
 */
export function paintStackTotals(
  group: ChartGroup,
  { across, values }: GroupFrame,
  { brush, chart, format, later }: PaintTools,
): void {
  const piles = stacks(group);
  const [first] = group.series;
  const { font, format: code = first?.valueFormat } = chart.stackTotals!;
  const away = (font.size * lineStep) / 2 + 2;
  const write = (index: number, sum: number) => {
    const text = format(sum, code);
    const [along, end] = [categoryAt(across, index), valueAt(values, sum)];
    const isUp = sum > 0 !== values.axis.reversed;
    const x = end + (isUp ? 1 : -1) * (brush.widthOf(text, font) / 2 + 3);
    brush.text(text, font, values.upright ? { x: along, y: end + (isUp ? -away : away) } : { x, y: along });
  };
  later(() =>
    brush.within('stackTotals', () => {
      for (let index = 0; index < (piles[0]?.length ?? 0); index++) {
        const ends = piles.flatMap(spans => spans[index]?.[1] ?? []);
        const [low, high] = [Math.min(0, ...ends), Math.max(0, ...ends)];
        // A pile whose ends are all 0 still gets its 0, while a category without any ends gets
        // nothing.
        if (high > 0 || (ends.length > 0 && low === 0)) write(index, high);
        if (low < 0) write(index, low);
      }
    }),
  );
}
