// The chart of a slide or page around a workbook that holds its cells. It lies outside of the file, so its references are
// kept with the workbook while that is edited, and follow cells as all formulas do.
import type { SeriesSource } from '#charts/data/series-source.ts';
import { hiddenNumber } from '#charts/edit/series/own-points.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { absoluteText } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';

export interface OuterSeries {
  readonly sources: readonly SeriesSource[];
  /** Series that the chart keeps out of sight; `others` has their cells, too. */
  readonly hidden?: readonly SeriesSource[] | undefined;
  /** For each series, hidden ones behind the others, the points that look or are labelled in their own way. */
  readonly ownPoints?: readonly (readonly number[])[] | undefined;
  /** Whether hidden cells are drawn, too. */
  readonly showsHidden?: boolean | undefined;
  /** What else the chart names. */
  readonly others?: readonly string[] | undefined;
}

const keys = ['values', 'name', 'categories', 'sizes'] as const;

/** Has these references go with their cells from now on. */
export function followSeries(editor: WorkbookEditor, series: OuterSeries): void {
  editor.followFormulas(formulasOf(editor.book, series));
}

/** References of series first, then the cells of single points, and all others at the end. */
function formulasOf(
  book: Workbook,
  { sources, hidden = [], ownPoints = [], showsHidden, others = [] }: OuterSeries,
): readonly string[] {
  const references = sources.flatMap(source =>
    keys.flatMap(key => (source[key]?.startsWith('=') ? [source[key].slice(1)] : [])),
  );
  const points = [...sources, ...hidden].flatMap(({ values }, at) => {
    const own = ownPoints[at] ?? [];
    const sheet = own.length > 0 && referencedRange(book, book.sheets[0], values.slice(1))?.sheet;
    const cells = sheet ? numberedCells(book, values, showsHidden) : new Map<number, string>();
    return own.map(number =>
      cells.has(number) && sheet ? `${sheetPrefixText(sheet.name)}!${cells.get(number)}` : gone,
    );
  });
  return [...references, ...points, ...others];
}

const gone = '#REF!';

/** The cells behind a series by the numbers of its points; hidden ones have numbers of their own. */
function numberedCells(book: Workbook, values: string, showsHidden = false): ReadonlyMap<number, string> {
  const read = (leavesOutHidden: boolean) =>
    (chartCells(book, { home: book.sheets[0], leavesOutHidden })(values.slice(1)) ?? []).map(
      ({ row = 1, column = 1 }) => absoluteText({ top: row, bottom: row, left: column, right: column }),
    );
  const shown = read(!showsHidden);
  const isShown = new Set(shown);
  const all = showsHidden ? shown : read(false);
  return new Map([
    ...shown.entries(),
    ...all.flatMap((cell, place) => (isShown.has(cell) ? [] : [[hiddenNumber(place), cell] as const])),
  ]);
}

/** Where the other cells were, and where they are now. */
export function followedOthers(
  { followed = [] }: Workbook,
  { others = [] }: OuterSeries,
): readonly (readonly [was: string, is: string])[] {
  const first = followed.length - others.length;
  return others.map((was, at) => [was, followed[first + at] ?? was]);
}

/**
 * Where the cells of the series are now, for the chart to take over; nothing where all are where they were. A series whose
 * cells are gone is left out.
 */
export function followedSeries(book: Workbook, series: OuterSeries): readonly SeriesSource[] | undefined {
  const { sources, ownPoints = [], showsHidden } = series;
  const { followed } = book;
  if (!followed) return undefined;
  const before = formulasOf(book, { sources });
  const references = followed.slice(0, before.length);
  const points = followed.slice(before.length);
  let isMoved = references.some((formula, at) => formula !== before[at]);
  let [reference, point] = [0, 0];
  const now = sources.flatMap((source, from): readonly SeriesSource[] => {
    const read = keys.flatMap(key => {
      if (!source[key]?.startsWith('='))
        return source[key] === undefined ? [] : [[key, source[key]] as const];
      const formula = references[reference++] ?? gone;
      return formula.includes(gone) ? [] : [[key, `=${formula}`] as const];
    });
    const { values, ...others } = Object.fromEntries(read);
    const own = (ownPoints[from] ?? []).map(number => [number, points[point++]] as const);
    if (values === undefined) return [];
    const moved = numbersNow(book, { values, own, showsHidden });
    isMoved ||= haveMoved(own, moved);
    return [{ from, values, ...others, ...(own.length > 0 && { points: moved }) }];
  });
  return isMoved ? now : undefined;
}

/**
 * Hidden series with their cells of now, in the order of `series.hidden`. Those whose single points have other numbers now
 * tell these, for the chart to take over.
 */
export function followedHidden(book: Workbook, series: OuterSeries): readonly SeriesSource[] {
  const { sources, hidden = [], ownPoints = [] } = series;
  const places = new Map(followedOthers(book, series));
  const shown = ownPoints.slice(0, sources.length);
  let point = formulasOf(book, { sources }).length + shown.flat().length;
  return hidden.map((source, at) => {
    const from = sources.length + at;
    const values = `=${places.get(source.values.slice(1)) ?? source.values.slice(1)}`;
    const own = (ownPoints[from] ?? []).map(number => [number, book.followed?.[point++]] as const);
    const moved = numbersNow(book, { values, own, showsHidden: series.showsHidden });
    return { ...source, from, values, ...(haveMoved(own, moved) && { points: moved }) };
  });
}

type OwnCells = readonly (readonly [number: number, formula: string | undefined])[];
type Moves = readonly (readonly [was: number, is: number])[];

interface PointsOfSeries {
  readonly values: string;
  readonly own: OwnCells;
  readonly showsHidden: boolean | undefined;
}

function numbersNow(book: Workbook, { values, own, showsHidden }: PointsOfSeries): Moves {
  const cells = own.length > 0 ? numberedCells(book, values, showsHidden) : [];
  const numbers = new Map(Array.from(cells, ([number, cell]) => [cell, number]));
  return own.flatMap(([was, formula = gone]) => {
    const is = numbers.get(formula.slice(formula.lastIndexOf('!') + 1));
    return is === undefined ? [] : [[was, is] as const];
  });
}

const haveMoved = (own: OwnCells, moves: Moves): boolean =>
  moves.length < own.length || moves.some(([was, is]) => was !== is);
