// Programs may keep only those values of a chart whose cells show, and count single points over these. Here hidden ones
// count, too, so that colors and labels stay with their cells whatever is hidden.
import { cachesIn, refreshCaches } from '#charts/data/caches.ts';
import { readAllSources } from '#charts/data/series-sources.ts';
import { hiddenNumber, movePoints, ownPoints } from '#charts/edit/series/own-points.ts';
import { shownPoints } from '#charts/read/shown-points.ts';
import { first, valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { chartCells } from './chart-cells.ts';

/** For each series whose points are counted over shown cells, the numbers that these have among all. `book` is as it was then. */
export function hiddenMoves(
  root: LosslessNode,
  book: Workbook,
): readonly { readonly series: number; readonly moves: ReadonlyMap<number, number> }[] {
  const own = ownPoints(root);
  // What a PivotChart keeps of its report isn't a plain area of cells.
  if (first(root, 'pivotSource') || own.every(numbers => numbers.length === 0)) return [];
  const shown = chartCells(book, { home: book.sheets[0], leavesOutHidden: true });
  const counts = new Map(
    cachesIn(root).map(({ reference, cache }) => [reference, Number(valueIn(cache, 'ptCount') ?? 0)]),
  );
  return readAllSources(root).flatMap(({ values }, series) => {
    if (own[series]!.length === 0 || !values.startsWith('=')) return [];
    const reference = values.slice(1);
    const points = shownPoints(shown(reference), counts.get(reference));
    return points?.countsShown ? [{ series, moves: new Map(points.numbers.entries()) }] : [];
  });
}

/** Has a chart that leaves its cells count single points over shown ones, as charts of slides and pages do. */
export function countShown(root: LosslessNode, book: Workbook): void {
  countHidden(root, book);
  const own = ownPoints(root);
  if (first(root, 'pivotSource') || own.every(numbers => numbers.length === 0)) return;
  const shown = chartCells(book, { home: book.sheets[0], leavesOutHidden: true });
  for (const [series, { values }] of readAllSources(root).entries()) {
    if (own[series]!.length === 0 || !values.startsWith('=')) continue;
    const numbers = new Map((shown(values.slice(1)) ?? []).map(({ place }, at) => [place, at]));
    movePoints(
      root,
      series,
      new Map(own[series]!.map(place => [place, numbers.get(place) ?? hiddenNumber(place)])),
    );
  }
}

/** Has a chart part keep all of its values, and count its points over them. */
export function countHidden(root: LosslessNode, book: Workbook): void {
  const all = hiddenMoves(root, book);
  for (const { series, moves } of all) movePoints(root, series, moves);
  if (all.length > 0) refreshCaches(root, chartCells(book, { home: book.sheets[0] }));
}
