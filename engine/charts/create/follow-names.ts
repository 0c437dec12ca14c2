// A linked chart whose workbook has no such chart any more, as other programs may save it: its names tell where its cells are.
import { areasOf, areaText, type SheetArea } from '#charts/data/area.ts';
import { cachesIn } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { outward } from '#core/lists/outward.ts';
import { elements, first, textContent, valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** How far from their old places names are looked for. */
const farthest = { rows: 300, columns: 20 };

/** Cells by line and place within it: points follow each other over the lines, and series over the places. */
interface Names {
  at(line: number, place: number): string;
}

interface Found {
  readonly line: number;
  readonly place: number;
}

/**
 * The sources with their cells as they lie now, where all names are found that the chart keeps; `plain` gives a reference
 * without its file.
 */
export function sourcesByNames(
  root: LosslessNode,
  sources: readonly SeriesSource[],
  cells: ReadCells,
  plain: (source: string | undefined) => string,
): readonly SeriesSource[] | undefined {
  const caches = new Map(cachesIn(root).map(({ reference, cache }) => [`=${reference}`, textsIn(cache)]));
  const areas = sources.map(source =>
    [source.name, source.categories, source.values].map(text => areaOf(plain(text))),
  );
  const [name, points] = areas[0] ?? [];
  const isDown = points !== undefined && points.left === points.right;
  const turned = (area: SheetArea) => (isDown ? area : transposed(area));
  if (!name || !points || areas.some(all => all.some(area => !area || !isLine(turned(area)))))
    return undefined;
  const names = namesAround(points, cells, isDown);
  const kept = caches.get(sources[0]?.categories ?? '') ?? [];
  const before = turned(points);
  if (kept.length !== before.bottom - before.top + 1) return undefined;
  const now = runOf(names, before, kept);
  if (!now) return undefined;
  const moved = sources.map((source, at): SeriesSource | undefined => {
    const [head, , values] = areas[at]!.map(area => turned(area!));
    const text = caches.get(source.name ?? '')?.[0];
    const line = head!.top < before.top ? head!.top + now.top - before.top : head!.top;
    const place = text && nearest(values!.left, farthest.columns, each => names.at(line, each) === text);
    if (!place) return undefined;
    const reference = (area: SheetArea) => `=${areaText(turned(area))}`;
    const { sheet } = points;
    return {
      ...source,
      name: reference({ sheet, top: line, bottom: line, left: place, right: place }),
      categories: reference({ sheet, ...now }),
      values: reference({ sheet, ...now, left: place, right: place }),
    };
  });
  return moved.every(each => each !== undefined) ? moved : undefined;
}

const areaOf = (text: string): SheetArea | undefined => {
  const areas = areasOf(text);
  return areas?.length === 1 ? areas[0] : undefined;
};

const isLine = ({ left, right }: SheetArea) => left === right;

const transposed = ({ sheet, top, left, bottom, right }: SheetArea): SheetArea => ({
  sheet,
  top: left,
  left: top,
  bottom: right,
  right: bottom,
});

/** In the order of the points; a missing one leaves a gap. */
function textsIn(cache: LosslessNode): readonly string[] {
  const texts: string[] = new Array(Number(valueIn(cache, 'ptCount') ?? 0)).fill('');
  for (const point of elements(cache, 'pt')) {
    const at = Number(/\bidx="(\d+)"/.exec(point.open)?.[1] ?? 0);
    texts[at] = textContent(first(point, 'v') ?? '');
  }
  return texts;
}

function namesAround(
  { sheet, top, left, bottom, right }: SheetArea,
  cells: ReadCells,
  isDown: boolean,
): Names {
  const area = {
    sheet,
    top: Math.max(1, top - farthest.rows),
    left: Math.max(1, left - farthest.columns),
    bottom: bottom + farthest.rows,
    right: right + farthest.columns,
  };
  const texts = new Map<string, string>();
  for (const { value, row = 0, column = 0 } of cells(areaText(area)) ?? [])
    if (value !== null) texts.set(isDown ? `${row} ${column}` : `${column} ${row}`, String(value));
  return { at: (line, place) => texts.get(`${line} ${place}`) ?? '' };
}

/** From the first to the last name that is still there, with all that came between them. */
function runOf(
  names: Names,
  before: SheetArea,
  kept: readonly string[],
): Omit<SheetArea, 'sheet'> | undefined {
  const old = kept.map((_, at) => names.at(before.top + at, before.left));
  const isGone = (name: string) => !firstFound(before, place => names.at(place.line, place.place) === name);
  // Sorted ones are all there, and others may have been called differently since.
  if (kept.every(name => old.includes(name)) || kept.every((name, at) => old[at] === name || isGone(name)))
    return before;
  for (const [at, head] of kept.entries()) {
    const found =
      head &&
      firstFound({ ...before, top: before.top + at }, place => names.at(place.line, place.place) === head);
    if (!found) continue;
    for (let last = kept.length - 1; last >= at; last--) {
      const wanted = found.line + last - at;
      const end =
        kept[last] && nearest(wanted, farthest.rows, line => names.at(line, found.place) === kept[last]);
      if (end && end >= found.line)
        return { top: found.line, bottom: end, left: found.place, right: found.place };
    }
  }
  return undefined;
}

function firstFound({ top, left }: SheetArea, isIt: (found: Found) => boolean): Found | undefined {
  for (const place of outward(left, farthest.columns)) {
    const line = nearest(top, farthest.rows, each => isIt({ line: each, place }));
    if (line) return { line, place };
  }
  return undefined;
}

function nearest(from: number, most: number, isIt: (at: number) => boolean): number | undefined {
  for (const at of outward(from, most)) if (isIt(at)) return at;
  return undefined;
}
