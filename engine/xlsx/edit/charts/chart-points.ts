// What charts say of single points, such as a color or a label, stays with the cells of these when lines come or go.

import { showsHidden } from '#charts/create/embedded-chart.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources, seriesOf } from '#charts/data/series-sources.ts';
import { paintSlices } from '#charts/design/new-slices.ts';
import { isRound } from '#charts/design/recolor.ts';
import { movePoints, ownPoints } from '#charts/edit/series/own-points.ts';
import type { SourceCell } from '#charts/read/source-cells.ts';
import { first } from '#core/lossless/find.ts';
import { referencedAreas } from '#xlsx/calculation/referenced-areas.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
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

/** The cells that a chart draws for a series, as far as they lie on that sheet alone. */
function drawnCells(book: Workbook, home: Sheet, { values }: SeriesSource, isWhole: boolean) {
  if (!values.startsWith('=')) return [];
  const reference = values.slice(1);
  const areas = referencedAreas(book, home, reference) ?? [];
  if (areas.length === 0 || areas.some(({ sheet }) => sheet.id !== home.id)) return [];
  return chartCells(book, { home, leavesOutHidden: !isWhole })(reference) ?? [];
}

/** Call it before the lines move. */
export function pointsOn({ book }: WorkbookEditor, sheet: Sheet): readonly ChartPoints[] {
  const source = book.package;
  const charts = source.partNames().filter(name => /^xl\/charts\/chart[^/]*\.xml$/i.test(name));
  const parts = new WorkbookParts(source);
  return charts.flatMap(part => {
    if (!mayHavePoints.test(new TextDecoder().decode(source.partPeek(part)))) return [];
    const root = first(parts.read(part))!;
    const sources = readSources(root);
    const series = ownPoints(root).flatMap((numbers, at) => {
      if (numbers.length === 0) return [];
      const cells = drawnCells(book, sheet, sources[at]!, showsHidden(root));
      const points = numbers.flatMap(number => (cells[number] ? [[number, cells[number]] as const] : []));
      return points.length > 0 ? [{ at, points, count: cells.length }] : [];
    });
    return series.length > 0 ? [{ part, series }] : [];
  });
}

/** Gives the points the numbers that their cells have now. Call it within the same step, when everything has moved. */
export function keepPoints(
  editor: WorkbookEditor,
  home: Sheet,
  charts: readonly ChartPoints[],
  shift: Shift,
): void {
  if (charts.length === 0) return;
  const { book } = editor;
  changeParts(editor, parts => {
    for (const { part, series } of charts) {
      const root = first(parts.read(part))!;
      const sources = readSources(root);
      const moves = series.flatMap(({ at, points, count }) => {
        const cells = drawnCells(book, home, sources[at]!, showsHidden(root));
        if (cells.length === 0) return [];
        const numbers = new Map(cells.map(({ row, column }, number) => [`${row} ${column}`, number]));
        const moved = points.flatMap(([number, { row = 1, column = 1 }]) => {
          const now = shiftRange({ top: row, bottom: row, left: column, right: column }, shift);
          const next = now && numbers.get(`${now.top} ${now.left}`);
          return next === undefined ? [] : [[number, next] as const];
        });
        const isSame = moved.length === points.length && moved.every(([was, is]) => was === is);
        const isLonger = cells.length > count;
        return isSame && !isLonger ? [] : [{ at, moved: new Map(moved), count, now: cells.length }];
      });
      const stored = moves.length > 0 ? first(parts.write(part))! : undefined;
      for (const { at, moved, count, now } of moves) {
        movePoints(stored!, at, moved);
        const { group, series: pie } = seriesOf(stored!)[at] ?? {};
        if (group && isRound(group)) paintSlices(pie!, count, now);
      }
    }
  });
}
