// PivotCharts follow their PivotTable: whenever its report is written, they get its lines as series and categories.

import { areasOf, areaText } from '#charts/data/area.ts';
import { writeCaches } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { seriesOf, writeSources } from '#charts/data/series-sources.ts';
import { followNumbers } from '#charts/design/follow-numbers.ts';
import { movePoints } from '#charts/edit/series/own-points.ts';
import { dropPiledTexts, writePiledTexts } from '#charts/edit/series/piled-texts.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { remove } from '#core/lossless/edit.ts';
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import type { PlottedReport } from '#xlsx/pivots/layout/plotted-report.ts';
import { allReports, definitionOf } from '#xlsx/pivots/reports.ts';
import { recallColors, rememberColors } from './remembered-colors.ts';
import { sameItems, takeFreeColors } from './same-items.ts';

/** A report where it stands. */
export interface ShownReport {
  readonly part: string;
  readonly name: string;
  /**
   * Its top left corner is the origin from which the rows and columns in `plotted` are counted.
   */
  readonly body: Range;
  readonly plotted: PlottedReport;
}

/** Call it within a step, once the report's cells are written. */
export function followReport(editor: WorkbookEditor, ref: SheetRef, report: ShownReport): void {
  const sheet = editor.sheet(ref);
  // The name is written again with each report, so a chart that was matched by a former sheet name
  // then bears the present one.
  changeCharts(editor, sheet, report.name, (source, root) => {
    source.children = [escapeText(pivotSourceName(sheet.name, report.name))];
    showLines(root, sheet, report, editor.book);
  });
}

/** `source` is the element by which a chart names its PivotTable. */
function changeCharts(
  editor: WorkbookEditor,
  sheet: Sheet,
  table: string,
  change: (source: LosslessNode, root: LosslessNode) => void,
): void {
  const { package: stored } = editor.book;
  // Takes `xl/charts/chart1.xml`, but neither `xl/charts/style1.xml` nor anything in a deeper
  // folder, such as relationships.
  const charts = stored.partNames().filter(name => /^xl\/charts\/chart[^/]*\.xml$/i.test(name));
  if (charts.length === 0) return;
  changeParts(editor, parts => {
    for (const part of charts) {
      // Charts are only read until one is known to match; `write` is asked for those that change.
      const known = first(parts.read(part));
      // A match proves that `pivotSource` and its `name` exist, on which the assertions below
      // rely.
      if (!known || !shows(editor.book, known, sheet, table)) continue;
      const root = first(parts.write(part))!;
      change(first(first(root, 'pivotSource'), 'name')!, root);
    }
  });
}

/** Call it within a step, when a PivotTable gets another name. */
export function renameReport(editor: WorkbookEditor, ref: SheetRef, from: string, to: string): void {
  const sheet = editor.sheet(ref);
  // Charts still carry the old name, so they are looked up by `from`. Series and caches stay as
  // they are.
  changeCharts(editor, sheet, from, source => {
    source.children = [escapeText(pivotSourceName(sheet.name, to))];
  });
}

/** The workbook's own name is left out: it changes with each copy of the file. */
export const pivotSourceName = (sheet: string, table: string): string => `[]${sheet}!${table}`;

/** Somebody gave charts another look: those of PivotTables keep it for their items. Call it within a step. */
export function noteNewColors(editor: WorkbookEditor, charts: readonly string[]): void {
  const { book } = editor;
  for (const chart of charts) {
    const root = first(new WorkbookParts(book.package).read(chart));
    if (!root || !first(root, 'pivotSource')) continue;
    const report = allReports(book).find(({ sheet, part }) =>
      shows(book, root, sheet, definitionOf(book, part).name),
    );
    if (report) rememberColors(editor, chart, report.sheet, report.part);
  }
}

/** A sheet that was renamed by other programs may still go by its former name. */
function shows(book: Workbook, root: LosslessNode, sheet: Sheet, table: string): boolean {
  const source = first(first(root, 'pivotSource'), 'name');
  // `[]Data!Sales` gives the home `Data` and the name `Sales`. Text of another form, or none,
  // leaves `name` undefined and so matches no table.
  const [, home = '', name] = /^(?:\[[^\]]*\])?'?(.*?)'?!(.*)$/.exec(source ? textContent(source) : '') ?? [];
  if (name !== table) return false;
  const isSame = (each: Pick<Sheet, 'name'>) => each.name.toLowerCase() === home.toLowerCase();
  // If no sheet bears the stored name, the table's name alone decides; if another sheet bears it,
  // the chart belongs there.
  return isSame(sheet) || !book.sheets.some(isSame);
}

function showLines(
  root: LosslessNode,
  sheet: Sheet,
  { part, body, plotted }: ShownReport,
  book: Workbook,
): void {
  const { columns, rows, firstRow, lastRow, firstColumn } = plotted;
  // Offsets count from the corner of the body: with `body.top` 5, `firstRow` 2 and `lastRow` 4,
  // the values span rows 7 to 9. `sameItems` cuts off the leading equals sign again.
  const area = (top: number, left: number, bottom: number, right: number) =>
    `=${areaText({
      sheet: sheet.name,
      top: body.top + top,
      left: body.left + left,
      bottom: body.top + bottom,
      right: body.left + right,
    })}`;
  // Reads the sheet as it is now, which is why the report's cells have to be written first.
  const cells = cellsOfReport(chartCells(book, { home: sheet }), sheet, body, plotted);
  dropPiledTexts(root);
  // Without row fields no line has a name, and the series get no categories at all.
  const hasNames = rows.some(({ names }) => names.length > 0);
  const placed = columns.map(
    ({ at }): SeriesSource => ({
      name: area(0, at, firstRow - 1, at),
      values: area(firstRow, at, lastRow, at),
      ...(hasNames && { categories: area(firstRow, 0, lastRow, firstColumn - 1) }),
    }),
  );
  // Has to come before `writeSources` and `writeCaches`: it recognizes series and points by the
  // names in the caches of the last report, which those replace.
  const sources = sameItems(root, placed, cells);
  // Called while the chart still has its old numbers; the function it returns runs once the new
  // caches are in.
  const follow = followNumbers(root);
  // Holds the nodes themselves, so that series made by `writeSources` can be told from those that
  // stayed. Only the new ones take free colors and remembered looks.
  const before = new Set(seriesOf(root).map(({ series }) => series));
  // With nothing to plot all series go, but the chart still names its report and is filled again
  // by a later write.
  if (sources.length > 0 && rows.length > 0) {
    // `from` counts the series as they stand now, so points move before the series are rewritten.
    // If North, South, West become South, West, the pairs are 1 to 0 and 2 to 1.
    for (const { from, points } of sources)
      if (from !== undefined && points) movePoints(root, from, new Map(points));
    writeSources(root, sources);
    takeFreeColors(root, before);
  } else for (const { group, series } of seriesOf(root)) remove(group, series);
  writeCaches(root, cells);
  follow();
  writePiledTexts(root);
  // Comes last because `recallColors` finds the items through the references just written, and
  // gives looks only to points that have none of their own after the move.
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  if (layout) recallColors(root, book, layout, before);
}

/** What the references of a PivotChart mean: its details alone. */
function cellsOfReport(cells: ReadCells, sheet: Sheet, body: Range, plotted: PlottedReport): ReadCells {
  const at = (row: number, column: number): SourceCell | undefined =>
    cells(areaText({ sheet: sheet.name, top: row, bottom: row, left: column, right: column }))?.[0];
  const textAt = (cell: { readonly row: number; readonly column: number } | undefined) =>
    cell ? (at(body.top + cell.row, body.left + cell.column)?.text ?? '') : '';
  const named = (text: string, row = 0, column = 0): SourceCell => ({
    value: text,
    text,
    format: 'General',
    row,
    column,
  });
  // Tells by position what a reference means: above the details it is a series name, left of the
  // values it is categories, and elsewhere it is values.
  return reference => {
    const [area] = areasOf(reference) ?? [];
    if (!area) return undefined;
    const column = area.left - body.left;
    if (area.top < body.top + plotted.firstRow) return [named(seriesName(plotted, column, textAt))];
    // `row` is the place among the plotted lines, not a row of the sheet, and `level` counts from
    // the outermost field. A name that isn't repeated becomes empty text.
    if (column < plotted.firstColumn)
      return plotted.rows.flatMap(({ names }, row) =>
        names.map((name, level) => named(textAt(name), row, level)),
      );
    // The reference spans everything between the first and last detail, but only plotted lines are
    // read: lines at 2, 3 and 5 become points 0, 1 and 2, and whatever stands at 4 is skipped. A
    // missing cell gives null, not zero.
    return plotted.rows.map((line, row) => {
      const cell = at(body.top + line.at, area.left);
      return { value: cell?.value ?? null, text: cell?.text ?? '', format: cell?.format ?? 'General', row };
    });
  };
}

/** The items of all column fields; where there are none, all of the report is meant. */
function seriesName(
  { columns }: PlottedReport,
  column: number,
  textAt: (cell: { readonly row: number; readonly column: number } | undefined) => string,
): string {
  // A column that isn't plotted gives -1, hence no levels, and ends up with the name for totals.
  const index = columns.findIndex(({ at }) => at === column);
  const levels = columns[index]?.names ?? [];
  // An item that goes on is named where it begins.
  const texts = levels.map((_, level) =>
    textAt(columns.slice(0, index + 1).findLast(({ names }) => names[level] !== undefined)?.names[level]),
  );
  // If the first column is named East and a, and the second only b, the second looks back for its
  // outer level and becomes `East - b`.
  return texts.filter(Boolean).join(' - ') || tr('Total');
}
