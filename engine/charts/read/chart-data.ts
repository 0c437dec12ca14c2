// The numbers and texts behind the series of a chart: from the cells when the host knows them, else as the chart part
// keeps them.

import type { Values } from '#charts/model/series.ts';
import { attrIfAny, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { stated } from './looks.ts';
import { type ShownPoints, shownPoints } from './shown-points.ts';
import type { ReadCells, SourceCell } from './source-cells.ts';

/** More points than that are no chart. */
export const mostPoints = 100_000;

/**
 * Each entry of `values` stands for the point at its place, undefined for a hole. `pointFormats`
 * and `missing` count by the same places, so dropping an entry would shift both.
 */
export interface Numbers {
  readonly values: Values;
  readonly format?: string;
  /** Of points whose format isn't that of all. */
  readonly pointFormats?: Readonly<Record<number, string>>;
  /** The places of #N/A. */
  readonly missing?: readonly number[];
  readonly shown?: ShownPoints | undefined;
}

const caches = ['numRef', 'strRef', 'multiLvlStrRef', 'numLit', 'strLit'];

const sourceOf = (node: XmlNode | undefined) => node?.children.find(({ name }) => caches.includes(name));

/**
 * Undefined means that the cells aren't known: no reference, no reader, or a reader that finds
 * nothing. Callers then turn to the cache, while an empty list counts as known cells and wins over
 * it.
 */
function cellsOf(source: XmlNode | undefined, read: ReadCells | undefined) {
  const reference = textContent(child(source, 'f'));
  return reference ? read?.(reference)?.slice(0, mostPoints) : undefined;
}

export function readNumbers(node: XmlNode | undefined, read?: ReadCells): Numbers | undefined {
  const source = sourceOf(node);
  if (!source) return undefined;
  const cells = cellsOf(source, read);
  // Literals hold their points directly, so the source itself serves as the cache.
  const cache = child(source, 'numCache') ?? source;
  const numbers = numbersOfCells(cells);
  // Cells win, but the cache's point count still goes along with them to `shownPoints`.
  return numbers ? { ...numbers, shown: shownPoints(cells, countOf(cache)) } : numbersOfCache(cache);
}

/** Nothing where none is. */
function placesOf<Item>(items: readonly Item[], isMeant: (item: Item) => boolean | undefined) {
  const places = items.flatMap((item, at) => (isMeant(item) ? [at] : []));
  return places.length > 0 ? places : undefined;
}

/**
 * Formats '0.00', '0%', none and '0.00' over the usual '0.00' leave { 1: '0%' }: a point without a
 * format isn't listed either.
 */
const formatsOver = (formats: readonly (string | undefined)[], usual: string | undefined) => {
  const others = formats.flatMap((format, index) =>
    format && format !== usual ? [[index, format] as const] : [],
  );
  return others.length > 0 ? Object.fromEntries(others) : undefined;
};

function numbersOfCells(cells: readonly SourceCell[] | undefined): Numbers | undefined {
  if (!cells) return undefined;
  // The first cell's format stands for all. If it has none, `format` is left out and each format
  // of a later cell goes into `pointFormats`.
  const format = cells[0]?.format;
  return {
    values: cells.map(({ value }) => (typeof value === 'number' ? value : undefined)),
    ...stated({
      format,
      pointFormats: formatsOver(
        cells.map(cell => cell.format),
        format,
      ),
      missing: placesOf(cells, ({ isMissing }) => isMissing),
    }),
  };
}

function numbersOfCache(cache: XmlNode): Numbers {
  const points = pointsOf(cache);
  const format = textContent(child(cache, 'formatCode')) || undefined;
  return {
    values: points.map(point => numberIn(point?.text)),
    ...stated({
      format,
      pointFormats: formatsOver(
        points.map(point => point?.format),
        format,
      ),
      missing: placesOf(points, point => point?.text === '#N/A'),
    }),
  };
}

function numberIn(text: string | undefined): number | undefined {
  // `Number` makes 0 of blank text, which would turn an empty point into a value, so such text
  // becomes NaN here. NaN, as from '#N/A', and infinite results end as holes.
  const value = text?.trim() ? Number(text) : Number.NaN;
  return Number.isFinite(value) ? value : undefined;
}

export interface Categories {
  readonly texts: readonly string[];
  /** The levels around them, from the innermost. */
  readonly outer?: readonly (readonly string[])[];
  /** What stands behind texts that come from numbers. */
  readonly values?: Values;
  readonly format?: string;
}

/** Numbers and dates are written as their cells show them. */
export function readCategories(
  node: XmlNode | undefined,
  read?: ReadCells,
  date1904 = false,
): Categories | undefined {
  const source = sourceOf(node);
  if (!source) return undefined;
  const cells = cellsOf(source, read);
  // Levels from cells come innermost first, cached ones in the order of their `lvl` elements; the
  // first becomes the texts and the rest go around them. No level at all gives empty texts.
  if (source.name === 'multiLvlStrRef') {
    const levels = cells ? levelsOfCells(cells) : levelsOfCache(child(source, 'multiLvlStrCache'));
    const [texts = [], ...outer] = levels;
    return { texts, ...(outer.length > 0 && { outer }) };
  }
  if (cells) {
    // One number among the cells is enough to keep values; cells with text are holes in them.
    const numbers = cells.some(({ value }) => typeof value === 'number') ? numbersOfCells(cells) : undefined;
    return {
      texts: cells.map(({ text }) => text),
      ...stated({ values: numbers?.values, format: numbers?.format }),
    };
  }
  const cache = child(source, 'strCache') ?? child(source, 'numCache') ?? source;
  if (source.name === 'strRef' || source.name === 'strLit') {
    return { texts: pointsOf(cache).map(point => point?.text ?? '') };
  }
  const { values, format } = numbersOfCache(cache);
  const texts = pointsOf(cache).map((point, index) => {
    const value = values[index];
    const code = point?.format ?? format;
    // The stored text stays where there is no number, or no code but 'General' to write it by; a
    // point's own code goes before that of all.
    if (value === undefined || !code || code === 'General') return point?.text ?? '';
    return withoutMarks(formatNumberValueWithFill(value, code, { date1904 }));
  });
  return { texts, ...stated({ values, format }) };
}

/** The texts of a name or of cells beside the points. */
export const readTexts = (node: XmlNode | undefined, read?: ReadCells): readonly string[] | undefined =>
  readCategories(node, read && (reference => read(reference, true)))?.texts;

function levelsOfCache(cache: XmlNode | undefined): (readonly string[])[] {
  // The count is read from the cache around the levels, so a short level is filled up with empty
  // texts.
  return children(cache, 'lvl').map(level => pointsOf(level, cache).map(point => point?.text ?? ''));
}

/** Names stand in the last column of their cells, or in the last row where these are wider than high. */
export function levelsOfCells(cells: readonly SourceCell[]): (readonly string[])[] {
  const rows = [...new Set(cells.map(({ row = 0 }) => row))];
  const columns = [...new Set(cells.map(({ column = 0 }) => column))];
  // Three rows by two columns are upright: column 1 gives the innermost texts and column 0 those
  // around them. One row of four is not, and forms a single level. Equal counts are upright.
  const isUpright = rows.length >= columns.length;
  const lines = (isUpright ? columns : rows).toReversed();
  return lines.map(line =>
    cells.filter(({ row = 0, column = 0 }) => (isUpright ? column : row) === line).map(({ text }) => text),
  );
}

interface CachePoint {
  readonly text: string;
  readonly format: string | undefined;
}

const countOf = (cache: XmlNode | undefined) => Math.trunc(numberAttr(child(cache, 'ptCount'), 'val', 0));

/** Points that a cache lacks are holes; what it says of their number may be anything. */
export function pointsOf(cache: XmlNode, counted = cache): readonly (CachePoint | undefined)[] {
  const stored = children(cache, 'pt');
  const indexes = stored.map(point => Math.trunc(numberAttr(point, 'idx', 0)));
  const said = countOf(counted);
  // A stated count of 3 with points at 0 and 4 gives 5 places, of which 1 to 3 are holes.
  const count = indexes.reduce((most, index) => Math.max(most, index + 1), said);
  // A negative length would throw, and a huge one is cut at `mostPoints`. `fill` makes real
  // entries, since `map` skips the gaps of a sparse array and callers would miss their empty
  // texts.
  const points = new Array<CachePoint | undefined>(Math.min(Math.max(count, 0), mostPoints)).fill(undefined);
  for (const [place, point] of stored.entries()) {
    const index = indexes[place]!;
    // Points before the start or beyond the cut are passed over; of two with the same index the
    // later one stays.
    if (index < 0 || index >= points.length) continue;
    points[index] = { text: textContent(child(point, 'v')), format: attrIfAny(point, 'formatCode') };
  }
  return points;
}
