// A chart's data grow with what is typed beside them: another row is another category, another column another series.
import type { ReadCells } from '#charts/read/chart-data.ts';
import { areaText } from './area.ts';
import type { DataRange } from './data-range.ts';

/** As far as anybody looks for more. */
const mostLines = 10_000;

/** The range with the filled lines that follow it, and without those at its end that were emptied. */
export function grownRange(range: DataRange, cells: ReadCells): DataRange {
  let { bottom, right } = range;
  const { top, left } = range;
  const isFilled = (area: Partial<DataRange>) =>
    cells(areaText({ ...range, bottom, right, ...area }))?.some(({ text }) => text !== '') ?? false;
  const row = (at: number) => isFilled({ top: at, bottom: at });
  const column = (at: number) => isFilled({ left: at, right: at });
  // Something must stay to be drawn.
  while (bottom > top + 1 && !row(bottom)) bottom--;
  while (right > left + 1 && !column(right)) right--;
  while (bottom - top < mostLines && row(bottom + 1)) bottom++;
  while (right - left < mostLines && column(right + 1)) right++;
  return { ...range, bottom, right };
}
