// Makes PivotCharts: charts that show a PivotTable, and change with it.
import { seriesOf } from '#charts/data/series-sources.ts';
import { type ChartFormName, isNewerForm } from '#charts/design/forms.ts';
import { pointsOfForm } from '#charts/design/kinds.ts';
import { chartPrefixes, newChart } from '#charts/design/new-chart.ts';
import { showFieldButtons } from '#charts/edit/field-buttons.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create, remove } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { pivotSourceName } from './follow-report.ts';

/** Over the sheet, which may be another than that of the report; gives the chart's id. */
export function insertPivotChart(
  editor: WorkbookEditor,
  sheet: Sheet,
  report: ReportPlace,
  { form, box }: { readonly form: ChartFormName; readonly box: Box },
  geometry: SheetGeometry,
): string {
  if (isNewerForm(form) || pointsOfForm(form))
    throw new ChartEditError(tr('A PivotTable can’t be shown as a chart of this kind. Choose another one.'));
  const { name } = definitionOf(editor.book, report.part);
  // Several series give the chart a legend: how many the report comes to have, nobody knows yet.
  const series = [{ values: '0' }, { values: '0' }];
  const root = newChart({ form, series, cells: () => undefined, hasGround: true });
  for (const { group, series } of seriesOf(root)) remove(group, series);
  return editor.transact(tr('Insert PivotChart'), () => {
    nameSource(root, pivotSourceName(report.sheet.name, name), nextFormat(editor, report.part));
    const object = { kind: 'chart', label: tr('Chart'), box, chart: root } as const;
    const id = insertObject(editor, sheet, tr('Insert PivotChart'), object, geometry);
    const { part } = report;
    // The report fills its charts whenever it is written.
    if (definitionOf(editor.book, part).values.length > 0)
      writeReport(editor, report.sheet, part, formerReport(editor.book, editor.sheet(report.sheet), part));
    return id;
  });
}

function nameSource(root: LosslessNode, name: string, format: number): void {
  const source = create('c:pivotSource', {}, [
    create('c:name', {}, [escapeText(name)]),
    create('c:fmtId', { val: format }),
  ]);
  setChild(root, source);
  showFieldButtons(root, true);
  declarePrefixes(root, chartPrefixes, {});
}

/** Each chart of a report has a number, by which the report may keep looks for it. */
function nextFormat(editor: WorkbookEditor, part: string): number {
  let format = 0;
  editPart(editor, part, root => {
    format = Number(attribute(root, 'chartFormat') ?? 0);
    setAttribute(root, 'chartFormat', format + 1);
    return true;
  });
  return format;
}
