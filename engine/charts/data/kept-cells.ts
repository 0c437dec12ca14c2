// Cells as a chart's part remembers them, for charts whose workbook is gone or lies somewhere else.

import { mostPoints } from '#charts/read/chart-data.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { areasOf, type SheetArea } from './area.ts';
import { cachesIn } from './caches.ts';
import { readSources } from './series-sources.ts';

/** Gives what is kept of any cells that the chart names, also in another order; nothing for cells of which it knows none. */
export function keptCells(root: LosslessNode): ReadCells {
  const known = new Map<string, SourceCell>();
  // Nothing where it stands for different cells: `#REF!` names all that are gone.
  const named = new Map<string, readonly SourceCell[] | undefined>();
  for (const { reference, cache } of cachesIn(root)) {
    const areas = areasOf(reference);
    const cells = areas ? placedCells(cache, areas) : pointsOf(cache).map(point => cellOf(point, cache));
    for (const cell of areas ? cells : []) known.set(keyOf(areas![0]!.sheet, cell.row!, cell.column!), cell);
    const isOther = named.has(reference) && textsOf(named.get(reference)) !== textsOf(cells);
    named.set(reference, isOther ? undefined : cells);
  }
  return reference => {
    const areas = areasOf(reference);
    if (!areas) return named.get(reference);
    const cells = areas.flatMap(area =>
      placesIn(area).map(place => known.get(keyOf(area.sheet, place.row, place.column)) ?? blank(place)),
    );
    return cells.some(({ text }) => text !== '') ? cells : undefined;
  };
}

const textsOf = (cells: readonly SourceCell[] | undefined) =>
  cells && JSON.stringify(cells.map(({ text }) => text));

/** Whether a series names cells of which the part keeps nothing: other programs would draw it without numbers. */
export function lacksNumbers(root: LosslessNode): boolean {
  if (first(root, 'pivotSource')) return false;
  const kept = new Set(cachesIn(root).map(({ reference }) => reference));
  return readSources(root).some(({ values }) => values.startsWith('=') && !kept.has(values.slice(1)));
}

interface Place {
  readonly row: number;
  readonly column: number;
}

const keyOf = (sheet: string, row: number, column: number) => `${sheet.toLowerCase()} ${row} ${column}`;

const blank = (place: Place): SourceCell => ({ value: null, text: '', format: 'General', ...place });

/** In reading order. */
function placesIn({ top, left, bottom, right }: SheetArea): readonly Place[] {
  const width = right - left + 1;
  const count = Math.min((bottom - top + 1) * width, mostPoints);
  return Array.from({ length: count }, (_, at) => ({
    row: top + Math.floor(at / width),
    column: left + (at % width),
  }));
}

/** Names of several levels lie in a column each, the innermost in the last one, or in rows where the area is wide. */
export function placedCells(cache: LosslessNode, areas: readonly SheetArea[]): readonly SourceCell[] {
  const [area] = areas as readonly [SheetArea];
  const isLevels = localName(cache) === 'multiLvlStrCache';
  const levels = isLevels ? elements(cache, 'lvl') : [cache];
  const isUpright = area.bottom - area.top >= area.right - area.left;
  const line = (level: number): SheetArea => {
    if (isUpright) return { ...area, left: area.right - level, right: area.right - level };
    return { ...area, top: area.bottom - level, bottom: area.bottom - level };
  };
  return levels.flatMap((level, number) => {
    const places = isLevels ? placesIn(line(number)) : areas.flatMap(placesIn);
    return pointsOf(level).flatMap(point => {
      const place = places[Number(attribute(point, 'idx') ?? 0)];
      return place ? [{ ...cellOf(point, cache), ...place }] : [];
    });
  });
}

const pointsOf = (cache: LosslessNode) => elements(cache, 'pt').slice(0, mostPoints);

/** Points of newer charts hold their text themselves. */
function cellOf(point: LosslessNode, cache: LosslessNode): SourceCell {
  const text = textContent(first(point, 'v') ?? point);
  const format =
    attribute(point, 'formatCode') ??
    attribute(cache, 'formatCode') ??
    (textContent(first(cache, 'formatCode') ?? '') || 'General');
  const isNumber = /^num/.test(localName(cache)) || attribute(cache, 'formatCode') !== undefined;
  const value = isNumber && text.trim() !== '' && Number.isFinite(Number(text)) ? Number(text) : text;
  const isPlain = typeof value === 'string' || format === 'General';
  return {
    value,
    text: isPlain ? text : withoutMarks(formatNumberValueWithFill(value, format, {})),
    format,
  };
}
