// The charts of a workbook by the names that its people see, as links from other documents know them.
import type { ChartPlace, PlacedChart } from '#charts/create/followed-chart.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { DrawnSheet } from '#xlsx/edit/objects/drawing-edit.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { chartSources } from './chart-of-object.ts';

interface Frame {
  readonly id: string;
  readonly name: string;
}

function framesOn({ package: source }: Workbook, { part }: DrawnSheet): readonly Frame[] {
  const parts = new WorkbookParts(source);
  const drawing = parts.has(part) ? parts.related(part, 'drawing') : undefined;
  const root = drawing && parts.has(drawing) ? first(parts.read(drawing)) : undefined;
  return walk(root, 'graphicFrame').map(frame => {
    const [identity] = walk(frame, 'cNvPr');
    return { id: attribute(identity, 'id') ?? '', name: attribute(identity, 'name') ?? '' };
  });
}

/** Nothing for a chart without a name. */
export function placeOfChart(book: Workbook, sheet: DrawnSheet, id: string): ChartPlace | undefined {
  const name = framesOn(book, sheet).find(frame => frame.id === id)?.name;
  return name ? { sheet: sheet.name, sheetId: sheet.id, name } : undefined;
}

/** Most sheets begin to count anew, so that several charts may have the name. */
export const chartsNamed = (book: Workbook, name?: string): readonly PlacedChart[] =>
  [...book.sheets, ...book.chartSheets].flatMap(sheet =>
    framesOn(book, sheet)
      .filter(frame => name === undefined || frame.name === name)
      .map(({ id, name }) => ({
        sheet: sheet.name,
        sheetId: sheet.id,
        name,
        sources: chartSources(book, sheet, id),
      }))
      .filter(({ sources }) => sources.length > 0),
  );
