// Cells of a chart that lie apart, such as a column of names and numbers further to the right. They are read as if the lines
// between them weren't there.
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { areasOf, areaText, type SheetArea, unionText } from './area.ts';
import {
  type DataRange,
  type RangeUse,
  rangeOfSources,
  rangeToPlot,
  sourcesOfRange,
  switched,
} from './data-range.ts';
import type { SeriesSource } from './series-source.ts';
import { typedText, typedValues } from './typed-values.ts';

type Spans = readonly (readonly [from: number, to: number])[];

/** The lines that count; places within it are numbers of these, from 1 on. */
interface Grid {
  readonly sheet: string;
  readonly rows: Spans;
  readonly columns: Spans;
}

function joined(areas: readonly SheetArea[], start: 'top' | 'left', end: 'bottom' | 'right'): Spans {
  const spans: [number, number][] = [];
  for (const area of areas.toSorted((one, other) => one[start] - other[start])) {
    const last = spans.at(-1);
    if (last && area[start] <= last[1] + 1) last[1] = Math.max(last[1], area[end]);
    else spans.push([area[start], area[end]]);
  }
  return spans;
}

/** Nothing for areas of several sheets, or for those that leave out rows as well as columns. */
function gridOf(areas: readonly SheetArea[]): Grid | undefined {
  const [first] = areas;
  const isOneSheet = areas.every(({ sheet }) => sheet.toLowerCase() === first?.sheet.toLowerCase());
  const rows = joined(areas, 'top', 'bottom');
  const columns = joined(areas, 'left', 'right');
  return first && isOneSheet && (rows.length === 1 || columns.length === 1)
    ? { sheet: first.sheet, rows, columns }
    : undefined;
}

const lengthOf = (spans: Spans) => spans.reduce((sum, [from, to]) => sum + to - from + 1, 0);

function placeIn(spans: Spans, line: number): number {
  let before = 0;
  for (const [from, to] of spans) {
    if (line <= to) return before + line - from + 1;
    before += to - from + 1;
  }
  return before;
}

function linesAt(spans: Spans, first: number, last: number): Spans {
  let before = 0;
  return spans.flatMap(([from, to]) => {
    const start = from + Math.max(first - before - 1, 0);
    const end = Math.min(from + last - before - 1, to);
    before += to - from + 1;
    return start <= end ? [[start, end] as const] : [];
  });
}

const wholeOf = ({ sheet, rows, columns }: Grid): SheetArea => ({
  sheet,
  top: 1,
  left: 1,
  bottom: lengthOf(rows),
  right: lengthOf(columns),
});

/** Where an area of the grid lies on the sheet. */
const outside = ({ sheet, rows, columns }: Grid, area: SheetArea): readonly SheetArea[] =>
  linesAt(rows, area.top, area.bottom).flatMap(([top, bottom]) =>
    linesAt(columns, area.left, area.right).map(([left, right]) => ({ sheet, top, left, bottom, right })),
  );

const sizeOf = ({ top, left, bottom, right }: SheetArea) => (bottom - top + 1) * (right - left + 1);

/** Nothing for areas that make no rectangle of the grid. */
function inside({ sheet, rows, columns }: Grid, areas: readonly SheetArea[]): SheetArea | undefined {
  const placed = areas.map(area => ({
    sheet,
    top: placeIn(rows, area.top),
    left: placeIn(columns, area.left),
    bottom: placeIn(rows, area.bottom),
    right: placeIn(columns, area.right),
  }));
  const whole = {
    sheet,
    top: Math.min(...placed.map(({ top }) => top)),
    left: Math.min(...placed.map(({ left }) => left)),
    bottom: Math.max(...placed.map(({ bottom }) => bottom)),
    right: Math.max(...placed.map(({ right }) => right)),
  };
  return sizeOf(whole) === placed.reduce((sum, area) => sum + sizeOf(area), 0) ? whole : undefined;
}

const sourceKeys = ['name', 'categories', 'values', 'sizes'] as const;

/** The series with other references; texts that name no cells stay. */
const withAreas = (
  source: SeriesSource,
  next: (areas: readonly SheetArea[]) => string | undefined,
): SeriesSource => ({
  ...source,
  ...Object.fromEntries(
    sourceKeys.flatMap(key => {
      const areas = source[key]?.startsWith('=') ? areasOf(source[key].slice(1)) : undefined;
      const text = areas && next(areas);
      return text === undefined ? [] : [[key, `=${text}`]];
    }),
  ),
});

const ontoSheet = (grid: Grid, sources: readonly SeriesSource[]) =>
  sources.map(source => withAreas(source, ([area]) => unionText(outside(grid, area!))));

/** The cells of the sheet by their places in the grid. */
const cellsIn =
  (grid: Grid, cells: ReadCells): ReadCells =>
  reference =>
    cells(unionText(outside(grid, areasOf(reference)![0]!)))?.map(
      (cell): SourceCell => ({
        value: cell.value,
        format: cell.format,
        get text() {
          return cell.text;
        },
        row: placeIn(grid.rows, cell.row ?? 1),
        column: placeIn(grid.columns, cell.column ?? 1),
      }),
    );

/** Whether the areas are all that lies in their rows and columns. */
const isWhole = (areas: readonly SheetArea[]) =>
  areas.every(({ top, bottom }) => top === areas[0]!.top && bottom === areas[0]!.bottom) ||
  areas.every(({ left, right }) => left === areas[0]!.left && right === areas[0]!.right);

/** The series of cells that a person selected, as `rangeToPlot` takes them. Areas that don't fit together have their own. */
export function sourcesOfAreas(
  areas: readonly SheetArea[],
  cells: ReadCells,
  use: RangeUse = {},
): readonly SeriesSource[] {
  const grid = areas.length > 1 && isWhole(areas) ? gridOf(areas) : undefined;
  if (!grid) return areas.flatMap(area => sourcesOfRange(rangeToPlot(area, cells, use), use));
  return ontoSheet(grid, sourcesOfRange(rangeToPlot(wholeOf(grid), cellsIn(grid, cells), use), use));
}

const areaIn = (text: string | undefined) =>
  text?.startsWith('=') ? areasOf(text.slice(1))?.[0] : undefined;

const inOrder = (sources: readonly SeriesSource[]) =>
  sources.toSorted((one, other) => {
    const [first, second] = [areaIn(one.values), areaIn(other.values)];
    return first && second ? first.left - second.left || first.top - second.top : 0;
  });

/**
 * The series as the cells have them: one beside the other, and each named as the others are. What was typed isn't in the
 * cells, and doesn't count.
 */
function evened(sources: readonly SeriesSource[]): readonly SeriesSource[] {
  const categories = sources.find(source => areaIn(source.categories))?.categories;
  const named = sources.find(({ name, values }) => areaIn(name) && areaIn(values));
  const [name, first] = [areaIn(named?.name), areaIn(named?.values)];
  const isAbove = name && name.left === first?.left && name.bottom < first.top;
  const nameOf = ({ values }: SeriesSource) => {
    const area = areaIn(values);
    if (!name || !area) return undefined;
    const { top, bottom, left, right } = name;
    return `=${areaText(isAbove ? { ...area, top, bottom } : { ...area, left, right })}`;
  };
  return inOrder(sources).map(({ name: own, categories: ownCategories, ...source }) => {
    const text = areaIn(own) ? own : nameOf(source);
    const places = areaIn(ownCategories) ? ownCategories : categories;
    return {
      ...source,
      ...(text !== undefined && { name: text }),
      ...(places !== undefined && { categories: places }),
    };
  });
}

interface PartedRange {
  readonly range: DataRange;
  readonly grid: Grid;
}

function partedRange(sources: readonly SeriesSource[], use: RangeUse): PartedRange | undefined {
  const areas = sources.flatMap(source =>
    sourceKeys.flatMap(key => (source[key]?.startsWith('=') ? (areasOf(source[key].slice(1)) ?? []) : [])),
  );
  const grid = gridOf(areas);
  if (!grid) return undefined;
  const placed = sources.map(source =>
    withAreas(source, found => {
      const area = inside(grid, found);
      return area && areaText(area);
    }),
  );
  const range = rangeOfSources(evened(placed), use);
  return range && { range, grid };
}

/** Names all cells of a chart; empty where its series were typed, or don't fit together. */
export function rangeText(sources: readonly SeriesSource[], use: RangeUse = {}): string {
  const parted = partedRange(sources, use);
  return parted ? `=${outside(parted.grid, parted.range).map(areaText).join()}` : '';
}

/** The same cells, where each series becomes a category; nothing where that can't be. */
export function switchedSources(
  sources: readonly SeriesSource[],
  use: RangeUse = {},
): readonly SeriesSource[] | undefined {
  const parted = partedRange(sources, use);
  if (!parted) return undefined;
  const { range, grid } = parted;
  const series = inOrder(sources);
  const names = series.map(({ name = '' }) => name);
  const [{ categories = '' } = {}] = series;
  const typed = range.categories === 0 && !categories.startsWith('=') ? typedValues(categories) : [];
  return ontoSheet(grid, sourcesOfRange(switched(range), use)).map((source, at) => ({
    ...source,
    // Typed names change sides as those in cells do.
    ...(typed[at] && { name: typed[at].text }),
    ...(range.names === 0 && names.some(Boolean) && { categories: typedText(names, true) }),
  }));
}
