// The chart that an object of a worksheet shows, as commands find and change it.
import { readSources, type SeriesSource } from '#charts/data/series-sources.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, chartFacts } from '#charts/edit/chart-facts.ts';
import { cannotChange } from '#charts/edit/refused.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { anchorsOf, contentOf, editDrawing } from '#xlsx/edit/objects/drawing-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** The part behind a frame of a drawing; nothing for a frame without a classic chart. */
function chartPart(parts: StagedParts, drawing: string, root: LosslessNode, id: string): string | undefined {
  const [anchor] = anchorsOf(root, new Set([id]));
  const content = anchor && contentOf(anchor);
  const link = content && attribute(walk(content, 'chart')[0], 'id');
  const found = parts.relationships(drawing).find(each => each.id === link && each.type.endsWith('/chart'));
  return found && parts.has(found.target) ? parts.partName(found.target) : undefined;
}

/** The name of the part with the chart that an object shows; nothing for other objects. */
export function chartPartOf({ package: source }: Workbook, { part }: Sheet, id: string): string | undefined {
  const parts = new WorkbookParts(source);
  const drawing = parts.has(part) ? parts.related(part, 'drawing') : undefined;
  const root = drawing && first(parts.read(drawing));
  return root ? chartPart(parts, drawing, root, id) : undefined;
}

/** The root of its part, to be read. */
export function chartRoot(book: Workbook, sheet: Sheet, id: string): LosslessNode | undefined {
  const part = chartPartOf(book, sheet, id);
  return part === undefined ? undefined : first(new WorkbookParts(book.package).read(part));
}

/** Where its series come from, for a person to change. */
export function chartSources(book: Workbook, sheet: Sheet, id: string): readonly SeriesSource[] {
  const root = chartRoot(book, sheet, id);
  return root ? readSources(root) : [];
}

/** What is shown of the chart beside the sheet. */
export function factsOfChart(book: Workbook, sheet: Sheet, id: string): ChartFacts | undefined {
  const part = chartPartOf(book, sheet, id);
  const { chart, colors } = part ? readSheetChart(book, sheet, part) : {};
  return chart && colors && chartFacts(chart, colors);
}

/** Changes charts as one step, as far as the sheet's protection allows. */
export function editCharts(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  edit: ChartEdit,
  name = tr('Format Chart'),
): void {
  const cells = chartCells(editor.book, { home: editor.sheet(ref) });
  editDrawing(editor, ref, name, (root, parts, drawing) => {
    for (const id of ids) {
      const part = chartPart(parts, drawing, root, id);
      if (!part) throw cannotChange();
      const picture = pictureRegister(parts, part, 'xl/media/');
      applyChartEdit(first(parts.write(part))!, withColorNames(edit, usualColorName), {
        cells,
        picture,
        sheet: editor.sheet(ref).name,
      });
    }
  });
}
