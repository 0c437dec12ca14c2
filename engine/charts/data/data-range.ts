// A chart's data as one rectangle: names of series along one side, those of categories along the other.
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { areasOf, areaText, type SheetArea } from './area.ts';
import type { SeriesSource } from './series-source.ts';

export interface DataRange extends SheetArea {
  /** Whether each column is a series, or each row. */
  readonly by: 'columns' | 'rows';
  /** So many rows (or columns) hold the names of the series. */
  readonly names: number;
  /** So many columns (or rows) hold the names of the categories. */
  readonly categories: number;
}

export interface RangeUse {
  /** Scatter charts take the first numbers as places across, bubble charts every third as a size. */
  readonly points?: 'scatter' | 'bubble' | undefined;
}

/** How most people mean a range that they select and make a chart of. */
export function rangeToPlot(area: SheetArea, cells: ReadCells, { points }: RangeUse = {}): DataRange {
  const [height, width] = [area.bottom - area.top + 1, area.right - area.left + 1];
  const at = cellLookup(area, cells);
  const by = width > height ? 'rows' : 'columns';
  const isCornerEmpty = !at(0, 0)?.text;
  const line = (length: number, cell: (place: number) => SourceCell | undefined) =>
    Array.from({ length }, (_, place) => cell(place)).slice(length > 1 ? 1 : 0);
  const isLabels = (line: readonly (SourceCell | undefined)[]) => {
    const filled = line.filter(cell => cell?.text);
    return filled.length > 0 && filled.every(cell => typeof cell!.value !== 'number' || isDate(cell!));
  };
  const isNames = (line: readonly (SourceCell | undefined)[]) => isLabels(line) || isYears(line);
  const isCorner = isCornerEmpty && width > 1 && height > 1;
  const top = height > 1 && (isCorner || isNames(line(width, column => at(0, column))));
  const left = width > 1 && (isCorner || isNames(line(height, row => at(row, 0))));
  const [hasNames, hasCategories] = by === 'columns' ? [top, left] : [left, top];
  const across = by === 'columns' ? width : height;
  const isPlaced = points !== undefined && across > 1;
  let categories = hasCategories || isPlaced ? 1 : 0;
  const isNamed = (place: number) =>
    isLabels(
      by === 'columns' ? line(height, row => at(row, place)) : line(width, column => at(place, column)),
    );
  // Further names tell the branches that others belong to.
  while (!isPlaced && categories > 0 && categories < across - 1 && isNamed(categories)) categories++;
  return { ...area, by, names: hasNames ? 1 : 0, categories };
}

/** Years in a row name the numbers beside them. */
const isYears = (cells: readonly (SourceCell | undefined)[]): boolean =>
  cells.length > 1 &&
  cells.every((cell, at) => {
    const year = Number(cell?.value);
    const before = Number(cells[at - 1]?.value ?? year - 1);
    return Number.isInteger(year) && year >= 1900 && year <= 2100 && Math.abs(year - before) === 1;
  });

const isDate = ({ format }: SourceCell) => /[dmy]/i.test(format.replace(/"[^"]*"|\[[^\]]*\]|\\./g, ''));

function cellLookup(area: SheetArea, cells: ReadCells) {
  const found = new Map(cells(areaText(area))?.map(cell => [`${cell.row} ${cell.column}`, cell]));
  return (row: number, column: number): SourceCell | undefined =>
    found.get(`${area.top + row} ${area.left + column}`);
}

/** The series of a range; `points` as for `rangeToPlot`. */
export function sourcesOfRange(range: DataRange, { points }: RangeUse = {}): readonly SeriesSource[] {
  const { sheet, top, left, bottom, right, by, names, categories } = range;
  const isUpright = by === 'columns';
  const [start, end] = isUpright ? [left, right] : [top, bottom];
  const [head, tail] = isUpright ? [top, bottom] : [left, right];
  const firstValue = head + names;
  const lines = (from: number, to: number, first: number, last: number) =>
    `=${areaText(
      isUpright
        ? { sheet, left: from, right: to, top: first, bottom: last }
        : { sheet, top: from, bottom: to, left: first, right: last },
    )}`;
  const named = categories > 0 && { categories: lines(start, start + categories - 1, firstValue, tail) };
  const step = points === 'bubble' && end - start - categories >= 1 ? 2 : 1;
  const sources: SeriesSource[] = [];
  for (let line = start + categories; line <= end; line += step) {
    sources.push({
      values: lines(line, line, firstValue, tail),
      ...(names > 0 && { name: lines(line, line, head, firstValue - 1) }),
      ...named,
      ...(step === 2 && line < end && { sizes: lines(line + 1, line + 1, firstValue, tail) }),
    });
  }
  return sources;
}

const sourceKeys = ['name', 'categories', 'values', 'sizes'] as const;

/** The rectangle that the series fill; nothing where they lie apart, on several sheets or were typed. */
export function rangeOfSources(sources: readonly SeriesSource[], use: RangeUse = {}): DataRange | undefined {
  const areas = (key: (typeof sourceKeys)[number]) =>
    sources.map(source => {
      const text = source[key];
      const found = text?.startsWith('=') ? areasOf(text.slice(1)) : undefined;
      return found?.length === 1 ? found[0] : undefined;
    });
  const [names, categories, values] = [areas('name'), areas('categories'), areas('values')];
  const [values0] = values;
  if (!values0 || values.some(area => !area)) return undefined;
  const all = [...names, ...categories, ...values, ...areas('sizes')].filter(area => area !== undefined);
  if (all.some(({ sheet }) => sheet !== values0.sheet)) return undefined;
  const whole: SheetArea = {
    sheet: values0.sheet,
    top: Math.min(...all.map(({ top }) => top)),
    left: Math.min(...all.map(({ left }) => left)),
    bottom: Math.max(...all.map(({ bottom }) => bottom)),
    right: Math.max(...all.map(({ right }) => right)),
  };
  const isUpright =
    values0.bottom > values0.top ||
    (values0.left === values0.right && (names[0] ? names[0].top < values0.top : values.length > 1));
  const across = (area: SheetArea | undefined) => (area ? area.right - area.left + 1 : 0);
  const down = (area: SheetArea | undefined) => (area ? area.bottom - area.top + 1 : 0);
  const range: DataRange = {
    ...whole,
    by: isUpright ? 'columns' : 'rows',
    names: isUpright ? down(names[0]) : across(names[0]),
    categories: isUpright ? across(categories[0]) : down(categories[0]),
  };
  // Only a rectangle that means these very series may be shown as one.
  const same = (one: SeriesSource, other: SeriesSource | undefined) =>
    sourceKeys.every(key => plain(one[key]) === plain(other?.[key]));
  const meant = sourcesOfRange(range, use);
  return meant.length === sources.length && sources.every((source, at) => same(source, meant[at]))
    ? range
    : undefined;
}

/** References are written with and without quotes. */
function plain(text: string | undefined): string {
  const areas = text?.startsWith('=') ? areasOf(text.slice(1)) : undefined;
  return areas ? areas.map(areaText).join() : (text ?? '');
}

/** The same cells with rows and columns exchanged; names and categories change their places. */
export const switched = (range: DataRange): DataRange => ({
  ...range,
  by: range.by === 'columns' ? 'rows' : 'columns',
  names: range.categories,
  categories: range.names,
});
