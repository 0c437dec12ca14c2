// Makes charts of the cells of a worksheet.
import { chartFor } from '#charts/create/chart-part.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { sourcesOfAreas, switchedSources } from '#charts/data/parted-range.ts';
import { type ChartFormName, rangeUseOf } from '#charts/design/forms.ts';
import { takesCount } from '#charts/design/stock.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';
import { nameCells } from './chart-names.ts';
import { insertPivotChart } from './pivot/insert-pivot-chart.ts';

/** As large as most charts are, in points. */
export const usualSize = { width: 360, height: 216 };

/**
 * Puts a chart over the sheet, or over another one, that shows the ranges from here on, or the PivotTable there; gives its
 * id. `geometry` is that of the sheet below it.
 */
export function insertChart(
  editor: WorkbookEditor,
  sheet: Sheet,
  {
    form,
    ranges,
    box,
    over = sheet,
  }: {
    readonly form: ChartFormName;
    readonly ranges: readonly Range[];
    readonly box: Box;
    readonly over?: Sheet;
  },
  geometry: SheetGeometry,
): string {
  const [first] = ranges;
  const report = first && reportAt(editor.book, sheet, first.top, first.left);
  if (report) return insertPivotChart(editor, sheet, report, { form, box }, geometry);
  const areas = ranges.map(range => ({ sheet: sheet.name, ...filled(sheet, range) }));
  const cells = chartCells(editor.book, { home: sheet });
  const found = sourcesOfAreas(areas, cells, rangeUseOf(form));
  // Few days of prices lie wider than high: what stands in rows elsewhere are columns then.
  const turned = takesCount(form, found.length) ? undefined : switchedSources(found);
  const series = turned && takesCount(form, turned.length) ? turned : found;
  if (series.length === 0) throw new ChartEditError(tr('Select the cells with the numbers first.'));
  const chart = chartFor(over.part, { form, series, cells });
  const object = { kind: 'chart', label: tr('Chart'), box, chart } as const;
  return editor.transact(tr('Insert Chart'), () => {
    if (isNewerRoot(chart)) nameCells(editor, chart, new WorkbookParts(editor.book.package));
    return insertObject(editor, over, tr('Insert Chart'), object, geometry);
  });
}

/** Whole rows and columns end where the sheet's content does. */
function filled({ cells }: Sheet, range: Range): Range {
  if (range.bottom < lastRow && range.right < lastColumn) return range;
  const { rows, columns } = cells.usedBounds();
  return {
    ...range,
    bottom: Math.max(Math.min(range.bottom, rows), range.top),
    right: Math.max(Math.min(range.right, columns), range.left),
  };
}
