// What charts say of single points, such as a color or a label, stays with the cells of these when lines come or go.

import { refreshCaches } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readAllSources, seriesOf } from '#charts/data/series-sources.ts';
import { paintSlices } from '#charts/design/new-slices.ts';
import { isRound } from '#charts/design/recolor.ts';
import { movePoints, ownPoints } from '#charts/edit/series/own-points.ts';
import type { SourceCell } from '#charts/read/source-cells.ts';
import { first } from '#core/lossless/find.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { countHidden, hiddenMoves } from '#xlsx/drawings/hidden-points.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

interface ChartPoints {
  readonly part: string;
  /** For each series that has such points, their numbers and cells. */
  readonly series: readonly {
    readonly at: number;
    readonly count: number;
    readonly points: readonly (readonly [number: number, cell: SourceCell])[];
  }[];
}

/** Charts that say nothing of single points needn't be read. */
const mayHavePoints = /<(?:\w+:)?(?:dPt|dLbl|legendEntry|dataPt|dataLabel|dataLabelHidden|subtotals)\b/;

/** The cells behind a series, as far as they lie on that sheet alone. */
function cellsOfSeries(book: Workbook, home: Sheet, { values }: SeriesSource) {
  if (!values.startsWith('=')) return [];
  const reference = values.slice(1);
  const areas = referencedAreas(book, home, reference) ?? [];
  if (areas.length === 0 || areas.some(({ sheet }) => sheet.id !== home.id)) return [];
  return chartCells(book, { home })(reference) ?? [];
}

const partsWithPoints = (source: OfficePackage): readonly string[] =>
  source
    .partNames()
    .filter(name => /^xl\/charts\/chart[^/]*\.xml$/i.test(name))
    .filter(part => mayHavePoints.test(new TextDecoder().decode(source.partPeek(part))));

/**
 * Call it when lines were hidden, shown or are to move, with the book as it was before: from what a part kept then can be
 * told which points it means.
 */
function countHiddenPoints(step: WorkbookStep, before: Workbook): void {
  const parts = partsWithPoints(step.book.package);
  if (parts.length === 0) return;
  changeParts(step, staged => {
    for (const part of parts) {
      const root = first(staged.read(part));
      if (root && hiddenMoves(root, before).length > 0) countHidden(first(staged.write(part))!, before);
    }
  });
}

/** Call it at the end of a step. */
export function followHiddenLines(step: WorkbookStep, before: Workbook): void {
  const isOther = step.book.sheets.some(sheet => {
    const then = before.sheets.find(({ id }) => id === sheet.id);
    return (
      then &&
      (['hiddenRows', 'hiddenColumns', 'rowHeights', 'columnWidths'] as const).some(
        key => then[key] !== sheet[key],
      )
    );
  });
  if (isOther) countHiddenPoints(step, before);
}

/** Call it before the cells move. */
export function pointsOn(editor: WorkbookEditor, sheet: Sheet): readonly ChartPoints[] {
  countHiddenPoints(editor, editor.book);
  const { book } = editor;
  const parts = new WorkbookParts(book.package);
  return partsWithPoints(book.package).flatMap(part => {
    const root = first(parts.read(part))!;
    const sources = readAllSources(root);
    const series = ownPoints(root).flatMap((numbers, at) => {
      if (numbers.length === 0) return [];
      const cells = cellsOfSeries(book, sheet, sources[at]!);
      const points = numbers.flatMap(number => (cells[number] ? [[number, cells[number]] as const] : []));
      return points.length > 0 ? [{ at, points, count: cells.length }] : [];
    });
    return series.length > 0 ? [{ part, series }] : [];
  });
}

/**
 * Gives the points the numbers that their cells have now; `placeNow` tells where a cell is. Call it within the same step,
 * when everything has moved.
 */
export function keepPoints(
  editor: WorkbookEditor,
  home: Sheet,
  charts: readonly ChartPoints[],
  placeNow: (cell: Range) => Range | undefined,
): void {
  if (charts.length === 0) return;
  const { book } = editor;
  changeParts(editor, parts => {
    for (const { part, series } of charts) {
      const root = first(parts.read(part))!;
      const sources = readAllSources(root);
      const moves = series.flatMap(({ at, points, count }) => {
        const cells = cellsOfSeries(book, home, sources[at]!);
        if (cells.length === 0) return [];
        const numbers = new Map(cells.map(({ row, column }, number) => [`${row} ${column}`, number]));
        const moved = points.flatMap(([number, { row = 1, column = 1 }]) => {
          const now = placeNow({ top: row, bottom: row, left: column, right: column });
          const next = now && numbers.get(`${now.top} ${now.left}`);
          return next === undefined ? [] : [[number, next] as const];
        });
        const isSame = moved.length === points.length && moved.every(([was, is]) => was === is);
        return isSame && cells.length === count
          ? []
          : [{ at, moved: new Map(moved), count, now: cells.length }];
      });
      const stored = moves.length > 0 ? first(parts.write(part))! : undefined;
      for (const { at, moved, count, now } of moves) {
        movePoints(stored!, at, moved);
        const { group, series: pie } = seriesOf(stored!)[at] ?? {};
        if (group && isRound(group) && now > count) paintSlices(pie!, count, now);
      }
      // How many values the part keeps tells whether hidden ones count.
      if (stored) refreshCaches(stored, chartCells(book, { home }));
    }
  });
}
