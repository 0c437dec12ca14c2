// The table below the plot: a column for each category, a row for each series.
import { keyWidth, type TableSize, tablePadding } from '#charts/layout/data-table.ts';
import { keyOf } from '#charts/layout/legend-entries.ts';
import { labelDepth, slotAt } from '#charts/layout/place-axis.ts';
import { isInTable, type Plot } from '#charts/layout/plot.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { shortened } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import type { PaintTools } from './group-painter.ts';
import { paintKey } from './legend-marks.ts';

/**
 * Works out where the columns of the table lie and then paints it row by row. The frame comes from
 * the plot, so each column stands below its category, and rows are counted down from the bottom of
 * the frame's box: category names first, then one row per series with its name on the left.
 * Painting needs the chart's dataTable to be set, since fonts, lines and keys are read from it.
 */
export interface TableFrame {
  readonly table: TableSize;
  /** The columns lie below this box. */
  readonly box: Box;
  /** The left end of each column, and the right one of the last. */
  readonly edges: readonly number[];
  readonly nameOf: (index: number) => string;
}

/** Below a plot with axes. */
export function tableFrame({ box, axes, table }: Plot): TableFrame | undefined {
  // Only a lying category axis can line up with the columns. With a standing one, or with dates,
  // the box is divided evenly: 4 categories over 400 points give columns of 100.
  const across = axes.find(({ categories, upright }) => categories && !upright);
  const named = axes.find(({ categories }) => categories)?.categories;
  if (!table || !named) return undefined;
  const { count, nameOf } = named;
  // One edge more than categories. Half a step before a category's middle is the border to the one
  // before it.
  const edges = Array.from({ length: count + 1 }, (_, index) =>
    across && !across.dates ? slotAt(across, index - 0.5) : box.x + (index / count) * box.width,
  );
  // Numbers or dates below the plot stay between that and the table.
  const level = axes.filter(each => !each.upright && each.side === 'low' && !isInTable(each, table));
  // The deepest axis decides, since they share the space below the plot; with none the table
  // starts right at the box.
  const above = level.reduce((most, each) => Math.max(most, labelDepth(each) + each.unitDepth), 0);
  return { table, box: { ...box, height: box.height + above }, edges, nameOf };
}

export function paintDataTable({ table, box, edges, nameOf }: TableFrame, tools: PaintTools): void {
  const columns = Array.from({ length: edges.length - 1 }, (_, index) => index);
  const bottom = box.y + box.height;
  tools.brush.within('dataTable', () => {
    // The rules include the background, so they have to come before the texts.
    paintRules(edges, table, box, tools);
    paintRow(columns.map(nameOf), bottom, edges, table, tools);
    for (const [row, series] of table.series.entries()) {
      // Row 0 holds the category names. With the bottom at 300 and rows of 15, the first series
      // starts at 315.
      const top = bottom + table.rowHeight * (row + 1);
      const texts = columns.map(index => textAt(series, index, tools));
      paintHead(series, top, box.x, table, tools);
      paintRow(texts, top, edges, table, tools);
    }
  });
}

function textAt(series: ChartSeries, index: number, { format }: PaintTools): string {
  const value = series.values[index];
  // A missing value leaves the cell empty, while a zero is written.
  return value === undefined ? '' : format(value, series.pointFormats?.[index] ?? series.valueFormat);
}

function paintRow(
  texts: readonly string[],
  top: number,
  edges: readonly number[],
  { rowHeight }: TableSize,
  { brush, chart }: PaintTools,
): void {
  const { font } = chart.dataTable!;
  for (const [index, text] of texts.entries()) {
    const [start, end] = [edges[index]!, edges[index + 1]!];
    // The edges can run from right to left, so the width is taken without its sign. One point
    // stays free on either side.
    const room = Math.abs(end - start) - 2;
    const shown = shortened(text, room, each => brush.widthOf(each, font));
    brush.text(shown, font, { x: (start + end) / 2, y: top + rowHeight / 2 });
  }
}

/** The name of a series left of its row. */
function paintHead(
  series: ChartSeries,
  top: number,
  right: number,
  { rowHeight, nameWidth }: TableSize,
  { brush, chart, looks }: PaintTools,
): void {
  const { font, keys } = chart.dataTable!;
  // Found by identity, so the table must hold the same series objects as the chart's groups.
  const group = chart.groups.find(each => each.series.includes(series))!;
  const y = top + rowHeight / 2;
  const x = right - nameWidth + tablePadding;
  const width = keyWidth(font.size);
  if (keys) paintKey(brush, keyOf(group, series, looks), { x, y, width, height: font.size * 0.6 });
  // Without keys the name moves to where the key would start.
  brush.text(series.name, font, { x: keys ? x + width + tablePadding : x, y, align: 'left' });
}

function paintRules(
  edges: readonly number[],
  { rowHeight, nameWidth, series }: TableSize,
  { x, y, width, height }: Box,
  { brush, chart }: PaintTools,
): void {
  const { horizontalLines, verticalLines, outline, look } = chart.dataTable!;
  const { line } = look;
  const [left, right, top] = [x - nameWidth, x + width, y + height];
  const bottom = top + rowHeight * (series.length + 1);
  const below = top + rowHeight;
  // Starts below the category names, which stay without a background, but includes the names of
  // the series.
  if (look.fill)
    brush.rect({ x: left, y: below, width: right - left, height: bottom - below }, { fill: look.fill });
  for (let row = 1; row <= series.length + 1; row++) {
    // With 3 series the lines are 1 to 4: the first and last follow the outline, and 2 and 3 the
    // inner lines. None is drawn above the category names.
    const isOuter = row === 1 || row === series.length + 1;
    const at = top + row * rowHeight;
    if (isOuter ? outline : horizontalLines) brush.line({ x: left, y: at }, { x: right, y: at }, line);
  }
  for (const [index, at] of edges.entries()) {
    const isOuter = index === 0 || index === edges.length - 1;
    if (isOuter ? outline : verticalLines) brush.line({ x: at, y: top }, { x: at, y: bottom }, line);
  }
  // The left border starts one row lower than the other upright lines, as the corner beside the
  // category names stays open.
  if (outline) brush.line({ x: left, y: below }, { x: left, y: bottom }, line);
}
