// A chart's data grow with what is typed beside them: another row is another category, another column another series.
import type { ReadCells } from '#charts/read/source-cells.ts';
import { areasOf, areaText, type SheetArea } from './area.ts';
import type { DataRange } from './data-range.ts';
import type { SeriesSource } from './series-source.ts';

/** As far as anybody looks for more. */
const mostLines = 10_000;

/**
 * The range with the lines that were filled behind it, and without those at its end that were emptied. What stood there
 * `before` already was left out of the chart, or taken in, on purpose.
 */
export function grownRange(
  range: DataRange,
  cells: ReadCells,
  before: ReadCells = () => undefined,
): DataRange {
  let { bottom, right } = range;
  const { top, left } = range;
  const isFilled = (read: ReadCells, area: Partial<DataRange>) =>
    read(areaText({ ...range, bottom, right, ...area }))?.some(({ text }) => text !== '') ?? false;
  const row = (at: number, read = cells) => isFilled(read, { top: at, bottom: at });
  const column = (at: number, read = cells) => isFilled(read, { left: at, right: at });
  const isKnown = before(areaText(range)) !== undefined;
  const wasEmptied = (line: typeof row, at: number) => !line(at) && (!isKnown || line(at, before));
  // Something must stay to be drawn.
  while (bottom > top + 1 && wasEmptied(row, bottom)) bottom--;
  while (right > left + 1 && wasEmptied(column, right)) right--;
  const isNew = (line: typeof row, at: number) => line(at) && !line(at, before);
  while (bottom - top < mostLines && isNew(row, bottom + 1)) bottom++;
  while (right - left < mostLines && isNew(column, right + 1)) right++;
  return { ...range, bottom, right };
}

const pointKeys = ['categories', 'values', 'sizes'] as const;

const areaOf = (text: string | undefined): SheetArea | undefined => {
  const areas = text?.startsWith('=') ? areasOf(text.slice(1)) : undefined;
  return areas?.length === 1 ? areas[0] : undefined;
};

/** Series that fill no rectangle get more points where all of them end at the same line, and nothing else. */
export function longerSources(
  sources: readonly SeriesSource[],
  cells: ReadCells,
  before: ReadCells = () => undefined,
): readonly SeriesSource[] {
  const areas = sources.flatMap(source => pointKeys.flatMap(key => areaOf(source[key]) ?? []));
  const [first] = areas;
  const sides = [
    ['top', 'bottom'],
    ['left', 'right'],
  ] as const;
  const [start, end] =
    sides.find(([from, to]) =>
      areas.every(area => area[to] > area[from] && area[from] === first![from] && area[to] === first![to]),
    ) ?? [];
  if (!first || !end) return sources;
  const isFilled = (line: number, read = cells) =>
    areas.some(area =>
      read(areaText({ ...area, [start]: line, [end]: line }))?.some(({ text }) => text !== ''),
    );
  let last = first[end];
  while (last - first[start] < mostLines && isFilled(last + 1) && !isFilled(last + 1, before)) last++;
  if (last === first[end]) return sources;
  const longer = (source: SeriesSource) =>
    pointKeys.flatMap(key => {
      const area = areaOf(source[key]);
      return area ? [[key, `=${areaText({ ...area, [end]: last })}`]] : [];
    });
  return sources.map(source => ({ ...source, ...Object.fromEntries(longer(source)) }));
}
